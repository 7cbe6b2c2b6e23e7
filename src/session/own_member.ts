import { type Look, lookOf } from '../model/look';
import { type Member, OWNER_RANK } from '../model/members';
import { model } from '../model/model';
import { asNickname, isSameNick } from '../model/nicknames';
import { decodeNickname } from '../text/decode_nickname';
import {
  bitsOf,
  firstOf,
  integerOf,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  textOf,
} from '../text/lenient_json';
import type { MemberUpdate } from './member_reader';
import type { MessageHandlers } from './room_session';

const RIGHT_COUNT = 16;
const NO_NICKNAME = asNickname('');

/** Whether this id or nickname is the user's. The nickname is compared only if one of the ids is unknown. */
export function isOwnMember(nameId: number, nickname = NO_NICKNAME): boolean {
  return nameId > 0 && model.ownNameId > 0
    ? nameId === model.ownNameId
    : isSameNick(nickname, model.ownNickname);
}

/** Whether a member list from the server contains the user. */
export function includesOwnMember({ members }: JsonObject): boolean {
  return listOf(members)
    .map(objectOf)
    .some(({ nickname, name, ...member }) => {
      const nameId = integerOf(member.nameId);
      return isOwnMember(nameId, decodeNickname(nickname ?? name, nameId));
    });
}

/** The user's entry in the member list, undefined before the list has arrived. */
export function ownMember(): Member | undefined {
  const { ownNameId, ownNickname, room } = model;
  return ownNameId > 0 ? room.members.find(ownNameId) : room.members.findByNickname(ownNickname);
}

/** The user's name in the server's notation, for requests that contain it. */
export const ownWrittenName = (): string => ownMember()?.writtenName || model.ownNickname;

/** How the user looks in this room, even if the member list doesn't contain them. */
export function ownLook(): Look {
  const { room, lastKnownLook, chosenAvatarIcon } = model;
  const chosen = { rank: room.ownRank, avatarIcon: `${chosenAvatarIcon}` };
  return lookOf(lastKnownLook, ownMember() ?? chosen);
}

/** Changes the user's entry in the member list, if there is one yet. */
export function changeOwnMember(update: MemberUpdate): void {
  const member = ownMember();
  if (member) model.room.members.change(member, update);
}

/**
 * Whether the user's nickname is registered, and whether they have entered its password. The account can
 * provide a registered name without its password. That is enough to enter a room, but not to change the
 * name's profile.
 */
export function ownNameStatus(): 'guest' | 'withoutPassword' | 'confirmed' {
  if (model.namePassword.trim() !== '') return 'confirmed';
  return model.loginType === '3' ? 'withoutPassword' : 'guest';
}

/** Applies the user's own member data from a message, and the authority that was sent with it. */
export function syncOwnMember(
  nameId: number,
  member: JsonObject,
  update: MemberUpdate,
  authority: JsonObject = {},
): void {
  const { room } = model;
  model.ownNameId = nameId;
  const name = decodeNickname(member.nickname, nameId);
  // `decodeNickname` collapses repeated spaces, but the user has to sign in again with the name as they
  // typed it.
  if (name && name !== model.ownNickname.replace(/\s+/g, ' ')) model.ownNickname = name;
  applyOwnAuthority(authority);
  // Full authority is limited only by its own rights, not by those in the member list.
  if (update.rights && !hasFullAuthority(room.ownAuthority)) {
    room.ownRights = padRights(update.rights, room.ownAuthority);
  }
  room.ownRank = update.rank ?? room.ownRank;
  model.lastKnownLook = lookOf(model.lastKnownLook, update);
}

/** Authority from these sources gives full control over the room, whatever the rank. */
export const FULL_AUTHORITY_SOURCES: ReadonlySet<string> = new Set([
  'owner',
  'master',
  'root_data',
]);

/**
 * With full authority, the user also has every right that the server has omitted. The source must match
 * exactly here, whereas `members/rights` uses `ownAuthoritySource`, which ignores upper and lower case.
 */
function hasFullAuthority(authority: JsonObject): boolean {
  const rank = integerOf(firstOf(authority, 'rank', 'type'));
  return rank >= OWNER_RANK || FULL_AUTHORITY_SOURCES.has(textOf(authority.source));
}

function padRights(rights: string, authority: JsonObject): string {
  const fill = hasFullAuthority(authority) ? '1' : '0';
  return bitsOf(rights).padEnd(RIGHT_COUNT, fill).slice(0, RIGHT_COUNT);
}

/**
 * Applies the user's rank and rights in this room. They only decide what screens offer: the server
 * checks every request.
 */
export function applyOwnAuthority(authority: JsonObject): void {
  if (Object.keys(authority).length === 0) return;
  const { room } = model;
  room.ownAuthority = authority;
  const rankText = textOf(firstOf(authority, 'rank', 'type'));
  const rank = integerOf(rankText);
  const rights = textOf(authority.sla7yat);
  if (rights || hasFullAuthority(authority)) room.ownRights = padRights(rights, authority);
  const colorType = textOf(firstOf(authority, 'colorTp', 'color_tp'));
  if (colorType) model.lastKnownLook = lookOf(model.lastKnownLook, { nameColorType: colorType });
  if (rankText) room.ownRank = rank;
  changeOwnMember({
    ...(rankText && { rank, isOwner: rank === OWNER_RANK }),
    ...(colorType && { nameColorType: colorType }),
    ...(room.ownRights && { rights: room.ownRights }),
  });
}

/** Applies the user's authority from a state or settings message. */
export function applyOwnAuthorityFrom({ selfAuthority, authority }: JsonObject): void {
  const ownAuthority = selfAuthority ?? authority;
  if (isJsonObject(ownAuthority)) applyOwnAuthority(ownAuthority);
}

/** The source of the user's rank, in lower case; "color_server" stands for the service itself. */
export function ownAuthoritySource(): string {
  return textOf(model.room.ownAuthority.source).toLowerCase();
}

export const ownAuthorityHandlers: MessageHandlers = {
  ROOM_AUTHORITY: ({ authority, selfAuthority }) => {
    const found = isJsonObject(authority) ? authority : selfAuthority;
    if (!isJsonObject(found)) return;
    applyOwnAuthority(found);
  },
};
