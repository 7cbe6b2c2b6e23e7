import { type TranslationKey, tr } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { isSameNick, type Nickname, normNick } from '../../../model/nicknames';
import { canRankHaveRight } from '../../../session/administration/staff_rights';
import { RIGHT_NAMES } from '../../../session/members/rights';
import { decodeNickname } from '../../../text/decode_nickname';
import { bitsOf, firstOf, integerOf, type JsonObject, textOf } from '../../../text/lenient_json';

/** A staff account, which somebody uses to help run a room. */
export interface Admin {
  /** The account's id; "" if the server doesn't send it. */
  readonly id: string;
  /** The name of the account; "" if it has none. */
  readonly name: Nickname;
  /** The name exactly as the server sent it, because requests must repeat it unchanged. */
  readonly writtenName: string;
  /** From 1 (member) to 4 (master). Accounts of rank 5 are masters, too. */
  readonly rank: number;
  /**
   * Whether the account has each right, in the order of `RIGHT_NAMES`; null if the server doesn't send the rights.
   */
  readonly rights: readonly boolean[] | null;
  /** Whether the account works on one device only. */
  readonly isLocked: boolean;
  /** The color of a master's name, "1" to "5". */
  readonly colorCode: string;
}

/** Identifies the person to whom the account belongs. */
export const holderKey = ({ name, id }: Admin): string => normNick(name) || id;

/** Identifies the account: a person may have several, such as one for each phone. */
export const accountKey = (admin: Admin): string =>
  `${holderKey(admin)}\n${admin.id || admin.rank}`;

/** Somebody who is in the room. */
type Present = Pick<Member, 'nickname' | 'rank'>;

/**
 * Whether somebody in the room is using the account. A matching nickname isn't enough: the person must also have
 * at least the account's rank.
 */
export const isAccountPresent = ({ name, rank }: Admin, people: readonly Present[]): boolean =>
  people.some((one) => isSameNick(one.nickname, name) && one.rank >= rank);

export const MASTER_RANK = 4;
const RANK_LABELS: readonly (TranslationKey | undefined)[] = [
  undefined,
  'staff_member',
  'staff_admin',
  'staff_super_admin',
  'staff_master',
];

export function staffLabel(rank: number): string {
  const label = RANK_LABELS[Math.min(rank, MASTER_RANK)];
  if (!label) return '';
  return rank > MASTER_RANK ? `${tr(label)} ${rank}` : tr(label);
}

export function parseAdmin(data: JsonObject, highestRank: number): Admin {
  const rightsField = firstOf(data, 'perms', 'sla7yat');
  const rights = bitsOf(rightsField);
  return {
    id: textOf(data.id),
    name: decodeNickname(data.name),
    writtenName: textOf(data.name),
    rank: Math.min(Math.max(integerOf(data.type), 1), highestRank),
    rights: rightsField === undefined ? null : RIGHT_NAMES.map((_, index) => rights[index] === '1'),
    isLocked: data.locked === true || textOf(data.look) !== '',
    colorCode: textOf(data.color),
  };
}

/** The rights in the format used by requests; "" leaves them unchanged. */
export const encodeRights = ({ rights }: Pick<Admin, 'rights'>): string =>
  rights?.map(Number).join('') ?? '';

/**
 * The rights that an account keeps when its rank is lowered. Unknown rights stay unknown, because sending an empty
 * list would remove them all. That is only intended if the new rank can't have any rights.
 */
export function rightsAtLowerRank(
  { rights }: Pick<Admin, 'rights'>,
  rank: number,
): Admin['rights'] {
  if (!rights && canRankHaveRight(0, rank)) return null;
  return RIGHT_NAMES.map((_, index) => canRankHaveRight(index, rank) && rights?.[index] === true);
}

type Admins = readonly Admin[];

/** Whether the new account has appeared in the list. */
export function isAdded({ name }: Admin, before: Admins, after: Admins): boolean {
  const has = (admins: Admins) => admins.some((admin) => isSameNick(admin.name, name));
  return has(after) && !has(before);
}

/** Whether the list contains the account with the requested changes. */
export function isChanged(changed: Admin, after: Admins): boolean {
  const current = after.find(({ id }) => id === changed.id);
  return current !== undefined && comparableFacts(current) === comparableFacts(changed);
}

/** The list with the changed or added account. A new account has no id until the server sends it. */
export function withAdmin(changed: Admin, admins: Admins, before = changed): Admins {
  const isSameAccount = (one: Admin) => [before, changed].map(accountKey).includes(accountKey(one));
  if (changed.id) return admins.map((one) => (isSameAccount(one) ? changed : one));
  return admins.some(({ name }) => isSameNick(name, changed.name)) ? admins : [changed, ...admins];
}

/** The parts of an account that a change can affect, as a string for comparison. Only masters have a color. */
function comparableFacts({ name, rank, rights, isLocked, colorCode }: Admin): string {
  return JSON.stringify([name, rank, rights, isLocked, rank === MASTER_RANK ? colorCode : '']);
}
