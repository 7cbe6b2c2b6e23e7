import type { CSSProperties } from 'react';
import { model } from '../model/model';
import { readableWithWhite } from './colors';
import { RoomThemePalette } from './room_theme_palette';

/** What the room's colour is before the first room; buttons in it would look disabled. */
const NO_ROOM_YET = '#808080';
/** The app's own colour, as in its theme. */
const APP_COLOR = '#B84A00';

/**
 * The room's colour as CSS variables for screens and dialogs tinted with it. Owners choose any
 * colour, so each use gets the shade in which it can be read:
 * `--accent` for surfaces with `--on-accent` on them, `--accent-ink` for texts and icons on white,
 * `--accent-wash` for the ground of what is selected.
 */
export function roomAccent(): CSSProperties {
  const { primary, onPrimary, primaryHighlight } =
    model.RoomColor === NO_ROOM_YET
      ? RoomThemePalette.fromColors(APP_COLOR, APP_COLOR)
      : RoomThemePalette.current();
  const ink = readableWithWhite(primary);
  const variables = {
    '--accent': onPrimary === '#FFFFFF' ? ink : primary,
    '--on-accent': onPrimary,
    '--accent-ink': ink,
    '--accent-wash': primaryHighlight,
  };
  return variables as CSSProperties;
}
