/*
 * Builds landscapes and patterns as SVG markup that other drawings put behind their objects.
 * scenery() looks up a palette, makes one view object with the size, the colors and a random
 * generator, and passes it to the chosen scene, which joins layers from back to front. The layers
 * of a scene share that generator, so the order of the random() calls is part of the result: an
 * added or moved call changes what is drawn after it, even with the same seed.
 */
import { gradient, randomFrom } from './draw.mjs';

/** The colors of a picture: its sky from top to bottom, its land from far to near, and its lights. */
export const palettes = {
  dawn: { sky: ['#FFD9B0', '#FF9E8A'], land: ['#E9788A', '#A9477F'], light: '#FFF3D6' },
  noon: { sky: ['#8FD8FF', '#DDF4FF'], land: ['#6CC6A4', '#2E8F7B'], light: '#FFFFFF' },
  gold: { sky: ['#FFE9A8', '#FFBE5C'], land: ['#E9954A', '#B45D2C'], light: '#FFFBE8' },
  dusk: { sky: ['#4B3F8F', '#E47AA0'], land: ['#6B3F86', '#33245E'], light: '#FFE3A6' },
  night: { sky: ['#0E1B46', '#35559E'], land: ['#203C7A', '#0D1D45'], light: '#FFEFB8' },
  sea: { sky: ['#BDF0F4', '#6FCFE2'], land: ['#36A5CE', '#0F5FA0'], light: '#FFFFFF' },
  rose: { sky: ['#FFE1EC', '#FFB3CD'], land: ['#F283AC', '#C34B83'], light: '#FFFFFF' },
  mint: { sky: ['#E1FBEF', '#A6EBCF'], land: ['#62CBA5', '#228C79'], light: '#FFFFFF' },
  violet: { sky: ['#E6DCFF', '#B8A0F5'], land: ['#8F73DE', '#5540A8'], light: '#FFF6D8' },
};

/**
 * Blends two colors of the form #rrggbb, channel by channel; a part of 0 gives the first and 1 the
 * second. Halfway between #000000 and #ffffff each channel is 127.5, which rounds to 128, so the
 * result is #808080. The padding keeps two digits for channels below 16.
 */
const mix = (from, to, part) =>
  `#${[1, 3, 5]
    .map((at) => {
      const [a, b] = [from, to].map((color) => Number.parseInt(color.slice(at, at + 2), 16));
      return Math.round(a + (b - a) * part)
        .toString(16)
        .padStart(2, '0');
    })
    .join('')}`;

/** Rows of hills, each closer and darker than the one before. */
function hills({ width, height, land, random }, rows, steepness, line = 'smooth') {
  return Array.from({ length: rows }, (_, row) => {
    // With 4 rows the base lines lie at 0.5, 0.605, 0.71 and 0.815 of the height. Later rows are
    // painted over earlier ones, so the nearest must come last.
    const base = height * (0.5 + (0.42 * row) / rows);
    const phase = random() * 7;
    const step = line === 'smooth' ? width / 60 : width / 9;
    const points = [];
    // The line starts one step left of the picture and aims one step past its right side, so that
    // the ends of the shape stay out of view.
    for (let x = -step; x <= width + step; x += step) {
      // A smooth wave stays within -1.5 and 1.5, a sharp one within -1 and 1. A steepness of 0.06
      // therefore moves smooth hills by at most 9% of the height.
      const wave =
        line === 'smooth'
          ? Math.sin((x / width) * (4 + row) + phase) + 0.5 * Math.sin((x / width) * 9 + phase * 2)
          : random() * 2 - 1;
      points.push(`${x.toFixed(1)} ${(base - height * steepness * wave).toFixed(1)}`);
    }
    // The parts for 4 rows are 0, 1/3, 2/3 and 1. Math.max prevents a division of zero by zero
    // when there is a single row.
    const color = mix(...land, row / Math.max(1, rows - 1));
    return `<path fill="${color}" d="M${points.join('L')}V${height}H${-step}Z"/>`;
  }).join('');
}

/**
 * The position is a fraction of the width and height, and the size a fraction of the height. In a
 * picture 640 high, a size of 0.12 gives a radius of 76.8 and a halo of about 123.
 */
