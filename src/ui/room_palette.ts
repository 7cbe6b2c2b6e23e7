import { computed } from 'mobx';
import { model } from '../model/model';
import { type HexColor, lightenToBackground, mix, readableTextOn, withOpacity } from './colors';

const WHITE = '#FFFFFF';
const BLACK = '#000000';
const SKY = '#39C6FF';

/** The colors of a room's screens, all derived from the room's two colors. */
export interface RoomPalette {
  readonly primary: HexColor;
  readonly second: HexColor;
  readonly primaryTint: HexColor;
  readonly primaryWash: HexColor;
  readonly secondWash: HexColor;
  readonly primaryHighlight: HexColor;
  readonly secondTint: HexColor;
  readonly primaryGlow: HexColor;
  /** For text and icons on `primary`. */
  readonly onPrimary: HexColor;
  readonly secondDeep: HexColor;
  readonly secondMuted: HexColor;
  /** Sky blue with a touch of `primary`; not related to `second`. */
  readonly skyTint: HexColor;
}

/** Computed once for all components that use it. */
const current = computed(() => paletteOf(model.roomColor, model.lighterRoomColor), {
  keepAlive: true,
});

/** The palette of the current room. Components that read it re-render when the room's color changes. */
export function roomPalette(): RoomPalette {
  return current.get();
}

export function paletteOf(primary: HexColor, second: HexColor): RoomPalette {
  const secondDeep = mix(second, BLACK, 0.72);
  return {
    primary,
    second,
    primaryTint: mix(primary, WHITE, 0.84),
    primaryWash: mix(primary, WHITE, 0.95),
    secondWash: mix(second, WHITE, 0.9),
    primaryHighlight: lightenToBackground(mix(primary, WHITE, 0.88)),
    secondTint: mix(second, WHITE, 0.58),
    primaryGlow: withOpacity(primary, 0.18),
    onPrimary: readableTextOn(primary),
    secondDeep,
    secondMuted: mix(secondDeep, WHITE, 0.42),
    skyTint: mix(SKY, primary, 0.28),
  };
}
