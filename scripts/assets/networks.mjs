/*
 * Draws a round icon for each name in a list and saves it as a PNG that is numbered by its
 * position. Each drawing measures 128 units and is stored with 96 pixels a side. Inserting or
 * removing a name renumbers the icons after it, so a new name belongs at the end.
 */
import { emoji, flag, gradient, savePng, svg } from './draw.mjs';

const SIDE = 128;
/** The directory shows icons with a width of 31 CSS pixels, which can be three times as many physical pixels. */
const STORED_SIDE = 96;

/** Icons 0 to 68: the topic of a network, or its country as a two-letter code. */
const ICONS = `
  globe-showing-europe-africa glowing-star palm-tree olive sailboat teapot
  sy sa eg iq jo lb ps ae kw qa bh om ye ly tn dz ma sd mr so dj km tr fr de gb us
  musical-notes studio-microphone guitar headphone video-game game-die soccer-ball basketball
  trophy chess-pawn handshake speech-balloon red-heart rose hot-beverage pizza birthday-cake books
  graduation-cap laptop mobile-phone camera clapper-board artist-palette airplane racing-car rocket
  mosque crescent-moon rainbow fire crown gem-stone cat-face butterfly house-with-garden`
  .trim()
  .split(/\s+/);

const BACKGROUNDS = [
  ['#8FE0FF', '#2F8DF5'],
  ['#FFE08A', '#FF9A2E'],
  ['#A9F0C6', '#25B378'],
  ['#D9C4FF', '#8A5CF0'],
  ['#FFC1D9', '#F0568F'],
  ['#A8F1EC', '#16A8A6'],
];

/**
 * A name of two characters counts as a country, whose flag is cut to the disc and gets the gloss.
 * Other names get an emoji on a colored ground, and their gloss has an opacity of 0. The six
 * grounds repeat by index, so icon 7 has the same one as icon 1.
 */
function icon(name, index) {
  const picture =
    name.length === 2
      ? `<g clip-path="url(#disc)">${flag(name, 4, 4, 120, 120)}</g>`
      : `<circle cx="64" cy="64" r="60" fill="url(#ground)"/>${emoji(name, 24, 24, 80)}`;
  // The white ring covers radii 58 to 63 and so hides the edge of the disc at 60.
  return svg(
    SIDE,
    SIDE,
    `<defs><clipPath id="disc"><circle cx="64" cy="64" r="60"/></clipPath>${gradient('ground', ...BACKGROUNDS[index % BACKGROUNDS.length])}
      ${gradient('gloss', '#ffffff30', '#00000012')}</defs>
    ${picture}
    <circle cx="64" cy="64" r="60" fill="url(#gloss)" fill-opacity="${name.length === 2 ? 1 : 0}"/>
    <circle cx="64" cy="64" r="60.5" fill="none" stroke="#fff" stroke-width="5"/>
    <circle cx="64" cy="64" r="63" fill="none" stroke="#1B2B44" stroke-opacity="0.18" stroke-width="1.5"/>`,
  );
}

export async function networks() {
  for (const [index, name] of ICONS.entries()) {
    const path = `service/pictures/network-icons/n${index}.png`;
    await savePng(path, icon(name, index), STORED_SIDE, STORED_SIDE, 80);
  }
}
