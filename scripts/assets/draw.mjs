import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { emojiBody, flagBody, sharp, symbolPath } from './sources.mjs';

/** The root folder of the project. */
export const root = fileURLToPath(new URL('../../', import.meta.url));

export function save(path, content) {
  const file = join(root, path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, content);
}

/** Pictures are drawn this many times larger than they are saved, for smooth edges. */
const OVERSAMPLING = 4;

export const svg = (width, height, content) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`;

/** Renders an SVG whose units are the pixels of the result. */
export async function raster(drawing, width, height = width) {
  const large = await sharp(Buffer.from(drawing), { density: 72 * OVERSAMPLING, unlimited: true })
    .png()
    .toBuffer();
  return sharp(large).resize(width, height, { fit: 'fill' });
}

export async function savePng(path, drawing, width, height = width, quality = 90) {
  const picture = await raster(drawing, width, height);
  save(path, await picture.png({ palette: true, quality, effort: 10, dither: 0.6 }).toBuffer());
}

/** An emoji in a square with the given side. */
export const emoji = (name, x, y, side, attributes = '') =>
  `<g ${attributes}><svg x="${x}" y="${y}" width="${side}" height="${side}" viewBox="0 0 32 32">${emojiBody(name)}</svg></g>`;

/** A symbol in one color, in a square with the given side. */
export const symbol = (name, x, y, side, color = '#fff') =>
  `<svg x="${x}" y="${y}" width="${side}" height="${side}" viewBox="0 -960 960 960"><path fill="${color}" d="${symbolPath(name)}"/></svg>`;

export const flag = (country, x, y, width, height) => {
  const square = width === height;
  return `<svg x="${x}" y="${y}" width="${width}" height="${height}" viewBox="0 0 ${square ? '512 512' : '640 480'}">${flagBody(country, square ? '1x1' : '4x3')}</svg>`;
};

export const gradient = (id, from, to, direction = 'x1="0" y1="0" x2="0" y2="1"') =>
  `<linearGradient id="${id}" ${direction}><stop offset="0" stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`;

/** A random number generator with a seed, so that a second run draws the same pictures. */
export function randomFrom(seed) {
  let state = seed * 2654435761 + 1;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
}
