import type { CSSProperties } from 'react';
import { readableWithWhite } from './colors';
import { RoomThemePalette } from './room_theme_palette';

/**
 * The room's colour as CSS variables for screens and dialogs tinted with it. Owners choose any
 * colour, so each use gets the shade in which it can be read:
 * `--accent` for surfaces with `--on-accent` on them, `--accent-ink` for texts and icons on white,
 * `--accent-wash` for the ground of what is selected.
 */
export function roomAccent(): CSSProperties {
  const { primary, onPrimary, primaryHighlight } = RoomThemePalette.current();
  const ink = readableWithWhite(primary);
  const variables = {
    '--accent': onPrimary === '#FFFFFF' ? ink : primary,
    '--on-accent': onPrimary,
    '--accent-ink': ink,
    '--accent-wash': primaryHighlight,
  };
  return variables as CSSProperties;
}
