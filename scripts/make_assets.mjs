/**
 * Creates the pictures, the sounds and the font subset of the app.
 *
 *   node scripts/make_assets.mjs            everything
 *   node scripts/make_assets.mjs smiles     only the named groups, see the list below
 *
 * The results are committed, so this is not needed to run the app. The packages that it uses (emoji, flags,
 * symbols, an image library) are installed into the system's temporary folder, not into the project.
 * CREDITS.md lists the sources of the results and their licenses. The video clips also need ffmpeg.
 */
import { avatars } from './assets/avatars.mjs';
import { brand } from './assets/brand.mjs';
import { covers } from './assets/covers.mjs';
import { fonts } from './assets/fonts.mjs';
import { icons } from './assets/icons.mjs';
import { messages } from './assets/messages.mjs';
import { networks } from './assets/networks.mjs';
import { rooms } from './assets/rooms.mjs';
import { scenes } from './assets/scenes.mjs';
import { smiles } from './assets/smiles.mjs';
import { sounds } from './assets/sounds.mjs';

const groups = {
  brand,
  avatars,
  fonts,
  icons,
  sounds,
  smiles,
  covers,
  scenes,
  networks,
  rooms,
  messages,
};
const requested = process.argv.slice(2);
const unknown = requested.filter((name) => !(name in groups));
if (unknown.length > 0) {
  throw new Error(`No group ${unknown.join(', ')}; there are ${Object.keys(groups).join(', ')}`);
}
for (const name of requested.length > 0 ? requested : Object.keys(groups)) {
  console.log(name);
  await groups[name]();
}
