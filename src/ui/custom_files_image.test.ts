/*
 * Checks that tier names, image paths and numeric codes lead to the right badge, and unknown codes
 * to none.
 */
import { expect, test } from 'vitest';
import { tierBadge } from './custom_files_image';

test.each([
  ['VIP_Gold', 'tpr3'],
  ['assets/images/file_icons/tpr3.png', 'tpr3'],
  ['5', 'tpr3'],
  ['3', 'tpr5'],
  ['8', undefined],
  ['0', undefined],
  ['', undefined],
])('the tier "%s" wears the badge %s', (code, badge) => {
  expect(tierBadge(code)).toBe(badge);
});