const disc = ({ width, height, light }, x, y, size) =>
  `<circle cx="${width * x}" cy="${height * y}" r="${height * size * 1.6}" fill="${light}" fill-opacity="0.22"/><circle cx="${width * x}" cy="${height * y}" r="${height * size}" fill="${light}"/>`;

const stars = ({ width, height, light, random }) =>
  Array.from(
    { length: 46 },
    () =>
      `<circle cx="${(random() * width).toFixed(1)}" cy="${(random() * height * 0.6).toFixed(1)}" r="${(0.8 + random() * 1.6).toFixed(1)}" fill="${light}"/>`,
  ).join('');

/** Houses, domes and minarets against the sky. */
function town(view) {
  const { width, height, land, light, random } = view;
  // Draws one row of buildings from left to right. Each roof lies between 8% and 32% of the
  // picture's height above the base.
  const row = (base, color, lit) => {
    const parts = [];
    // The step is at the end of the body, because each house has its own random width.
    for (let x = -10; x < width; ) {
      const wide = 26 + random() * 40;
      const top = base - height * (0.08 + random() * 0.24);
      // The extra unit of width overlaps the next house and hides the seam between them. The full
      // picture height lets the wall run past the lower edge.
      parts.push(`<rect x="${x}" y="${top}" width="${wide + 1}" height="${height}"/>`);
      const kind = random();
      const middle = x + wide / 2;
      // One random number picks the roof: about 30% get a dome, 15% a minaret, and the rest stay
      // flat.
      if (kind < 0.3) {
        const radius = wide * 0.42;
        parts.push(
          `<path d="M${middle - radius} ${top}c0 ${-radius * 0.9} ${radius * 0.7} ${-radius} ${radius} ${-radius * 1.5}c${radius * 0.3} ${radius * 0.5} ${radius} ${radius * 0.6} ${radius} ${radius * 1.5}Z"/>`,
        );
      } else if (kind < 0.45) {
        parts.push(
          `<path d="M${middle - 6} ${top}v${-height * 0.2}l6 -13l6 13v${height * 0.2}Z"/><rect x="${middle - 9}" y="${top - height * 0.14}" width="18" height="4"/>`,
        );
      }
      if (lit) {
        // Windows keep 8 units away from the sides. A house 40 wide has columns at 8 and 21, since
        // the next at 34 would be past the limit of 32.
        for (let y = top + 12; y < height - 8; y += 16) {
          for (let at = x + 8; at < x + wide - 8; at += 13) {
            if (random() < 0.4) {
              parts.push(`<rect x="${at}" y="${y}" width="5" height="7" rx="1" fill="${light}"/>`);
            }
          }
        }
      }
      x += wide;
    }
    return `<g fill="${color}">${parts.join('')}</g>`;
  };
  // The far row comes first and without windows, so that the near row covers its lower part.
  return row(height * 0.74, land[0], false) + row(height * 0.92, land[1], true);
}

/** A lattice of eight-pointed stars. */
function lattice({ width, height, land, light }) {
  // The cell has a fixed size, so a larger picture shows more stars, not larger ones. The corners
  // of the turned square reach about 24 units from the center. The short lines run from 24 to 36,
  // where the next star's corner begins.
  const cell = 60;
  const parts = [];
  for (let y = 0; y <= height + cell; y += cell) {
    for (let x = 0; x <= width + cell; x += cell) {
      const square = `x="${x - 17}" y="${y - 17}" width="34" height="34"`;
      parts.push(
        `<rect ${square}/><rect ${square} transform="rotate(45 ${x} ${y})"/><circle cx="${x}" cy="${y}" r="7"/><path d="M${x + 24} ${y}h12M${x} ${y + 24}v12"/>`,
      );
    }
  }
  return `<g fill="${light}" fill-opacity="0.2" stroke="${land[1]}" stroke-opacity="0.4" stroke-width="1.6">${parts.join('')}</g>`;
}

function bubbles({ width, height, land, light, random }) {
  return Array.from({ length: 34 }, (_, i) => {
    const color = i % 3 === 0 ? land[0] : light;
    const opacity = (0.12 + random() * 0.25).toFixed(2);
    return `<circle cx="${(random() * width).toFixed(1)}" cy="${(random() * height).toFixed(1)}" r="${(10 + random() * 46).toFixed(1)}" fill="${color}" fill-opacity="${opacity}"/>`;
  }).join('');
}

