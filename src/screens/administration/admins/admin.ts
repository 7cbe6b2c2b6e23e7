import { type TranslationKey, tr } from '../../../i18n/translations';
import { RIGHT_NAMES } from '../../../session/members/rights';
import { type Data, firstOf, integerOrNull, textOf } from '../../../text/lenient';

/** An account with which somebody helps to run a room. */
export interface Admin {
  /** "" when the server doesn't tell. */
  readonly id: string;
  readonly name: string;
  /** 1 member to 4 master. */
  readonly rank: number;
  /** By the places of `RIGHT_NAMES`. */
  readonly rights: readonly boolean[];
  /** It works on one device only. */
  readonly isLocked: boolean;
  /** Of a master's name, "1" to "5". */
  readonly colorCode: string;
}

export const STAFF_RANKS = [1, 2, 3, 4] as const;
const RANK_LABELS: readonly (TranslationKey | undefined)[] = [
  undefined,
  'staff_member',
  'staff_admin',
  'staff_super_admin',
  'staff_master',
];

export function staffLabel(rank: number): string {
  const label = RANK_LABELS[rank];
  return label ? tr(label) : '';
}

export function parseAdmin(data: Data): Admin | null {
  const name = textOf(data.name).replace(/\s+/g, ' ');
  if (name === '') return null;
  const rights = textOf(firstOf(data, 'perms', 'sla7yat'));
  return {
    id: textOf(data.id),
    name,
    rank: Math.min(Math.max(integerOrNull(data.type) ?? 1, 1), 4),
    rights: RIGHT_NAMES.map((_, place) => rights[place] === '1'),
    isLocked: data.locked === true || textOf(data.look) !== '',
    colorCode: textOf(data.color),
  };
}
