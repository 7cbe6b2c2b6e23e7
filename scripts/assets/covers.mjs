/*
 * Draws landscape backgrounds by turning a running number into a scene and a palette, then saves
 * three dune pictures with fixed palettes.
 */
import { savePng, svg } from './draw.mjs';
import { palettes, scenery, scenes } from './scenery.mjs';

const FOLDER = 'public/assets/images/file_back';
const WIDTH = 600;
const HEIGHT = 260;

/** The backgrounds for profiles, 1 to 38: each scene in several palettes. */
export async function covers() {
  const lights = Object.keys(palettes);
  const views = Object.keys(scenes);
  for (let number = 1; number <= 38; number++) {
    const round = Math.floor((number - 1) / views.length);
    const scene = views[(number - 1) % views.length];
    // Each new round skips two more palettes, to vary the pairs. With five scenes, for example,
    // number 6 would start round 1 with the first scene and palette index 7.
    const light = lights[(number - 1 + round * 2) % lights.length];
    const drawing = svg(WIDTH, HEIGHT, scenery(scene, light, WIDTH, HEIGHT, number));
    await savePng(`${FOLDER}/bk${number}.png`, drawing, WIDTH, HEIGHT, 55);
  }
  for (const [index, light] of ['sea', 'rose', 'gold'].entries()) {
    const drawing = svg(WIDTH, HEIGHT, scenery('dunes', light, WIDTH, HEIGHT, 50 + index));
    await savePng(`${FOLDER}/back0${index}.png`, drawing, WIDTH, HEIGHT, 55);
  }
}
