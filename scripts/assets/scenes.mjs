import { extras, moves, saveGif } from './animation.mjs';
import { emoji, gradient, savePng, svg } from './draw.mjs';

const DRAWABLE = 'public/assets/drawable';

const { pop, rise } = extras;
const sparks = [pop('sparkles', 13, 14, 22), pop('sparkles', 60, 54, 20, 0.5)];

/** The gifts in the order of their price. */
const gifts = [
  ['rose', moves.sway, [rise('red-heart', 58, 18)]],
  ['star', moves.sway, sparks],
  ['sparkling-heart', moves.beat, []],
  ['crown', moves.nod, sparks],
  ['fleur-de-lis', moves.beat, sparks],
  ['gem-stone', moves.sway, sparks],
  ['fire', moves.flicker, []],
  ['magic-wand', moves.rock, sparks],
  ['rocket', moves.point, [pop('collision', 12, 60, 22)]],
  [
    'castle',
    moves.breathe,
    [pop('glowing-star', 13, 13, 20), pop('glowing-star', 59, 13, 20, 0.5)],
  ],
  ['trophy', moves.hop, [rise('star', 12, 20), rise('star', 60, 20, 0.5)]],
  ['prince-light', moves.nod, [pop('crown', 58, 56, 28), pop('gem-stone', 13, 56, 22, 0.5)]],
];

const userTags = ['star', 'red-heart', 'fire', 'crown', 'gem-stone', 'rose', 'high-voltage'];

const person = (x, y, size, colour) =>
  `<g transform="translate(${x} ${y}) scale(${size})" fill="${colour}" stroke="#fff" stroke-width="1.4"><path d="M-9 17c0-8 4-11 9-11s9 3 9 11Z"/><circle r="5.6" cy="-1.5"/></g>`;
const twoPeople = person(21, 12, 0.95, '#FF7A1A') + person(12, 13, 1.05, '#1074F6');

/** The picture of a festive entrance: a crown in a wreath of light. */
function entrance({ light, middle, dark, emblem }) {
  const rays = Array.from({ length: 24 }, (_, i) => {
    const from = (i * Math.PI) / 12;
    const point = (angle) => `${200 + 330 * Math.cos(angle)} ${200 + 330 * Math.sin(angle)}`;
    return `M200 200L${point(from)}L${point(from + Math.PI / 24)}Z`;
  });
  const beads = Array.from({ length: 36 }, (_, i) => {
    const angle = (i * Math.PI) / 18;
    const size = i % 3 === 0 ? 6.5 : 3.5;
    return `<circle cx="${200 + 142 * Math.cos(angle)}" cy="${200 + 142 * Math.sin(angle)}" r="${size}"/>`;
  });
  return svg(
    400,
    400,
    `<defs><radialGradient id="sky"><stop offset="0" stop-color="${middle}"/><stop offset="1" stop-color="${dark}"/></radialGradient>
      ${gradient('metal', light, middle)}</defs>
    <rect width="400" height="400" fill="url(#sky)"/>
    <path d="${rays.join('')}" fill="${light}" fill-opacity="0.16"/>
    <circle cx="200" cy="200" r="128" fill="${dark}" fill-opacity="0.6" stroke="url(#metal)" stroke-width="7"/>
    <g fill="${light}">${beads.join('')}</g>
    ${emoji(emblem, 112, 108, 176)}
    ${emoji('sparkles', 38, 42, 62)}${emoji('sparkles', 306, 298, 56)}${emoji('sparkles', 312, 48, 40)}${emoji('sparkles', 46, 312, 40)}`,
  );
}

const entrances = {
  royal_gold: { light: '#FFE69A', middle: '#D99A1C', dark: '#5E3A06', emblem: 'crown' },
  royal_silver: { light: '#F4F7FB', middle: '#95A3B6', dark: '#2F3A4B', emblem: 'shield' },
  royal_dimond: { light: '#C9F6FF', middle: '#2C9BD6', dark: '#10275E', emblem: 'gem-stone' },
};

const BLUE = '#1E88E5';
const YELLOW = '#F6C445';
const GREEN = '#2BB673';
const RED = '#E53935';

