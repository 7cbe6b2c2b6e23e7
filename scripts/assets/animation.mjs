import { raster, save, svg } from './draw.mjs';
import { emojiBody, sharp } from './sources.mjs';

const SIDE = 72;
const CENTER = SIDE / 2;
const FRAMES = 12;
const FRAME_MS = 90;

const wave = (turns) => Math.sin(2 * Math.PI * turns);

/**
 * The movements of a picture; `t` runs repeatedly from 0 to 1. A pose may shift the picture (x, y), turn it
 * (degrees) and stretch it (width, height) around its pivot, by default the center.
 */
export const moves = {
  still: () => ({}),
  nod: (t) => ({ y: 4 * wave(t), height: 1 - 0.04 * wave(t) }),
  nodTwice: (t) => ({ y: 5 * wave(t * 2), height: 1 - 0.06 * wave(t * 2) }),
  refuse: (t) => ({ x: 5 * wave(t * 2), width: 1 - 0.05 * Math.abs(wave(t * 2)) }),
  sway: (t) => ({ turn: 11 * wave(t) }),
  rock: (t) => ({ turn: 24 * wave(t), x: 4 * wave(t) }),
  laugh: (t) => ({ y: -3.5 * Math.abs(wave(t * 2)), turn: 5 * wave(t * 2) }),
  shiver: (t) => ({ x: 2.2 * wave(t * 3) }),
  beat: (t) => {
    const size = 1 + 0.13 * Math.max(0, wave(t * 2)) * (t < 0.5 ? 1 : 0.55);
    return { width: size, height: size };
  },
  breathe: (t) => ({ width: 1 + 0.05 * wave(t), height: 1 + 0.05 * wave(t) }),
  spin: (t) => ({ turn: 360 * t }),
  hop: (t) => {
    const up = Math.max(0, wave(t * 0.5 + 0.04));
    const squash = t < 0.12 || t > 0.88 ? 0.88 : 1;
    return { y: 5 - 12 * up, height: squash, width: 2 - squash, pivotY: 64 };
  },
  waddle: (t) => ({ turn: 9 * wave(t), x: 3 * wave(t), pivotY: 62 }),
  drive: (t) => ({ x: 3 * wave(t), y: 1.2 * wave(t * 3) }),
  glide: (t) => ({ x: 4 * wave(t), y: 4 * wave(t * 2), turn: 4 * wave(t + 0.25) }),
  sail: (t) => ({ y: 2.5 * wave(t), turn: 7 * wave(t + 0.25), pivotY: 60 }),
  flutter: (t) => ({ width: 0.8 + 0.2 * wave(t * 3), y: 3 * wave(t) }),
  flicker: (t) => ({
    height: 1 + 0.07 * wave(t * 2),
    width: 1 + 0.04 * wave(t * 3),
    turn: 3 * wave(t),
    pivotY: 64,
  }),
  ring: (t) => ({ turn: t < 0.67 ? 17 * wave(t * 3) : 0, pivotY: 8 }),
  flip: (t) => ({ turn: t < 0.4 ? 0 : t < 0.7 ? (t - 0.4) * 600 : 180 }),
  turnRound: (t) => ({ width: 0.1 + 0.9 * Math.abs(Math.cos(Math.PI * t)) }),
  grow: (t) => {
    const size = 0.62 + 0.38 * Math.min(1, t * 2.5);
    return { width: size, height: size, turn: t < 0.4 ? -20 + 50 * t : 0 };
  },
  point: (t) => ({ x: 3 * wave(t), y: -3 * wave(t) }),
};

/**
 * Small pictures in front of the main one. They grow and shrink instead of fading,
 * since GIFs don't support partial transparency.
 */
export const extras = {
  rise: (name, x, side = 20, offset = 0) => ({
    name,
    pose: (t) => {
      const progress = (t + offset) % 1;
      const size = side * Math.min(1, wave(progress / 2) * 1.8);
      return { x: x + 2.5 * wave(progress * 1.5), y: 52 - 46 * progress, size };
    },
  }),
  drip: (name, x, y, side = 13, offset = 0) => ({
    name,
    pose: (t) => {
      const progress = (t + offset) % 1;
      return {
        x,
        y: y + 24 * progress * progress,
        size: side * Math.min(1, wave(progress / 2) * 2),
      };
    },
  }),
  pop: (name, x, y, side = 18, offset = 0) => ({
    name,
    pose: (t) => ({ x, y, size: side * Math.max(0, wave(t + offset)) }),
  }),
};

