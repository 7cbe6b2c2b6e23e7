/** A CSS color: "#RRGGBB", or "#RRGGBBAA" if it isn't opaque. */
export type HexColor = string;

type Channels = readonly [red: number, green: number, blue: number, alpha: number];

function channels(color: HexColor): Channels {
  const value = Number.parseInt(color.slice(1, 7), 16);
  const alpha = color.length > 7 ? Number.parseInt(color.slice(7), 16) : 255;
  return [(value >> 16) & 255, (value >> 8) & 255, value & 255, alpha];
}

function toHex([red, green, blue, alpha]: Channels): HexColor {
  const included = alpha === 255 ? [red, green, blue] : [red, green, blue, alpha];
  const digits = included.map((channel) => Math.round(channel).toString(16).padStart(2, '0'));
  return `#${digits.join('').toUpperCase()}`;
}

/** Converts a 32-bit ARGB number, which has the alpha value in its highest byte. */
export function fromArgb(argb: number): HexColor {
  return toHex([(argb >>> 16) & 255, (argb >>> 8) & 255, argb & 255, argb >>> 24]);
}

export function toArgb(color: HexColor): number {
  const [red, green, blue, alpha] = channels(color);
  return ((alpha << 24) | (red << 16) | (green << 8) | blue) >>> 0;
}

/** Parses a typed color: six hex digits, with or without "#". Returns null if the text is invalid. */
export function parseHexColor(text: string): HexColor | null {
  const digits = text.trim().replaceAll('#', '');
  return /^[0-9a-f]{6}$/i.test(digits) ? `#${digits.toUpperCase()}` : null;
}

/** Like `parseHexColor`, but ignores a leading alpha value, which older clients write. */
export function opaqueColor(text: string): HexColor | null {
  return parseHexColor(text.trim().replace(/^#?[0-9a-f]{2}(?=[0-9a-f]{6}$)/i, ''));
}

/** Adds `amount` to each color channel. */
export function lighter(color: HexColor, amount: number): HexColor {
  const [red, green, blue, alpha] = channels(color);
  const lighten = (channel: number) => Math.min(channel + amount, 255);
  return toHex([lighten(red), lighten(green), lighten(blue), alpha]);
}

/** Mixes two colors; `share` is the proportion of the second one, from 0 to 1. */
export function mix(from: HexColor, to: HexColor, share: number): HexColor {
  const [start, end] = [channels(from), channels(to)];
  const mixedChannel = (index: 0 | 1 | 2 | 3) => start[index] + (end[index] - start[index]) * share;
  return toHex([mixedChannel(0), mixedChannel(1), mixedChannel(2), mixedChannel(3)]);
}

export function withOpacity(color: HexColor, opacity: number): HexColor {
  const [red, green, blue] = channels(color);
  return toHex([red, green, blue, Math.round(255 * opacity)]);
}

/** The perceived brightness, from 0 to 1. */
function brightness(color: HexColor): number {
  const [red, green, blue] = channels(color);
  return (0.299 * red + 0.587 * green + 0.114 * blue) / 255;
}

/** Returns the text color for this background: near-black or white, whichever is more readable. */
export function readableTextOn(color: HexColor): HexColor {
  return brightness(color) > 0.58 ? '#181818' : '#FFFFFF';
}

/** The relative luminance as defined by WCAG, from 0 for black to 1 for white. */
function luminance(color: HexColor): number {
  const [red, green, blue] = channels(color).map((channel) => {
    const share = channel / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** The darkest background on which secondary and colored text may appear. */
export const DARKEST_TEXT_BACKGROUND: HexColor = '#E9E9E9';

/** Lightens a color until it is at least as light as `DARKEST_TEXT_BACKGROUND`. */
export function lightenToBackground(color: HexColor): HexColor {
  let light = color;
  for (let share = 0.05; luminance(light) < luminance(DARKEST_TEXT_BACKGROUND); share += 0.05)
    light = mix(color, '#FFFFFF', share);
  return light;
}

/** Darkens a color until it has enough contrast for small text in this color on white, and in white on it. */
export function readableWithWhite(color: HexColor): HexColor {
  return readableOn('#FFFFFF', color);
}

/** Like `readableWithWhite`, but for text on any light background. */
export function readableOn(background: HexColor, color: HexColor): HexColor {
  return darkenToContrast(background, color, 4.5);
}

/** Darkens a color until its WCAG contrast ratio to a light background reaches `contrast`. */
export function darkenToContrast(
  background: HexColor,
  color: HexColor,
  contrast: number,
): HexColor {
  const light = luminance(background) + 0.05;
  const hasContrast = (candidate: HexColor) => light / (luminance(candidate) + 0.05) >= contrast;
  let darkened = color;
  for (let share = 0.05; !hasContrast(darkened); share += 0.05)
    darkened = mix(color, '#000000', share);
  return darkened;
}
