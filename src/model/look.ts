/**
 * The default appearance, for people about whom nothing is known. If you add a field, also read it
 * in `session/member_reader` and draw it wherever it should be visible. Members, lines,
 * conversations and the user then get the field automatically.
 */
export const UNKNOWN_LOOK: Look = {
  avatarIcon: '0',
  avatarUrl: '',
  rank: 0,
  nameColorType: '0',
  tier: 0,
};

/** How a person is displayed wherever their name appears. */
export interface Look {
  /** A number, or a name such as "us12"; "0" for none. */
  readonly avatarIcon: string;
  readonly avatarUrl: string;
  /** From 0 (guest) to 10 (owner). */
  readonly rank: number;
  /** A color code; "" and "0" for none. */
  readonly nameColorType: string;
  /** The tier of the registered name, from 1 to 7; 0 for none. */
  readonly tier: number;
}

const LOOK_FIELDS = Object.keys(UNKNOWN_LOOK) as readonly (keyof Look)[];

/**
 * Copies the appearance from a member, a conversation or another look, with some fields overridden. For a
 * message, pass its field `look`.
 */
export function lookOf(source: Look, overrides: Partial<Look> = {}): Look {
  const look: Record<string, unknown> = { ...UNKNOWN_LOOK };
  for (const field of LOOK_FIELDS) look[field] = overrides[field] ?? source[field];
  return look as unknown as Look;
}

/** The color of a nickname, by rank and, for masters, by color type. */
export function rankColor(rank: number, nameColorType: string): string {
  if (rank === 4) return MASTER_COLORS.get(nameColorType) ?? '#CA0404';
  return RANK_COLORS.get(rank) ?? '#000000';
}

// Maps instead of objects, because the type comes from a server: the type "constructor" would find
// an inherited property.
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
