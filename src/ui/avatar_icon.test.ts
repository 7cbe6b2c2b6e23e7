/*
 * Pins down how loosely written icon codes become image paths. At most two digits count, so
 * us123.PNG gives 23; numbers above 53 are capped there, and a code without digits, other than
 * All, gives 0.
 */
import { expect, test } from 'vitest';
import { avatarIconPath } from './avatar_icon';

test.each([
  ['All', 'assets/images/icons/users.png'],
  ['', 'assets/drawable/user_icon/us0.png'],
  ['null', 'assets/drawable/user_icon/us0.png'],
  [' us05.png ', 'assets/drawable/user_icon/us5.png'],
  ['assets/drawable/user_icon/us41.png', 'assets/drawable/user_icon/us41.png'],
  ['us42', 'assets/drawable/user_icon/us42.svg'],
  ['us99', 'assets/drawable/user_icon/us53.svg'],
  ['us123.PNG', 'assets/drawable/user_icon/us23.png'],
  ['abc7def', 'assets/drawable/user_icon/us7.png'],
])('the icon code "%s" stands for the image %s', (code, asset) => {
  expect(avatarIconPath(code)).toBe(asset);
});
