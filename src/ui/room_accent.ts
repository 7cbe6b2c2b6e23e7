import { computed } from 'mobx';
import type { CSSProperties } from 'react';
import { wasInside } from '../model/join_state';
import { model } from '../model/model';
import { type HexColor, mix, readableOn, readableWithWhite } from './colors';
import { paletteOf } from './room_palette';

/** A room without a colour of its own; buttons in it would look disabled. */
const NO_COLOR = '#808080';
/** The app's own colour, as in its theme. */
const APP_COLOR = '#B84A00';

const current = computed(
  () => accentOf(wasInside(model.room.joinState) ? model.roomColor : NO_COLOR),
  {
    keepAlive: true,
  },
);

/**
 * The room's colour, or the app's own outside of rooms, as CSS variables for screens and dialogs
 * tinted with it. Owners choose any colour, so each use gets the shade in which it can be read:
 * `--accent` for surfaces with `--on-accent` on them, `--accent-far` for the far end of their
 * gradients, `--accent-wash` for the ground of what is selected, `--accent-ink` for texts and icons
 * on it or on white.
 */
export function roomAccent(): CSSProperties {
  return current.get();
}

/** The same for a room that the user is not in. */
export function accentOf(color: HexColor): CSSProperties {
  const baseColor = color === NO_COLOR ? APP_COLOR : color;
  const { primary, onPrimary, primaryHighlight } = paletteOf(baseColor, baseColor);
  const isDark = onPrimary === '#FFFFFF';
  const accent = isDark ? readableWithWhite(primary) : primary;
  const variables = {
    '--accent': accent,
    '--accent-far': mix(accent, isDark ? '#000000' : '#FFFFFF', 0.18),
    '--on-accent': onPrimary,
    '--accent-ink': readableOn(primaryHighlight, primary),
    '--accent-wash': primaryHighlight,
  };
  return variables as CSSProperties;
}
