/*
 * Draws the animated gifts, the user tags, a small picture of two people and the still entrance
 * pictures. The tables say what each picture shows and how it moves, and scenes() goes through
 * them one by one and passes each row to saveGif or savePng. Gifts and tags get their file names
 * from their position in the table, so a change of order gives existing numbers to other pictures.
 */
import { extras, moves, saveGif, sparks } from './animation.mjs';
import { emoji, gradient, savePng, svg } from './draw.mjs';

const DRAWABLE = 'public/assets/drawable';

const { pop, rise } = extras;

/** The gifts, by ascending price. */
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

/**
 * The position sets the file name, counted from 1: star is 1.gif and high-voltage is 7.gif.
 */
const userTags = ['star', 'red-heart', 'fire', 'crown', 'gem-stone', 'rose', 'high-voltage'];

/**
 * The body comes before the head, so the head and its white outline lie on top. The coordinates
 * are relative to (x, y), which lets the scale change the size without moving the figure.
 */
const person = (x, y, size, color) =>
  `<g transform="translate(${x} ${y}) scale(${size})" fill="${color}" stroke="#fff" stroke-width="1.4"><path d="M-9 17c0-8 4-11 9-11s9 3 9 11Z"/><circle r="5.6" cy="-1.5"/></g>`;
/**
 * The orange person comes first and so stands behind the larger blue one.
 */
const twoPeople = person(21, 12, 0.95, '#FF7A1A') + person(12, 13, 1.05, '#1074F6');

/** The picture of an entrance effect: an emblem in a wreath of light. */
function entrance({ light, middle, dark, emblem }) {
  // There is a ray every 15 degrees, and each is 7.5 degrees wide, so rays and gaps are equal.
  // They reach 330 units from the center, past the corners at about 283.
  const rays = Array.from({ length: 24 }, (_, i) => {
    const from = (i * Math.PI) / 12;
    const point = (angle) => `${200 + 330 * Math.cos(angle)} ${200 + 330 * Math.sin(angle)}`;
    return `M200 200L${point(from)}L${point(from + Math.PI / 24)}Z`;
  });
  // There is a bead every 10 degrees, and every third is large, which makes 12 large ones. At a
  // radius of 142 even these clear the ring, whose outer edge is at 131.5.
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

/**
 * Each key is also the name of the saved file, so a new spelling would move the picture to another
 * path.
 */
const entrances = {
  royal_gold: { light: '#FFE69A', middle: '#D99A1C', dark: '#5E3A06', emblem: 'crown' },
  royal_silver: { light: '#F4F7FB', middle: '#95A3B6', dark: '#2F3A4B', emblem: 'shield' },
  royal_dimond: { light: '#C9F6FF', middle: '#2C9BD6', dark: '#10275E', emblem: 'gem-stone' },
};

export async function scenes() {
  for (const [index, [shows, move, extra]] of gifts.entries()) {
    // Gift numbers start at 0 and have three digits: the rose is gift000 and the twelfth gift is
    // gift011.
    const name = `gift${String(index).padStart(3, '0')}`;
    await saveGif(`${DRAWABLE}/${name}.gif`, { shows: [shows], move, extra }, { quality: 60 });
  }
  for (const [index, shows] of userTags.entries()) {
    const path = `public/assets/images/user_tags/${index + 1}.gif`;
    await saveGif(path, { shows: [shows], move: moves.beat, share: 0.84 }, { side: 48 });
  }
  // Here shows holds SVG markup, not the name of an emoji as in the tables above.
  const people = { shows: [twoPeople], move: moves.sway, share: 0.95 };
  // Stops after a few loops. It is on every card in the directory, where an endless
  // animation would keep the phone's CPU busy.
  await saveGif(`${DRAWABLE}/ic_userss.gif`, people, { side: 40, loops: 5 });
  for (const [name, look] of Object.entries(entrances)) {
    await savePng(`${DRAWABLE}/${name}.png`, entrance(look), 400, 400, 75);
  }
}
