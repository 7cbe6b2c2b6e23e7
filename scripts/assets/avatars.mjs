/*
 * Composes round portraits as SVG markup in a 72 x 72 coordinate system and writes them as
 * numbered files. A figure's place in the list determines its file name, its background and
 * whether it is also saved as SVG. Inserting a figure before the end therefore changes the
 * pictures behind all later numbers.
 */
import { emoji, gradient, save, savePng } from './draw.mjs';
import { optimize } from './sources.mjs';

const FOLDER = 'public/assets/drawable/user_icon';
const SIDE = 144;

/** Avatars 1 to 53; avatar 0 is neutral. All are saved as PNG, and 42 to 53 also as SVG, which the app uses. */
const FIGURES = [
  ['man-light', 'head'],
  ['woman-with-headscarf-medium-light', 'bust', -60],
  ['man-beard-light', 'head'],
  ['woman-light', 'head'],
  ['boy-light', 'head'],
  ['girl-light', 'head'],
  ['man-wearing-turban-medium', 'head'],
  ['woman-with-headscarf-light', 'bust', 70],
  ['man-curly-hair-medium', 'head'],
  ['woman-curly-hair-light', 'head'],
  ['old-man-light', 'head'],
  ['old-woman-medium-light', 'head'],
  ['man-beard-medium', 'head'],
  ['woman-medium', 'head'],
  ['man-curly-hair-light', 'head'],
  ['woman-red-hair-light', 'head'],
  ['man-blonde-hair-light', 'head'],
  ['woman-with-headscarf-medium', 'bust'],
  ['man-bald-medium', 'head'],
  ['woman-medium-dark', 'head'],
  ['man-student-light', 'bust'],
  ['woman-student-medium', 'bust'],
  ['man-health-worker-medium', 'bust'],
  ['woman-health-worker-light', 'bust'],
  ['man-cook-light', 'bust'],
  ['woman-cook-medium', 'bust'],
  ['man-astronaut-light', 'bust'],
  ['man-pilot-medium', 'bust'],
  ['man-detective-light', 'bust'],
  ['prince-light', 'bust'],
  ['princess-light', 'bust'],
  ['man-superhero-medium', 'bust'],
  ['woman-superhero-light', 'bust'],
  ['ninja-light', 'bust'],
  ['man-singer-light', 'bust'],
  ['woman-artist-medium', 'bust'],
  ['cat-face', 'head'],
  ['lion', 'head'],
  ['panda', 'head'],
  ['fox', 'head'],
  ['tiger-face', 'head'],
  ['rabbit-face', 'head'],
  ['koala', 'head'],
  ['bear', 'head'],
  ['wolf', 'head'],
  ['frog', 'head'],
  ['unicorn', 'head'],
  ['monkey-face', 'head'],
  ['hamster', 'head'],
  ['penguin', 'head'],
  ['robot', 'head'],
  ['alien', 'head'],
  ['ghost', 'head'],
];

/**
 * The top and bottom colors of the discs, taken in turn. With seven pairs, the figure at index 7
 * gets the first pair again.
 */
const BACKGROUNDS = [
  ['#BFE6FF', '#6DB9F7'],
  ['#FFE0BD', '#FFB36B'],
  ['#CFF5DC', '#7FD9A4'],
  ['#E3D6FF', '#B095F2'],
  ['#FFD3E2', '#FA98BB'],
  ['#FFF0B3', '#F8CD5A'],
  ['#C6F3F0', '#6CCFCB'],
];

/** Shifts the hue of the purple parts of a drawing, so that no two headscarves have the same color. */
const recolor = (markup, degrees) =>
  markup.replace(/#[0-9a-f]{6}\b/gi, (color) => {
    const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));
    const high = Math.max(red, green, blue);
    const low = Math.min(red, green, blue);
    // Only colors whose strongest channel is blue and weakest is green are shifted. Grays, black
    // and white pass this test too, but come out unchanged because their saturation is 0.
    if (high !== blue || low !== green) return color;
    // Without the shift, the hue lies between 240 (blue) and 300 (magenta). For #8040C0 it is 240
    // + 60 * 64 / 128 = 270, and a shift of -60 makes it 210.
    const hue = 240 + (60 * (red - low)) / (high - low || 1) + degrees;
    const light = (high + low) / 510;
    // For black and white the divisor would be 0, so it is replaced by 1.
    const saturation = (high - low) / (255 * (1 - Math.abs(2 * light - 1)) || 1);
    const reach = saturation * Math.min(light, 1 - light);
    // Converts HSL back to one channel; the offsets 0, 8 and 4 give red, green and blue. With the
    // hue 210 from above, they yield 64, 128 and 192, so #8040C0 becomes #4080c0.
    const channel = (offset) => {
      const k = (offset + hue / 30) % 12;
      const value = light - reach * Math.max(-1, Math.min(k - 3, 9 - k, 1));
      return Math.round(value * 255)
        .toString(16)
        .padStart(2, '0');
    };
    return `#${channel(0)}${channel(8)}${channel(4)}`;
  });

/** Places a head in the middle of the disc, or a bust at the lower edge. */
function portrait([name, kind, hue], [from, to]) {
  // Both sizes are centered horizontally: 9 + 54 / 2 = 5 + 62 / 2 = 36. A bust ends at 13.8 + 62 =
  // 75.8, below the disc, so the clip path cuts it off along the curve.
  const figure = kind === 'head' ? emoji(name, 9, 10, 54) : emoji(name, 5, 13.8, 62);
  return `<defs>${gradient('back', from, to)}<clipPath id="disc"><circle cx="36" cy="36" r="36"/></clipPath></defs>
    <circle cx="36" cy="36" r="36" fill="url(#back)"/>
    <g clip-path="url(#disc)">${hue ? recolor(figure, hue) : figure}</g>`;
}

const neutralFigure = `<defs>${gradient('back', '#DDE5EF', '#B4C1D1')}<clipPath id="disc"><circle cx="36" cy="36" r="36"/></clipPath></defs>
  <circle cx="36" cy="36" r="36" fill="url(#back)"/>
  <g clip-path="url(#disc)" fill="#fff" fill-opacity="0.9"><circle cx="36" cy="28" r="12.5"/><path d="M11 72c0-17 11-26 25-26s25 9 25 26Z"/></g>`;

/**
 * The view box is half as wide as the picture, so one unit of the drawing covers two pixels.
 */
const drawing = (content) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${SIDE}" height="${SIDE}" viewBox="0 0 72 72">${content}</svg>`;

export async function avatars() {
  await savePng(`${FOLDER}/us0.png`, drawing(neutralFigure), SIDE);
  for (const [index, figure] of FIGURES.entries()) {
    const number = index + 1;
    const content = drawing(portrait(figure, BACKGROUNDS[index % BACKGROUNDS.length]));
    await savePng(`${FOLDER}/us${number}.png`, content, SIDE);
    if (number > 41) {
      const { data } = optimize(content, { multipass: true, floatPrecision: 2 });
      save(`${FOLDER}/us${number}.svg`, data);
    }
  }
}