/**
 * The board is 15 x 15 cells. Each yard is a 6 x 6 corner whose four places are at (1, 1), (4, 1),
 * (1, 4) and (4, 4) of it. The page turns the board, so nothing on it has an upright side.
 */
function ludoBoard() {
  const cell = 48;
  const square = (column, row, colour) =>
    `<rect x="${column * cell + 1.5}" y="${row * cell + 1.5}" width="${cell - 3}" height="${cell - 3}" rx="8" fill="${colour}"/>`;
  const yard = (column, row, colour) => {
    const x = column * cell;
    const y = row * cell;
    const places = [1, 4].flatMap((down) =>
      [1, 4].map(
        (across) =>
          `<circle cx="${x + (across + 0.5) * cell}" cy="${y + (down + 0.5) * cell}" r="33" fill="#fff" stroke="${colour}" stroke-opacity="0.45" stroke-width="5"/>`,
      ),
    );
    return `<rect x="${x + 4}" y="${y + 4}" width="${cell * 6 - 8}" height="${cell * 6 - 8}" rx="36" fill="${colour}"/>
      <rect x="${x + 20}" y="${y + 20}" width="${cell * 6 - 40}" height="${cell * 6 - 40}" rx="26" fill="#fff" fill-opacity="0.3"/>${places.join('')}`;
  };
  const track = [];
  for (let along = 0; along < 15; along++) {
    for (const across of [6, 7, 8]) {
      if (along < 6 || along > 8) track.push([across, along], [along, across]);
    }
  }
  const colours = new Map();
  for (let step = 1; step < 6; step++) {
    colours.set(`7,${step}`, YELLOW);
    colours.set(`${14 - step},7`, GREEN);
    colours.set(`7,${14 - step}`, BLUE);
  }
  // Where each colour enters the ring.
  for (const [place, colour] of [
    ['0,7', YELLOW],
    ['6,0', GREEN],
    ['14,7', RED],
  ]) {
    colours.set(place, colour);
  }
  const safe = [
    [4, 8],
    [6, 5],
    [9, 6],
    [8, 10],
  ].map(([column, row]) => emoji('star', column * cell + 9, row * cell + 9, 30));
  const centre = [
    ['6 6L9 6', YELLOW],
    ['9 6L9 9', GREEN],
    ['9 9L6 9', BLUE],
    ['6 9L6 6', RED],
  ].map(
    ([side, colour]) =>
      `<path transform="scale(${cell})" d="M${side}L7.5 7.5Z" fill="${colour}" stroke="#fff" stroke-width="0.06" stroke-linejoin="round"/>`,
  );
  return svg(
    720,
    720,
    `<rect width="720" height="720" fill="#E6ECF4"/>
    ${track.map(([column, row]) => square(column, row, colours.get(`${column},${row}`) ?? '#fff')).join('')}
    ${yard(0, 0, BLUE)}${yard(9, 0, YELLOW)}${yard(0, 9, RED)}${yard(9, 9, GREEN)}
    ${centre.join('')}${safe.join('')}`,
  );
}

export async function scenes() {
  for (const [index, [shows, move, extra]] of gifts.entries()) {
    const name = `gift${String(index).padStart(3, '0')}`;
    await saveGif(`${DRAWABLE}/${name}.gif`, { shows: [shows], move, extra }, { quality: 60 });
  }
  for (const [index, shows] of userTags.entries()) {
    const path = `public/assets/images/user_tags/${index + 1}.gif`;
    await saveGif(path, { shows: [shows], move: moves.beat, share: 0.84 }, { side: 48 });
  }
  const people = { shows: [twoPeople], move: moves.sway, share: 0.95 };
  await saveGif(`${DRAWABLE}/ic_userss.gif`, people, { side: 40 });
  for (const [name, look] of Object.entries(entrances)) {
    await savePng(`${DRAWABLE}/${name}.png`, entrance(look), 400, 400, 75);
  }
  await savePng('public/assets/ludo/board_classic.png', ludoBoard(), 720, 720, 80);
}
