import type { CSSProperties } from 'react';
import { type HexColor, mix, withOpacity } from '../../ui/colors';
import type { RoomPalette } from '../../ui/room_palette';

const NIGHT = '#111827';
const WHITE = '#FFFFFF';
const BLACK = '#000000';

/** The backgrounds that are used throughout a room, tinted with its colors. */
export const roomSurfaces = {
  /** Below everything else in the room. */
  deep: ({ second }: RoomPalette): HexColor => mix(second, NIGHT, 0.5),

  /** Behind the chat and the list of members. */
  softSurface: ({ primaryWash }: RoomPalette): HexColor => mix(primaryWash, '#F8FBFF', 0.48),

  /** The frame around the chat. */
  contentFrame(palette: RoomPalette): CSSProperties {
    const side = `0.5px solid ${withOpacity(BLACK, 0.04)}`;
    return {
      background: withOpacity(roomSurfaces.softSurface(palette), 0.995),
      borderTop: `0.6px solid ${withOpacity(WHITE, 0.13)}`,
      borderLeft: side,
      borderRight: side,
    };
  },

  /** Behind the whole room. */
  roomBackdrop(palette: RoomPalette): CSSProperties {
    const top = mix(palette.second, NIGHT, 0.24);
    return { background: gradient(top, roomSurfaces.deep(palette), '#101827') };
  },

  /** The header of a panel beside the chat. */
  compactPanelHeader(palette: RoomPalette): CSSProperties {
    const { secondWash, primaryWash, primaryTint, secondTint } = palette;
    return {
      background: gradient(mix(secondWash, WHITE, 0.38), mix(primaryWash, primaryTint, 0.34)),
      borderBottom: `0.7px solid ${withOpacity(secondTint, 0.55)}`,
    };
  },
};

/** The background of a bar at the top. */
export function barGradient(top: HexColor, bottom: HexColor): CSSProperties {
  return {
    background: gradient(mix(top, WHITE, 0.06), mix(bottom, top, 0.34)),
    borderBottom: `0.6px solid ${withOpacity(WHITE, 0.18)}`,
  };
}

function gradient(...colors: readonly HexColor[]): string {
  return `linear-gradient(${colors.join(', ')})`;
}
