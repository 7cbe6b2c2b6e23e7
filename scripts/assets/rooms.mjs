import { emoji, savePng, svg } from './draw.mjs';
import { scenery } from './scenery.mjs';

const SIDE = 640;
/** Cards show pictures with a width of 58 CSS pixels, which can be three times as many physical pixels. */
const STORED_SIDE = 192;

/** The pictures of the example rooms: a landscape, its palette, and the objects in it from left to right. */
const ROOMS = {
  majlis: ['dunes', 'gold', 'teapot', 'speech-balloon', 'hot-beverage'],
  diwan: ['town', 'night', 'palm-tree', 'studio-microphone', 'two-hump-camel'],
  poetry: ['town', 'dusk', 'scroll', 'open-book', 'rose'],
  cafe: ['lattice', 'gold', 'cookie', 'hot-beverage', 'musical-notes'],
  jasmine: ['hearts', 'rose', 'blossom', 'house-with-garden', 'tulip'],
  english: ['clouds', 'noon', 'books', 'speech-balloon', 'pencil'],
  nile: ['waves', 'sea', 'palm-tree', 'sailboat', 'duck'],
  football: ['clouds', 'mint', 'trophy', 'soccer-ball', 'goal-net'],
  kitchen: ['lattice', 'dawn', 'tomato', 'shallow-pan-of-food', 'olive'],
  tea: ['peaks', 'gold', 'herb', 'teapot', 'teacup-without-handle'],
  music: ['bubbles', 'violet', 'drum', 'guitar', 'musical-notes'],
  tech: ['facets', 'night', 'gear', 'laptop', 'robot'],
};

export async function rooms() {
  for (const [index, [name, [scene, light, left, middle, right]]] of Object.entries(
    ROOMS,
  ).entries()) {
    const shadow = (x, width) =>
      `<ellipse cx="${x}" cy="520" rx="${width}" ry="16" fill="#000" fill-opacity="0.16"/>`;
    const drawing = svg(
      SIDE,
      SIDE,
      `${scenery(scene, light, SIDE, SIDE, 70 + index)}
      ${shadow(136, 78)}${shadow(504, 78)}${shadow(320, 140)}
      ${emoji(left, 46, 346, 180)}${emoji(right, 414, 346, 180)}${emoji(middle, 160, 212, 320)}`,
    );
    await savePng(`service/pictures/rooms/${name}.png`, drawing, STORED_SIDE, STORED_SIDE, 55);
  }
}
