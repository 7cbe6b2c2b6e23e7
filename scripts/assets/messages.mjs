/*
 * Draws one still picture and two short clips with sound. A clip's draw function turns a moment
 * between 0 and 1 into SVG, each frame becomes a numbered JPEG in a temporary folder, and ffmpeg
 * joins the frames and a sound into a WebM. The sounds are files that sounds.mjs writes, so they
 * must exist before messages() runs.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { moves } from './animation.mjs';
import { emoji, raster, root, save, svg } from './draw.mjs';
import { scenery } from './scenery.mjs';

const FOLDER = 'service/pictures/messages';
const FRAMES_PER_SECOND = 15;

const jpeg = async (drawing, width, height) =>
  (await raster(drawing, width, height)).jpeg({ quality: 72, mozjpeg: true }).toBuffer();

/** Saves a clip with its sound, and its first frame as a still picture. */
async function saveClip(name, { width, height, seconds, sound, draw }) {
  const frames = mkdtempSync(join(tmpdir(), 'clip-'));
  const count = seconds * FRAMES_PER_SECOND;
  // A clip of 2 seconds has 30 frames, and draw gets 0, 1/30 and so on up to 29/30. It never gets
  // 1, which would repeat the first frame in a movement that loops.
  for (let i = 0; i < count; i++) {
    const picture = await jpeg(svg(width, height, draw(i / count)), width, height);
    if (i === 0) save(`${FOLDER}/${name}.jpg`, picture);
    writeFileSync(join(frames, `${String(i).padStart(3, '0')}.jpg`), picture);
  }
  const input = ['-framerate', FRAMES_PER_SECOND, '-i', join(frames, '%03d.jpg')];
  // The filter apad adds silence without end, so a short sound lasts as long as the picture. Only
  // the -t option in the output ends the file.
  const audio = ['-i', join(root, sound), '-af', 'apad', '-c:a', 'libopus', '-b:a', '32k'];
  const video = ['-c:v', 'libvpx-vp9', '-pix_fmt', 'yuv420p', '-crf', 42, '-b:v', 0];
  const output = ['-t', seconds, '-fflags', '+bitexact', join(root, FOLDER, `${name}.webm`)];
  const options = ['-y', '-loglevel', 'error', ...input, ...audio, ...video, ...output];
  // The call returns only when ffmpeg has ended, so the frames can be removed right after it.
  execFileSync('ffmpeg', options.map(String), { stdio: 'inherit' });
  rmSync(frames, { recursive: true });
}

/** The pictures and clips that the demo bot sends on request. */
export async function messages() {
  const [width, height] = [720, 480];
  const bay = svg(
    width,
    height,
    `${scenery('waves', 'dusk', width, height, 91)}${emoji('sailboat', 250, 130, 200)}`,
  );
  save(`${FOLDER}/bay.jpg`, await jpeg(bay, width, height));

  await saveClip('laugh', {
    width: 240,
    height: 240,
    seconds: 2,
    sound: 'public/assets/sfx/win.mp3',
    draw(t) {
      const { y, turn } = moves.laugh(t * 2);
      return `${scenery('bubbles', 'violet', 240, 240, 92)}<g transform="translate(0 ${4 * y}) rotate(${2 * turn} 120 120)">${emoji('grinning-squinting-face', 40, 40, 160)}</g>`;
    },
  });
  await saveClip('caravan', {
    width: 480,
    height: 270,
    seconds: 4,
    sound: 'public/assets/waves/call_ring.wav',
    // Three camels, 70 units apart, walk to the left. The first goes from x = 380 to about 80, and
    // the third starts at 520, outside the picture.
    draw: (t) =>
      `${scenery('dunes', 'gold', 480, 270, 93)}${[0, 1, 2].map((i) => emoji('two-hump-camel', 380 - 300 * t + 70 * i, 150 + 3 * Math.sin(16 * t + i), 64)).join('')}`,
  });
}
