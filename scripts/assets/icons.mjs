/*
 * Builds the app's icons as SVG strings and saves them as PNG or SVG files. Tables map file names
 * to symbols and colors, small drawing functions turn these entries into markup, and `icons` goes
 * through the tables and writes one file after another. The seals are already drawn when the
 * module loads; the other pictures are drawn while `icons` runs.
 */
import { emoji, gradient, save, savePng, svg, symbol } from './draw.mjs';

const ICONS = 'public/assets/images/icons';
const DRAWABLE = 'public/assets/drawable';
const SIDE = 72;

/**
 * Each pair holds the start and end color of a gradient, which runs from top to bottom in `badge`
 * and diagonally in `room`.
 */
const GREEN = ['#4CD98A', '#12A05A'];
const BLUE = ['#39C6FF', '#1074F6'];
const ORANGE = ['#FFA14F', '#F36A0A'];
const RED = ['#FF7B7B', '#DF2F3E'];
const AMBER = ['#FFCF4A', '#F09A0A'];
const PURPLE = ['#B48CFF', '#7440E0'];
const TEAL = ['#45DCCB', '#0C9C96'];
const PINK = ['#FF8CC3', '#E43B8D'];
const INDIGO = ['#7D95FF', '#3F4FD0'];
const GRAY = ['#AEB9C8', '#728097'];

/** A white symbol on a colored disc, which is readable on white lists and on room bars of any color. */
const badge = (name, colors) => {
  // The symbol is 44.64 units wide, which leaves an inset of 13.68 on each side.
  const symbolSide = SIDE * 0.62;
  const inset = (SIDE - symbolSide) / 2;
  return svg(
    SIDE,
    SIDE,
    `<defs>${gradient('ground', ...colors)}</defs><circle cx="36" cy="36" r="35" fill="url(#ground)"/>
    ${symbol(name, inset, inset, symbolSide)}`,
  );
};

/**
 * The keys are file names without their extension, so renaming one changes the address of the
 * picture.
 */
const badges = {
  // A member's status and restrictions.
  state01: ['directions_walk', TEAL],
  state02: ['do_not_disturb_on', RED],
  state03: ['call', GREEN],
  state04: ['restaurant', ORANGE],
  state05: ['bedtime', INDIGO],
  state06: ['directions_car', BLUE],
  state07: ['sports_esports', PURPLE],
  mic: ['mic', GREEN],
  mic01: ['mic_off', RED],
  mic03: ['front_hand', AMBER],
  ma01: ['mic', BLUE],
  ma02: ['mic_off', AMBER],
  cam: ['videocam', BLUE],
  mute_cam: ['videocam_off', RED],
  mute00: ['volume_off', RED],
  mute_prv: ['lock', PURPLE],
  mute_text: ['speaker_notes_off', RED],
  // Icons for the toolbars in the room.
  users: ['group', BLUE],
  mute1: ['volume_up', GREEN],
  mute2: ['volume_off', RED],
  priva: ['forum', PINK],
  menu1: ['menu', ORANGE],
  in: ['login', GREEN],
  out: ['logout', RED],
  user_acc: ['person', GRAY],
};

/** A scalloped seal in a metal color that represents the tier. */
function seal([light, dark], name, rim = '#fff') {
  // The outline has ten scallops, approximated by 96 straight segments. Its radius varies between
  // 29.4 and 34.6, so that even with half of the stroke, 0.75, it stays within the 36 units from
  // the center to the edge.
  const points = [];
  for (let i = 0; i < 96; i++) {
    const angle = (i / 96) * 2 * Math.PI;
    const radius = 32 + 2.6 * Math.cos(angle * 10);
    // Starts at the top and runs clockwise, since y grows downward. For i = 24 the angle is 90
    // degrees and the radius 29.4, which gives the point 65.4 36.
    points.push(`${36 + radius * Math.sin(angle)} ${36 - radius * Math.cos(angle)}`);
  }
  // The inner disc uses the same two colors in reverse order, so that it stands out from the metal
  // around it.
  return svg(
    SIDE,
    SIDE,
    `<defs>${gradient('metal', light, dark, 'x1="0.15" y1="0" x2="0.85" y2="1"')}
      ${gradient('inner', dark, light, 'x1="0.15" y1="0" x2="0.85" y2="1"')}</defs>
    <path d="M${points.join('L')}Z" fill="url(#metal)" stroke="${dark}" stroke-width="1.5"/>
    <circle cx="36" cy="36" r="24.5" fill="url(#inner)" stroke="${rim}" stroke-opacity="0.75" stroke-width="2"/>
    ${symbol(name, 17, 17, 38)}`,
  );
}

const tiers = {
  tpr0: seal(['#7FC4FF', '#2F7FD6'], 'check'),
  tpr1: seal(['#B79BFF', '#6A3FD0'], 'star'),
  tpr5: seal(['#EDB283', '#A4602A'], 'star'),
  tpr2: seal(['#EEF2F7', '#8996A8'], 'star'),
  tpr3: seal(['#FFE27A', '#D18E00'], 'star'),
  tpr4: seal(['#A6F3FF', '#12A6CF'], 'diamond'),
  tpr6: seal(['#FF8A9B', '#B5123E'], 'crown', '#FFD95A'),
};

/** The rights of a room's staff, in the order of their permission string. */
const RIGHTS = [
  'mobile_off',
  'pause_circle',
  'exit_to_app',
  'mic',
  'cleaning_services',
  'campaign',
  'lock_open',
  'history',
  'manage_accounts',
  'group',
  'shield_person',
  'star',
  'crown',
  'settings',
  'assignment',
];