/** Two sparkles that appear in turn in opposite corners. */
export const sparks = [extras.pop('sparkles', 13, 14, 22), extras.pop('sparkles', 60, 54, 20, 0.5)];

const pictures = new Map();

/**
 * Renders an emoji, or markup with a size of 32 x 32, as an image that can be placed in many frames
 * without being drawn again.
 */
async function picture(name) {
  if (!pictures.has(name)) {
    const body = name.startsWith('<') ? name : emojiBody(name);
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64" viewBox="0 0 32 32">${body}</svg>`;
    const file = await (await raster(drawing, 256)).png().toBuffer();
    pictures.set(name, `data:image/png;base64,${file.toString('base64')}`);
  }
  return pictures.get(name);
}

const place = (href, x, y, side) =>
  `<image href="${href}" x="${x - side / 2}" y="${y - side / 2}" width="${side}" height="${side}"/>`;

async function frame({ shows, move, extra = [], share = 0.86 }, t) {
  const name = shows[Math.floor(t * shows.length)];
  const pose = { x: 0, y: 0, turn: 0, width: 1, height: 1, pivotY: CENTER, ...move(t) };
  const main = `<g transform="translate(${CENTER + pose.x} ${pose.pivotY + pose.y}) rotate(${pose.turn}) scale(${pose.width} ${pose.height}) translate(${-CENTER} ${-pose.pivotY})">${place(await picture(name), CENTER, CENTER, SIDE * share)}</g>`;
  const small = await Promise.all(
    extra.map(async (item) => {
      const { x, y, size } = item.pose(t);
      return size > 1 ? place(await picture(item.name), x, y, size) : '';
    }),
  );
  return svg(SIDE, SIDE, main + small.join(''));
}

/** Blends soft edges with the white background of the chat, since a GIF pixel is either opaque or transparent. */
function hardenEdges(pixels) {
  for (let i = 0; i < pixels.length; i += 4) {
    const alpha = pixels[i + 3] / 255;
    for (let c = i; c < i + 3; c++) {
      pixels[c] = alpha < 0.3 ? 0 : Math.round(pixels[c] * alpha + 255 * (1 - alpha));
    }
    pixels[i + 3] = alpha < 0.3 ? 0 : 255;
  }
  return pixels;
}

/**
 * Saves a looping GIF. `shows` lists the emoji to show in turn, `move` is one of the `moves`, and `extra` is
 * a list of `extras`. The GIF stops after `loops` repetitions; 0 means that it never stops.
 */
export async function saveGif(path, animation, { side = SIDE, quality = 40, loops = 0 } = {}) {
  const frames = [];
  // If the GIF stops, its last frame shows the pose in which the movement starts.
  const first = loops > 0 ? 1 : 0;
  for (let i = first; i < first + FRAMES; i++) {
    const large = await raster(await frame(animation, (i % FRAMES) / FRAMES), SIDE);
    frames.push(hardenEdges(await large.resize(side, side).ensureAlpha().raw().toBuffer()));
  }
  // All frames share one palette. It is created here, since the GIF writer can't limit the number of colors.
  const strip = { width: side, height: side * FRAMES, channels: 4 };
  const flat = await sharp(Buffer.concat(frames), { raw: strip })
    .png({ palette: true, quality, dither: 0, effort: 10 })
    .toBuffer();
  const pixels = await sharp(flat).ensureAlpha().raw().toBuffer();
  const gif = sharp(hardenEdges(pixels), { raw: { ...strip, pageHeight: side } }).gif({
    dither: 0,
    effort: 10,
    interFrameMaxError: 4,
    loop: loops,
    delay: Array(FRAMES).fill(FRAME_MS),
  });
  save(path, await gif.toBuffer());
}
