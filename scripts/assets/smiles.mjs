/*
 * Makes the numbered smiles of the chat: 192 still PNG files, then the animated GIF files from 193
 * on. The stills get their numbers from their place in four name lists followed by the flags,
 * while the animated ones carry their number as a key. smiles() joins the lists, checks the total
 * and the names, and only then saves the files one after another. A name that is added to or
 * removed from a list shifts the stills after it, so replace names in place.
 */
import { extras, moves, saveGif, sparks } from './animation.mjs';
import { emoji, flag, savePng, svg } from './draw.mjs';

const { drip, pop, rise } = extras;

/** Smiles 1 to 192 in order: four pages of the panel with 48 each. */
const faces = `
  grinning-face beaming-face-with-smiling-eyes grinning-face-with-smiling-eyes
  grinning-face-with-sweat slightly-smiling-face upside-down-face smiling-face relieved-face
  smiling-face-with-halo kissing-face kissing-face-with-closed-eyes
  kissing-face-with-smiling-eyes winking-face-with-tongue squinting-face-with-tongue
  smiling-face-with-tear face-holding-back-tears melting-face nerd-face face-with-monocle
  disguised-face face-with-peeking-eye face-with-open-eyes-and-hand-over-mouth
  face-with-raised-eyebrow neutral-face expressionless-face face-without-mouth dotted-line-face
  face-with-thermometer unamused-face grimacing-face face-exhaling lying-face confused-face
  face-with-diagonal-mouth pensive-face worried-face frowning-face hushed-face astonished-face
  anguished-face fearful-face anxious-face-with-sweat sad-but-relieved-face disappointed-face
  downcast-face-with-sweat tired-face weary-face face-with-medical-mask`;

/**
 * Smiles 49 to 96. The list must keep 48 names, or the pages after it start at the wrong smile.
 */
const gestures = `
  waving-hand raised-hand hand-with-fingers-splayed ok-hand pinched-fingers pinching-hand
  victory-hand crossed-fingers love-you-gesture call-me-hand thumbs-up thumbs-down
  nail-polish vulcan-salute backhand-index-pointing-up
  backhand-index-pointing-down index-pointing-up index-pointing-at-the-viewer raised-fist
  oncoming-fist left-facing-fist right-facing-fist clapping-hands raising-hands heart-hands
  open-hands palms-up-together handshake folded-hands writing-hand selfie flexed-biceps
  man-raising-hand woman-raising-hand man-shrugging woman-shrugging man-facepalming
  woman-facepalming man-gesturing-no woman-gesturing-no man-gesturing-ok woman-gesturing-ok
  man-bowing woman-tipping-hand people-hugging speaking-head eyes ear`;

/**
 * Smiles 97 to 144. The first 25 names are hearts and tokens of love, so loudly-crying-face has
 * number 122 and the animals follow the cats and monkeys.
 */
const heartsAndAnimals = `
  red-heart orange-heart yellow-heart green-heart blue-heart purple-heart pink-heart brown-heart
  black-heart white-heart grey-heart sparkling-heart growing-heart beating-heart revolving-hearts
  two-hearts heart-with-arrow heart-with-ribbon heart-exclamation heart-on-fire mending-heart
  broken-heart love-letter kiss-mark bouquet
  loudly-crying-face grinning-cat cat-with-tears-of-joy smiling-cat-with-heart-eyes
  cat-with-wry-smile kissing-cat weary-cat crying-cat pouting-cat see-no-evil-monkey
  hear-no-evil-monkey speak-no-evil-monkey lion tiger-face fox bear panda koala rabbit-face
  unicorn horse-face two-hump-camel owl`;

/**
 * Smiles 145 to 170. These are only 26 names, because the 22 flags fill the rest of the fourth
 * page. A new name here needs one flag less, or another name removed.
 */