const staff = {
  'rank-member': ['person', ['#E887D1', '#B93A9C']],
  'rank-admin': ['shield_person', ['#6F66F2', '#1B0EBE']],
  'rank-super': ['star', ['#8CCB3C', '#4A8503']],
  'rank-master': ['crown', ['#F25B5B', '#B80404']],
  lock: ['lock', RED],
  unlock: ['lock_open', GREEN],
};

/**
 * A speech bubble on a colored wall. The bubble is white, so the symbol needs the accent color;
 * the default white of `symbol` would be invisible. The symbol's center, 160 151, is also the
 * center of the bubble without its tail.
 */
const room = ([from, to], name, accent) =>
  svg(
    320,
    320,
    `<defs>${gradient('wall', from, to, 'x1="0" y1="0" x2="1" y2="1"')}</defs>
    <rect width="320" height="320" fill="url(#wall)"/>
    <g fill="#fff" fill-opacity="0.13"><circle cx="40" cy="46" r="92"/><circle cx="292" cy="270" r="120"/></g>
    <path d="M84 74h152a34 34 0 0 1 34 34v86a34 34 0 0 1-34 34h-74l-46 40v-40h-32a34 34 0 0 1-34-34v-86a34 34 0 0 1 34-34Z" fill="#fff"/>
    ${symbol(name, 97, 88, 126, accent)}`,
  );

/** Symbols in one color that the app tints with CSS masks or shows as they are. */
const interfaceSymbols = {
  kq_ui_rooms: ['forum', '#1677FF'],
  kq_ui_store: ['storefront', '#1677FF'],
  kq_ui_account: ['account_circle', '#1677FF'],
  kq_ui_language: ['language', '#1677FF'],
  kq_ui_room_gate: ['door_open', '#fff'],
};

/**
 * Ten corners, 36 degrees apart, alternate between the full radius and 40% of it. The first one
 * points straight up.
 */
const star = (x, y, radius, color) => {
  const points = Array.from({ length: 10 }, (_, i) => {
    const reach = i % 2 === 0 ? radius : radius * 0.4;
    const angle = (i * Math.PI) / 5;
    return `${(x + reach * Math.sin(angle)).toFixed(2)} ${(y - reach * Math.cos(angle)).toFixed(2)}`;
  });
  return `<path fill="${color}" d="M${points.join('L')}Z"/>`;
};

/**
 * All measures derive from the width and height, so the same function serves the 20 x 14 flag and
 * the 56 x 48 one. The latter is moved 4 units to the left, which centers it in the 48-unit circle
 * and puts its stars at 10, 24 and 38.
 */
const syrianFlag = (width, height) => {
  const stripe = height / 3;
  // A star reaches its full radius upward, but only about 81% of it downward. Moving it down by
  // 0.42 * (1 - 0.81) / 2 = 0.04 stripes centers it in the white stripe.
  const stars = [0.25, 0.5, 0.75].map((part) =>
    star(width * part, height / 2 + stripe * 0.04, stripe * 0.42, '#CE1126'),
  );
  // The white rectangle fills the whole flag and must come first, since the other stripes are
  // painted over it.
  return `<rect width="${width}" height="${height}" fill="#fff"/><rect width="${width}" height="${stripe}" fill="#007A3D"/><rect y="${stripe * 2}" width="${width}" height="${stripe}" fill="#000"/>${stars.join('')}`;
};

export async function icons() {
  for (const [file, [name, colors]] of Object.entries(badges)) {
    await savePng(`${ICONS}/${file}.png`, badge(name, colors), SIDE);
  }
  for (const [file, drawing] of Object.entries(tiers)) {
    await savePng(`public/assets/images/file_icons/${file}.png`, drawing, SIDE);
  }
  const admin = 'public/assets/images/legacy_admin';
  for (const [file, [name, colors]] of Object.entries(staff)) {
    await savePng(`${admin}/${file}.png`, badge(name, colors), SIDE);
  }
  // The index becomes part of the file name, so the order of `RIGHTS` matters. Index 3, `mic`, is
  // saved as adms003.png in green and as adms103.png in gray.
  for (const [index, name] of RIGHTS.entries()) {
    const number = String(index).padStart(2, '0');
    await savePng(`${admin}/adms0${number}.png`, badge(name, GREEN), SIDE);
    await savePng(`${admin}/adms1${number}.png`, badge(name, GRAY), SIDE);
  }

  await savePng(`${DRAWABLE}/door0.png`, badge('door_open', TEAL), SIDE);
  await savePng(`${DRAWABLE}/mic5.png`, badge('mic', GRAY), SIDE);
  await savePng(`${DRAWABLE}/romlock1.png`, svg(96, 96, emoji('locked', 2, 2, 92)), 96);
  await savePng(`${DRAWABLE}/room1.png`, room(BLUE, 'groups', '#1074F6'), 320);
  await savePng(`${DRAWABLE}/room2.png`, room(['#FFC95C', '#F36A0A'], 'star', '#F59A0E'), 320);

  // These are saved as SVG without being rendered, so they stay sharp at any size.
  for (const [file, [name, color]] of Object.entries(interfaceSymbols)) {
    save(`public/assets/images/${file}.svg`, svg(24, 24, symbol(name, 0, 0, 24, color)));
  }
  save('public/assets/images/syria_new.svg', svg(20, 14, syrianFlag(20, 14)));
  // Network icons are round, so the flag is clipped to a circle.
  save(
    'public/assets/images/kq_syria_new.svg',
    svg(
      48,
      48,
      `<clipPath id="disc"><circle cx="24" cy="24" r="24"/></clipPath><g clip-path="url(#disc)"><g transform="translate(-4 0)">${syrianFlag(56, 48)}</g></g>`,
    ),
  );
}
