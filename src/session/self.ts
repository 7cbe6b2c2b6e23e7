import { model } from '../model/model';
import { sameNick } from '../model/nicknames';
import { type Data, firstOf, integerOf, isMap, textOf } from '../text/lenient';
import { authorityOf, type ToldColumns } from './member_facts';
import { updateUsers } from './repaint';
import { currentSession, type MessageHandlers } from './room_session';

const RIGHTS = 16;
const MAY_ANNOUNCE = 5;

function authenticatedNameId(): number {
  return currentSession()?.transport.nameId ?? 0;
}

/** The own name id as the server's lists and events mean it, 0 when unknown. */
export function localRoomNameId(): number {
  return Math.max(authenticatedNameId(), 0) || integerOf(model.MyNameId);
}

/** The own name id as the mic lists mean it, 0 when unknown. */
export function localMicNameId(): number {
  return Math.max(integerOf(model.MyNameId), 0) || authenticatedNameId();
}

/** Whether that is the user; by the nickname only until the own name id is known. */
export function isLocalMember(nameId: number, nickname: string): boolean {
  const own = integerOf(model.MyNameId);
  if (nameId > 0 && [own, authenticatedNameId()].includes(nameId)) return true;
  return own <= 0 && sameNick(nickname, model.MyNickname);
}

/** Takes over what a message told of the user as a member. */
export function adoptOwnMember(nameId: number, member: Data, told: ToldColumns): void {
  model.MyNameId = String(nameId);
  model.MyNickname = textOf(member.nickname) || model.MyNickname;
  const authority = authorityOf(member);
  if (authority) applyAuthorityToSelf(authority);
  else if (told.USsla7yat) model.room.MySla7yat = permissions(told.USsla7yat, '0');
  if (told.UStype !== undefined) {
    model.MyType = told.UStype;
    model.room.MyRank = told.UStype;
  }
  model.MyFileType = told.USclr_type ?? model.MyFileType;
  model.MyColorTp = told.UsColorTp ?? model.MyColorTp;
  model.MyImageUrl = told.USimage_url ?? model.MyImageUrl;
  model.MyBack = told.UsBack ?? model.MyBack;
  model.MyIcon = told.USicon ?? model.MyIcon;
  model.room.MyState = told.UStx_state ?? model.room.MyState;
  model.room.MyMic = told.USmic ?? model.room.MyMic;
  model.room.MyCam = told.UScam ?? model.room.MyCam;
}

/** Sixteen rights, with `fill` for those that the server left out. */
function permissions(text: string, fill: '0' | '1'): string {
  return text.replace(/[^01]/g, '').padEnd(RIGHTS, fill).slice(0, RIGHTS);
}

/** Takes over the user's rank and rights in this room. The server judges; screens only offer less. */
export function applyAuthorityToSelf(authority: Data): void {
  if (Object.keys(authority).length === 0) return;
  const { room } = model;
  room.selfAuthority = authority;
  const rank = textOf(firstOf(authority, 'rank', 'type'));
  const hasAll =
    integerOf(rank) >= 10 || ['owner', 'master', 'root_data'].includes(textOf(authority.source));
  const told = textOf(authority.sla7yat);
  if (told || hasAll) room.MySla7yat = permissions(told, hasAll ? '1' : '0');
  const color = textOf(firstOf(authority, 'colorTp', 'color_tp'));
  if (color) model.MyColorTp = color;
  if (rank) {
    model.MyType = rank;
    room.MyRank = rank;
  }
  const row = room.members.find(localMicNameId());
  if (!row) return;
  if (rank) {
    row.UStype = rank;
    row.UsOnwer = rank === '10' ? '1' : '0';
  }
  if (color) row.UsColorTp = color;
  row.USsla7yat = room.MySla7yat || row.USsla7yat;
}

/** Applies the authority that a state or settings message brings for the user. */
export function applySelfAuthorityOf({ selfAuthority, authority }: Data): void {
  const found = selfAuthority ?? authority;
  if (isMap(found)) applyAuthorityToSelf(found);
}

export function selfAuthorityRank(): number {
  const { selfAuthority, MyRank } = model.room;
  return integerOf(firstOf(selfAuthority, 'rank', 'type') ?? MyRank);
}

export function selfAuthoritySource(): string {
  return textOf(model.room.selfAuthority.source).toLowerCase();
}

export function canOwnerEmergencyWriteLock(): boolean {
  return selfAuthorityRank() >= 10 && selfAuthoritySource() === 'color_server';
}

export function canSendRoomAnnouncement(): boolean {
  return selfAuthorityRank() >= 8 || model.room.MySla7yat[MAY_ANNOUNCE] === '1';
}

export function canBypassRoomWarningPolicy(): boolean {
  const rank = selfAuthorityRank();
  const source = selfAuthoritySource();
  return (source === 'color_server' && rank >= 8) || (source === 'owner' && rank >= 10);
}

export const selfHandlers: MessageHandlers = {
  ROOM_AUTHORITY: ({ authority, selfAuthority }) => {
    const found = isMap(authority) ? authority : selfAuthority;
    if (!isMap(found)) return;
    applyAuthorityToSelf(found);
    updateUsers();
  },
};
