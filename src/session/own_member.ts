import { type Look, lookOf } from '../model/look';
import { type Member, OWNER_RANK } from '../model/members';
import { model } from '../model/model';
import { asNickname, sameNick } from '../model/nicknames';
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
import { readNickname } from '../text/read_nickname';
import type { MemberUpdate } from './member_reader';
import type { MessageHandlers } from './room_session';

const RIGHT_COUNT = 16;
const NO_NICKNAME = asNickname('');

/** Whether that is the user; by the nickname only while an id is missing. */
export function isOwnMember(nameId: number, nickname = NO_NICKNAME): boolean {
  return nameId > 0 && model.ownNameId > 0
    ? nameId === model.ownNameId
    : sameNick(nickname, model.ownNickname);
}

/** Whether the room's list of its members, as told, has the user. */
export function listsUser({ members }: JsonObject): boolean {
  return listOf(members)
    .map(objectOf)
    .some(({ nickname, name, ...member }) => {
      const nameId = integerOf(member.nameId);
      return isOwnMember(nameId, readNickname(nickname ?? name, nameId));
    });
}

/** The user among the members, undefined while the room's list has not come. */
export function ownMember(): Member | undefined {
  const { ownNameId, ownNickname, room } = model;
  return ownNameId > 0 ? room.members.find(ownNameId) : room.members.findByNickname(ownNickname);
}

/** As the room's server writes the user's name, for requests in which they name themselves. */
export const ownWrittenName = (): string => ownMember()?.writtenName || model.ownNickname;

/** How the user looks here, also while the room's list doesn't have them. */
export function ownLook(): Look {
  const { room, lastKnownLook, chosenAvatarIcon } = model;
  const chosen = { rank: room.ownRank, avatarIcon: `${chosenAvatarIcon}` };
  return lookOf(lastKnownLook, ownMember() ?? chosen);
}

/** Shows the user in another way among the members, if they are there yet. */
export function changeOwnMember(update: MemberUpdate): void {
  const member = ownMember();
  if (member) model.room.members.change(member, update);
}

/**
 * How the user has the name under which they are here. Profiles belong to registered names, whose
 * password confirms each change: a name that the account gave without it can enter, but not write there.
 */
export function ownNameStanding(): 'guest' | 'withoutPassword' | 'confirmed' {
  if (model.namePassword.trim() !== '') return 'confirmed';
  return model.loginType === '3' ? 'withoutPassword' : 'guest';
}

/** Takes over what a message told of the user as a member, and the authority that they have by it. */
export function adoptOwnMember(
  nameId: number,
  member: JsonObject,
  update: MemberUpdate,
  authority: JsonObject = {},
): void {
  const { room } = model;
  model.ownNameId = nameId;
  const name = readNickname(member.nickname, nameId);
  // Reading narrows the gaps in a name, and the user signs in again with it as they have entered it.
  if (name && name !== model.ownNickname.replace(/\s+/g, ' ')) model.ownNickname = name;
  applyOwnAuthority(authority);
  // Full authority is limited by its own text alone, not by what a list tells of every member.
  if (update.rights && !hasFullAuthority(room.ownAuthority)) {
    room.ownRights = padRights(update.rights, room.ownAuthority);
  }
  room.ownRank = update.rank ?? room.ownRank;
  model.lastKnownLook = lookOf(model.lastKnownLook, update);
}

/** Who has their authority from these runs the room, whatever their rank. */
export const FULL_SOURCES: ReadonlySet<string> = new Set(['owner', 'master', 'root_data']);

/**
 * Who has full authority has every right that the server left out. It goes by the exact word, and the rights
 * with it; what screens offer by `ownAuthoritySource` doesn't mind how that is written.
 */
function hasFullAuthority(authority: JsonObject): boolean {
  const rank = integerOf(firstOf(authority, 'rank', 'type'));
  return rank >= OWNER_RANK || FULL_SOURCES.has(textOf(authority.source));
}

function padRights(rights: string, authority: JsonObject): string {
  const fill = hasFullAuthority(authority) ? '1' : '0';
  return bitsOf(rights).padEnd(RIGHT_COUNT, fill).slice(0, RIGHT_COUNT);
}

/** Takes over the user's rank and rights in this room. The server judges; screens only offer less. */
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

/** Applies the authority that a state or settings message brings for the user. */
export function applyOwnAuthorityOf({ selfAuthority, authority }: JsonObject): void {
  const ownAuthority = selfAuthority ?? authority;
  if (isJsonObject(ownAuthority)) applyOwnAuthority(ownAuthority);
}

/** Who gave the rank; "color_server" stands for the service itself. */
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