const foodAndThings = `
  hot-beverage teapot falafel stuffed-flatbread hamburger pizza french-fries popcorn doughnut
  cookie chocolate-bar ice-cream watermelon grapes strawberry red-apple banana olive honey-pot
  mosque kaaba crescent-moon wrapped-gift trophy soccer-ball studio-microphone`;

/**
 * Smiles 171 to 192, as two-letter country codes. They stay apart from the other lists because
 * flagCard draws them, not emoji. The codes need exactly one space between them, since this split
 * does not join longer gaps.
 */
const flags = 'sy sa eg iq jo lb ps ae kw qa bh om ye ly tn dz ma sd mr so dj km'.split(' ');

/**
 * Splits at any run of spaces and line breaks, so the lists above can be wrapped and indented
 * freely. Without trim, the line break at the start of a list would give an empty first name.
 */
const names = (list) => list.trim().split(/\s+/);

/**
 * Smiles 200 and 210 share these hearts, so a change here shows in both.
 */
const hearts = [rise('red-heart', 14, 20), rise('red-heart', 58, 17, 0.5)];
/**
 * Five smiles share these notes: the parrot, the telephone, the guitar, the drum and the
 * headphone.
 */
const notes = [rise('musical-note', 12, 20), rise('musical-notes', 60, 20, 0.5)];
/**
 * Only the crying face, number 204, uses these two drops, which start at the same height to the
 * left and right of the middle.
 */
const tears = [drip('droplet', 22, 40, 14), drip('droplet', 50, 40, 14, 0.5)];

/**
 * Smiles 193 to 288: their emoji, their movement and the small pictures around them. The emoticons
 * that people type determine the meaning of some numbers.
 */
