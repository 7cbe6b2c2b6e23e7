/**
 * How somebody looks of whom nothing is known yet. A mark that is added here is read in `session/member_reader`
 * and drawn where it is to be seen: members, lines, conversations and the user have it then.
 */
export const UNKNOWN_LOOK: Look = {
  avatarIcon: '0',
  avatarUrl: '',
  rank: 0,
  nameColorType: '0',
  tier: 0,
};

/** By what people know somebody again, wherever their name stands. */
export interface Look {
  /** A number, or a name such as "us12"; "0" for none. */
  readonly avatarIcon: string;
  readonly avatarUrl: string;
  /** 0 guest to 10 owner. */
  readonly rank: number;
  /** A code; "" and "0" for none. */
  readonly nameColorType: string;
  /** Of the account, 0 to 7. */
  readonly tier: number;
}

const LOOK_FIELDS = Object.keys(UNKNOWN_LOOK) as readonly (keyof Look)[];

/** The look of whoever has one, with what is told of it besides, as it is at this moment. */
export function lookOf(source: Look, overrides: Partial<Look> = {}): Look {
  const look: Record<string, unknown> = { ...UNKNOWN_LOOK };
  for (const field of LOOK_FIELDS) look[field] = overrides[field] ?? source[field];
  return look as unknown as Look;
}

/** The colour of a nickname by rank and, for masters, by colour type. */
export function rankColor(rank: number, nameColorType: string): string {
  if (rank === 4) return MASTER_COLORS.get(nameColorType) ?? '#CA0404';
  return RANK_COLORS.get(rank) ?? '#000000';
}

// The type comes from servers, so "constructor" must not find what every object inherits.
const MASTER_COLORS: ReadonlyMap<string, string> = new Map([
  ['2', '#FF33EB'],
  ['3', '#00FF00'],
  ['4', '#3BB9FF'],
  ['5', '#4DB6AC'],
]);

const RANK_COLORS: ReadonlyMap<number, string> = new Map([
  [1, '#CE49B0'],
  [2, '#1B0EBE'],
  [3, '#509003'],
  [5, '#FF33EB'],
  [6, '#CA0404'],
  [7, '#FF8000'],
  [9, '#FFD700'],
  [10, '#FFFFFF'],
]);
