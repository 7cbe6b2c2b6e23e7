/*
 * Loads the libraries, icon sets and font that the asset scripts draw from, and exports them
 * together with small lookup functions. On import it installs pinned packages into a folder under
 * the system's temporary directory, unless they are there already. Everything after that is
 * resolved from that folder, so the install has to finish before the first `require`.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

const PACKAGES = [
  '@iconify-json/fluent-emoji@1.2.7',
  '@iconify-json/flag@1.2.12',
  '@material-symbols/svg-400@0.48.2',
  '@breezystack/lamejs@1.2.7',
  '@fontsource-variable/noto-sans-arabic@5.3.0',
  'sharp@0.35.6',
  'subset-font@2.9.0',
  'svgo@4.0.0',
];

const folder = join(tmpdir(), 'kestro-art-sources');
const installed = PACKAGES.every((entry) =>
  existsSync(join(folder, 'node_modules', entry.slice(0, entry.lastIndexOf('@')))),
);
if (!installed) {
  mkdirSync(folder, { recursive: true });
  const options = ['--no-audit', '--no-fund', '--ignore-scripts'];
  execFileSync('npm', ['install', '--prefix', folder, ...options, ...PACKAGES], {
    stdio: 'inherit',
  });
}
/**
 * Resolves packages as if called from a file in the temporary folder; `index.js` itself does not
 * have to exist.
 */
const require = createRequire(join(folder, 'index.js'));

export const sharp = require('sharp');
export const { optimize } = require('svgo');
export const { Mp3Encoder } = await import(
  pathToFileURL(join(folder, 'node_modules/@breezystack/lamejs/dist/lamejs.js')).href
);

export const subsetFont = require('subset-font');
export const arabicFont = readFileSync(
  join(
    folder,
    'node_modules/@fontsource-variable/noto-sans-arabic/files/noto-sans-arabic-arabic-wght-normal.woff2',
  ),
);

const emojiSet = require('@iconify-json/fluent-emoji/icons.json').icons;
const flagSet = require('@iconify-json/flag/icons.json').icons;

function drawing(set, name) {
  const found = set[name];
  // Without this check, a misspelled name would only show up as an error about reading `body` of
  // undefined.
  if (!found) throw new Error(`No drawing "${name}"`);
  return found.body;
}

/** The SVG content of an emoji, with a size of 32 x 32. */
export const emojiBody = (name) => drawing(emojiSet, name);

/** The SVG content of a flag, with a size of 512 x 512 ("1x1") or 640 x 480 ("4x3"). */
export const flagBody = (country, shape) => drawing(flagSet, `${country}-${shape}`);

/** The path data of a symbol, with the view box "0 -960 960 960". */
export function symbolPath(name) {
  const file = join(folder, 'node_modules/@material-symbols/svg-400/rounded', `${name}-fill.svg`);
  // Takes the `d` attribute of the first matching path, without the surrounding markup; an unknown
  // symbol name already fails when the file is read.
  return readFileSync(file, 'utf8').match(/<path d="([^"]+)"/)[1];
}