const animated = {
  193: ['slightly-smiling-face smiling-face-with-smiling-eyes', moves.nod], // :)
  194: ['slightly-frowning-face frowning-face', moves.nod], // :(
  195: ['grinning-face-with-big-eyes grinning-face', moves.hop],
  196: ['face-with-tears-of-joy', moves.laugh],
  197: ['rolling-on-the-floor-laughing', moves.rock],
  198: ['smiling-face-with-heart-eyes', moves.beat],
  199: ['zipper-mouth-face', moves.refuse], // :X
  200: ['smiling-face-with-hearts', moves.sway, hearts],
  201: ['star-struck', moves.beat, sparks],
  202: ['partying-face', moves.sway, [rise('star', 58, 20)]],
  203: ['grinning-squinting-face grinning-face-with-smiling-eyes', moves.laugh], // :))
  204: ['crying-face', moves.nod, tears],
  205: ['angry-face pouting-face', moves.shiver],
  206: ['sleeping-face', moves.breathe, [rise('zzz', 58, 24)]],
  207: ['slightly-smiling-face winking-face winking-face', moves.sway], // ;)
  208: ['smiling-face-with-sunglasses', moves.nodTwice],
  209: ['thinking-face', moves.sway, [pop('red-question-mark', 60, 14, 24)]],
  210: ['rose', moves.sway, hearts], // :4u
  211: ['double-exclamation-mark', moves.beat], // :!!
  212: ['face-with-symbols-on-mouth', moves.shiver],
  213: ['astonished-face exploding-head exploding-head', moves.beat],
  214: ['face-with-steam-from-nose', moves.nodTwice],
  215: [
    'cold-face',
    moves.shiver,
    [drip('snowflake', 12, 8, 18), drip('snowflake', 60, 8, 18, 0.5)],
  ],
  216: ['hot-face', moves.breathe, [drip('droplet', 60, 22, 14)]],
  217: [
    'kissing-face face-blowing-a-kiss face-blowing-a-kiss',
    moves.sway,
    [rise('red-heart', 58, 20)],
  ], // :-*
  218: ['smiling-face-with-horns', moves.rock], // :>) and :@.
  219: ['smirking-face', moves.sway], // :>
  220: ['hugging-face', moves.beat],
  221: [
    'money-mouth-face',
    moves.nod,
    [rise('money-with-wings', 58, 24), rise('coin', 12, 18, 0.5)],
  ],
  222: ['grinning-face-with-smiling-eyes', moves.nodTwice, [pop('thumbs-up', 58, 54, 28)]],
  223: ['confounded-face', moves.refuse, [pop('cross-mark', 60, 56, 24)]],
  224: ['neutral-face face-with-rolling-eyes face-with-rolling-eyes', moves.nod],
  225: ['sleepy-face yawning-face yawning-face', moves.breathe],
  226: ['hushed-face face-with-open-mouth face-with-open-mouth', moves.beat], // :O
  227: ['face-screaming-in-fear', moves.shiver],
  228: ['persevering-face sneezing-face', moves.nod],
  229: ['nauseated-face nauseated-face face-vomiting', moves.nod],
  230: ['face-with-spiral-eyes', moves.rock],
  231: ['saluting-face', moves.nod],
  232: ['shushing-face', moves.sway],
  233: ['cowboy-hat-face', moves.nodTwice],
  234: ['slightly-smiling-face face-with-tongue face-with-tongue', moves.sway], // :P
  235: ['zany-face', moves.rock],
  236: ['drooling-face', moves.nod],
  237: ['face-savoring-food', moves.nodTwice],
  238: ['face-with-hand-over-mouth', moves.laugh],
  239: ['pleading-face', moves.breathe, [pop('sparkles', 60, 12, 18)]],
  240: ['flushed-face', moves.breathe, [pop('pink-heart', 60, 12, 18)]], // :$
  241: ['butterfly', moves.flutter],
  242: ['honeybee', moves.glide],
  243: ['dove', moves.glide],
  244: ['parrot', moves.nodTwice, notes],
  245: ['baby-chick', moves.hop],
  246: ['duck', moves.sail],
  247: ['penguin', moves.waddle],
  248: ['tropical-fish', moves.glide],
  249: ['dolphin', moves.rock],
  250: ['turtle', moves.waddle],
  251: ['dog-face', moves.sway, [pop('bone', 58, 58, 24)]],
  252: ['octopus', moves.glide],
  253: ['dragon', moves.glide, [pop('fire', 12, 36, 20)]],
  254: ['horse', moves.hop],
  255: ['rocket', moves.point, [pop('collision', 12, 60, 22)]],
  256: ['airplane', moves.glide],
  257: ['automobile', moves.drive, [pop('dashing-away', 63, 54, 18)]],
  258: ['racing-car', moves.drive],
  259: [
    'police-car',
    moves.drive,
    [pop('red-circle', 26, 10, 14), pop('blue-circle', 46, 10, 14, 0.5)],
  ],
  260: ['sailboat', moves.sail],
  261: ['ferris-wheel', moves.breathe, sparks],
  262: ['fire', moves.flicker],
  263: ['sun', moves.spin],
  264: [
    'cloud',
    moves.drive,
    [
      drip('droplet', 24, 44, 13),
      drip('droplet', 38, 44, 13, 0.35),
      drip('droplet', 52, 44, 13, 0.7),
    ],
  ],
  265: ['high-voltage', moves.shiver],
  266: ['snowflake', moves.spin],
  267: ['rainbow', moves.breathe, sparks],
  268: ['glowing-star', moves.sway, sparks],
  269: ['party-popper', moves.rock, [rise('star', 58, 18), rise('balloon', 44, 16, 0.5)]],
  270: ['birthday-cake', moves.hop, [pop('sparkles', 58, 12, 20)]],
  271: ['balloon', moves.sail],
  272: ['fireworks', moves.grow],
  273: ['bell', moves.ring],
  274: ['alarm-clock', moves.shiver],
  275: ['telephone', moves.shiver, notes],
  276: ['guitar', moves.rock, notes],
  277: ['drum', moves.laugh, notes],
  278: ['headphone', moves.nodTwice, notes],
  279: ['game-die', moves.spin],
  280: ['basketball', moves.hop],
  281: ['hourglass-not-done', moves.flip],
  282: ['bomb', moves.beat, [pop('collision', 54, 14, 24)]],
  283: ['crown', moves.sway, sparks],
  284: ['gem-stone', moves.beat, sparks],
  285: ['hundred-points', moves.grow],
  286: ['check-mark-button', moves.grow],
  287: ['red-question-mark', moves.sway],
  288: ['coin', moves.turnRound],
};