function facets({ width, height, land, light, random }) {
  const step = 60;
  const corner = new Map();
  // Remembers each corner, because up to six triangles meet there and must use the same point. New
  // random numbers for each triangle would leave gaps and overlaps.
  const at = (column, row) => {
    const key = `${column},${row}`;
    if (!corner.has(key)) {
      // A corner moves by at most 0.35 of a cell, or 21 units, in each direction. Two neighbors
      // therefore stay in order.
      const x = (column + (random() - 0.5) * 0.7) * step;
      corner.set(key, `${x.toFixed(1)} ${((row + (random() - 0.5) * 0.7) * step).toFixed(1)}`);
    }
    return corner.get(key);
  };
  const parts = [];
  for (let row = -1; row <= height / step; row++) {
    for (let column = -1; column <= width / step; column++) {
      const [a, b] = [at(column, row), at(column + 1, row)];
      const [c, d] = [at(column, row + 1), at(column + 1, row + 1)];
      for (const triangle of [`${a}L${b}L${c}`, `${b}L${d}L${c}`]) {
        const color = random() < 0.5 ? land[0] : light;
        parts.push(
          `<path d="M${triangle}Z" fill="${color}" fill-opacity="${(random() * 0.45).toFixed(2)}"/>`,
        );
      }
    }
  }
  return parts.join('');
}

function hearts({ width, height, land, light, random }) {
  return Array.from({ length: 26 }, (_, i) => {
    const size = (0.6 + random() * 2.2).toFixed(2);
    // The heart is drawn around the origin, so it is scaled and turned in place before it moves to
    // its position.
    const place = `translate(${(random() * width).toFixed(1)} ${(random() * height).toFixed(1)}) rotate(${(random() * 50 - 25).toFixed(0)}) scale(${size})`;
    return `<path transform="${place}" fill="${i % 2 ? land[0] : light}" fill-opacity="0.5" d="M0 10C-16 0 -12 -12 -5 -12C-2 -12 0 -9 0 -7C0 -9 2 -12 5 -12C12 -12 16 0 0 10Z"/>`;
  }).join('');
}

const clouds = ({ width, height, light, random }) =>
  Array.from({ length: 7 }, (_, i) => {
    // Each cloud starts within the first 60% of its own seventh of the width, which spreads the
    // clouds without an even pattern.
    const place = `translate(${((i + random() * 0.6) * width) / 7} ${height * (0.15 + random() * 0.55)}) scale(${(0.7 + random() * 0.9).toFixed(2)})`;
    return `<path transform="${place}" fill="${light}" fill-opacity="0.75" d="M-34 16a14 14 0 0 1 2 -28a22 22 0 0 1 40 -6a17 17 0 0 1 24 18a9 9 0 0 1 0 16Z"/>`;
  }).join('');

export const scenes = {
  // The order of the parts is the order of painting: the hills cover the lower part of a disc that
  // reaches them.
  dunes: (view) => disc(view, 0.76, 0.3, 0.12) + hills(view, 4, 0.06),
  peaks: (view) => disc(view, 0.24, 0.26, 0.1) + hills(view, 4, 0.13, 'sharp'),
  town: (view) => stars(view) + disc(view, 0.8, 0.24, 0.1) + town(view),
  lattice,
  bubbles,
  waves: (view) => clouds(view) + hills(view, 7, 0.025),
  facets,
  hearts,
  clouds: (view) => clouds(view) + hills(view, 2, 0.05),
};

/** A landscape or pattern that fills the whole picture. */
export function scenery(scene, palette, width, height, seed) {
  const { sky, land, light } = palettes[palette];
  const view = { width, height, land, light, random: randomFrom(seed) };
  // The gradient has the fixed id sky. A second scenery or another element with that id in the
  // same SVG would make the reference ambiguous.
  return `<defs>${gradient('sky', ...sky)}</defs><rect width="${width}" height="${height}" fill="url(#sky)"/>${scenes[scene](view)}`;
}
