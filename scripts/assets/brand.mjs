import { gradient, savePng, svg } from './draw.mjs';

/**
 * The logo: a smiling cube that is also a speech bubble, drawn with a size of 100 x 100. The eyes
 * are on the two side faces, and the smile runs around the edge between them.
 */
const cube = `
  <defs>
    ${gradient('top', '#FFD9A8', '#FFB066')}
    ${gradient('left', '#FF8F33', '#FF7A1A')}
    ${gradient('right', '#F56A0A', '#DB5200')}
  </defs>
  <g stroke-linejoin="round" stroke-width="9">
    <path d="M22 66 L17 91 L42 79 Z" fill="#FF7A1A" stroke="#FF7A1A" stroke-width="6"/>
    <path d="M50 11 L85 29 L50 47 L15 29 Z" fill="url(#top)" stroke="url(#top)"/>
    <path d="M15 31 L50 49 L50 87 L15 69 Z" fill="url(#left)" stroke="url(#left)"/>
    <path d="M85 31 L50 49 L50 87 L85 69 Z" fill="url(#right)" stroke="url(#right)"/>
    <path d="M15 29 L50 47 L85 29 L50 11 Z" fill="url(#top)" stroke="url(#top)" stroke-width="7"/>
  </g>
  <g fill="#fff">
    <ellipse cx="33" cy="53" rx="4.6" ry="6.6" transform="rotate(8 33 53)"/>
    <ellipse cx="67" cy="53" rx="4.6" ry="6.6" transform="rotate(-8 67 53)"/>
  </g>
  <path d="M30 66 Q50 88 70 66" fill="none" stroke="#fff" stroke-width="5.6" stroke-linecap="round"/>`;

const mark = (x, y, side) =>
  `<svg x="${x}" y="${y}" width="${side}" height="${side}" viewBox="0 0 100 100">${cube}</svg>`;

/** The logo on its blue background. `corner` and `share` are fractions of the side. */
function appIcon(side, corner, share) {
  const inset = (side * (1 - share)) / 2;
  return svg(
    side,
    side,
    `<defs>${gradient('ground', '#39C6FF', '#1074F6', 'x1="0.1" y1="0" x2="0.9" y2="1"')}
      <radialGradient id="light" cx="0.3" cy="0.1" r="0.9"><stop offset="0" stop-color="#fff" stop-opacity="0.35"/><stop offset="0.7" stop-color="#fff" stop-opacity="0"/></radialGradient></defs>
    <rect width="${side}" height="${side}" rx="${side * corner}" fill="url(#ground)"/>
    <rect width="${side}" height="${side}" rx="${side * corner}" fill="url(#light)"/>
    <ellipse cx="${side / 2}" cy="${inset + side * share * 0.95}" rx="${side * share * 0.36}" ry="${side * share * 0.05}" fill="#0A4FB8" opacity="0.35"/>
    ${mark(inset, inset, side * share)}`,
  );
}

export async function brand() {
  await savePng('public/icons/icon-192.png', appIcon(192, 0.23, 0.74), 192, 192, 100);
  await savePng('public/icons/icon-512.png', appIcon(512, 0.23, 0.74), 512, 512, 100);
  // Launchers may crop a maskable icon to a circle with 80% of its width.
  await savePng('public/icons/maskable-512.png', appIcon(512, 0, 0.58), 512, 512, 100);
  await savePng('public/icons/apple-touch-icon.png', appIcon(180, 0, 0.7), 180, 180, 100);
  await savePng('public/assets/icon/icon.png', appIcon(216, 0.23, 0.74), 216, 216, 80);
  await savePng('public/assets/images/kestro_cube.png', svg(144, 144, mark(3, 3, 138)), 144);
}