/**
 * The side of a still smile, both in drawing units and in stored pixels. The numbers in flagCard
 * are written for 72, so they must change with it.
 */
const SIDE = 72;

/**
 * Draws a flag as a card of 66 by 48 units with round corners, centered in the square. The flag
 * keeps its 4:3 shape and is 49.5 high, so it extends 0.75 above and below the card, and the clip
 * path cuts that off. The cloth gradient alternates white and black stops, black being the default
 * color, which looks like folds. The outline is inset by half its stroke, so its outer edge meets
 * the edge of the card.
 */
const flagCard = (country) =>
  svg(
    SIDE,
    SIDE,
    `<defs>
      <clipPath id="card"><rect x="3" y="12" width="66" height="48" rx="8"/></clipPath>
      <linearGradient id="cloth"><stop offset="0" stop-color="#fff" stop-opacity="0.22"/><stop offset="0.3" stop-opacity="0.12"/><stop offset="0.6" stop-color="#fff" stop-opacity="0.2"/><stop offset="1" stop-opacity="0.14"/></linearGradient>
    </defs>
    <g clip-path="url(#card)">${flag(country, 3, 11.25, 66, 49.5)}<rect x="3" y="12" width="66" height="48" fill="url(#cloth)"/></g>
    <rect x="3.6" y="12.6" width="64.8" height="46.8" rx="7.5" fill="none" stroke="#000" stroke-opacity="0.16" stroke-width="1.2"/>`,
  );

/**
 * Pads to two digits only: 7 gives smil07, and 193 stays smil193. The number can also be a string,
 * as the keys of the animated table are.
 */
const file = (number, type) =>
  `public/assets/images/smiles/smil${String(number).padStart(2, '0')}.${type}`;

export async function smiles() {
  // The order of the four lists sets the numbers, so it must match the ranges given at each list.
  // flatMap also passes an index to names, which would land in a second parameter if names ever
  // got one.
  const stills = [faces, gestures, heartsAndAnimals, foodAndThings].flatMap(names);
  // The flags come after all named emoji. The place of a drawing in this array, plus one, is its
  // final number.
  const drawings = [
    ...stills.map((name) => svg(SIDE, SIDE, emoji(name, 0, 0, SIDE))),
    ...flags.map(flagCard),
  ];
  // Runs before the first file is written, so a wrong list leaves the existing pictures as they
  // are. The total catches a missing or extra name, and the set catches a repeated one. If one
  // name were replaced by a copy of another, the message would report 192 still smiles, 169 of
  // them different. The flags count toward the total but are not compared with each other.
  if (drawings.length !== 192 || new Set(stills).size !== stills.length) {
    throw new Error(`${drawings.length} still smiles, ${new Set(stills).size} of them different`);
  }
  for (const [index, drawing] of drawings.entries()) {
    await savePng(file(index + 1, 'png'), drawing, SIDE, SIDE, 80);
  }
  // Object.entries returns whole-number keys in ascending order and as strings, whatever their
  // order in the table. Rows without a third item pass extra as undefined.
  for (const [number, [shows, move, extra]] of Object.entries(animated)) {
    // One row can name several emoji, which names() turns into a list. A repeated name keeps its
    // extra place: number 207 gives three entries, and the winking face has two of them.
    await saveGif(file(number, 'gif'), { shows: names(shows), move, extra });
  }
}
