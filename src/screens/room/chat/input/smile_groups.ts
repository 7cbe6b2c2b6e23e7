/** Six groups of 48 smiles each. The smiles in the last two groups are animated. */
export const SMILE_GROUPS = [1, 2, 3, 4, 5, 6] as const;
export type SmileGroup = (typeof SMILE_GROUPS)[number];

const GROUP_SIZE = 48;

export function smilesOf(group: SmileGroup): readonly number[] {
  return Array.from({ length: GROUP_SIZE }, (_, index) => (group - 1) * GROUP_SIZE + index + 1);
}

export function groupOf(smile: number): SmileGroup {
  return Math.ceil(smile / GROUP_SIZE) as SmileGroup;
}
