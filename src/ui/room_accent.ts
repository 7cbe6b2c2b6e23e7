import { computed } from 'mobx';
import type { CSSProperties } from 'react';
import { wasInside } from '../model/join_state';
import { model } from '../model/model';
import { darkenToContrast, type HexColor, mix, readableOn, readableWithWhite } from './colors';
import { paletteOf } from './room_palette';

/**
 * The color of rooms that haven't chosen one. It is replaced by the app's color, because gray
 * buttons would look disabled.
 */
const NO_COLOR = '#808080';
/** The app's own color, `--primary-strong` in the theme. */
const APP_COLOR = '#B84A00';
/**
 * The minimum contrast to white for buttons and for the background of selected items. In white rooms,
 * they would be invisible otherwise.
 */
const BUTTON_CONTRAST = 1.15;
const SELECTION_CONTRAST = 1.08;
/** The background of the chat (`chat_area.module.css`), which also contains buttons in the room's color. */
const CHAT_BACKGROUND = '#E9EEF5';

const current = computed(
  () => (wasInside(model.room.joinState) ? accentInRoom(model.roomColor) : {}),
  {
    keepAlive: true,
  },
);

/**
 * The room's color, as CSS variables for screens and dialogs. Empty outside rooms, where the
 * theme's colors apply.
 */
export function roomAccent(): CSSProperties {
  return current.get();
}

/** Like `roomAccent`, for any room color. */
export function accentInRoom(color: HexColor): CSSProperties {
  const variables = {
    ...accentOf(color),
    '--main-button': 'var(--accent)',
    '--on-main-button': 'var(--on-accent)',
    '--header': 'var(--accent)',
    '--on-header': 'var(--on-accent)',
  };
  return variables as CSSProperties;
}

/**
 * The accent color of a room that the user hasn't entered. Main buttons keep the theme's color.
 * Owners can choose any color, so each variable has a readable shade: `--accent` for surfaces,
 * `--on-accent` for text on them, `--accent-far` for the far end of their gradients,
 * `--accent-wash` for the background of selected items, and `--accent-ink` and `--accent-icon` for
 * text, icons and controls on that background, in the chat or on white.
 */
export function accentOf(color: HexColor): CSSProperties {
  const baseColor = color === NO_COLOR ? APP_COLOR : color;
  const { primary, onPrimary, primaryHighlight } = paletteOf(baseColor, baseColor);
  const isDark = onPrimary === '#FFFFFF';
  const accent = isDark
    ? readableWithWhite(primary)
    : darkenToContrast('#FFFFFF', primary, BUTTON_CONTRAST);
  const wash = darkenToContrast('#FFFFFF', primaryHighlight, SELECTION_CONTRAST);
  const ink = readableOn(CHAT_BACKGROUND, readableOn(wash, primary));
  const variables = {
    '--accent': accent,
    '--accent-far': mix(accent, isDark ? '#000000' : '#FFFFFF', 0.18),
    '--on-accent': onPrimary,
    '--accent-ink': ink,
    '--accent-icon': ink,
    '--accent-wash': wash,
  };
  return variables as CSSProperties;
}
