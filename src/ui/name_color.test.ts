/*
 * Checks name colors against the tinted background of rooms, including the extremes black and
 * white.
 */
import { expect, test } from 'vitest';
import { readableOn } from './colors';
import { nameColor } from './name_color';
import { accentOf } from './room_accent';

const ROOM_COLORS = ['#000000', '#0000FF', '#1E88E5', '#E53935', '#FFFF00', '#FFFFFF'];

test.each(ROOM_COLORS)(
  "in a room with the color %s, names are readable even in the user's own messages",
  (color) => {
    // `nameColor` doesn't know the room's color, so its result must suit each of these backgrounds
    // without being darkened further.
    const background = String(Reflect.get(accentOf(color), '--accent-wash'));
    for (let rank = 0; rank <= 11; rank++) {
      for (const type of ['', '2', '3', '4', '5']) {
        const name = nameColor(rank, type);
        // The color is already dark enough.
        expect(readableOn(background, name), `rank ${rank}, type ${type}`).toBe(name);
      }
    }
  },
);
