/*
 * Computes the notification, call and game sounds from lists of notes and saves them as WAV or
 * MP3. render() adds up the notes with an instrument, a function of frequency and time, and scales
 * the sum to a fixed peak; wav() and mp3() turn the samples into file contents. The rendering
 * happens when the module is loaded, and sounds() only encodes and saves. The instruments are
 * constants, so they must stay above the first call of render().
 */
import { save } from './draw.mjs';
import { Mp3Encoder } from './sources.mjs';

const SAMPLE_RATE = 22050;

/**
 * Note 69 is 440 Hz, and 12 notes make an octave: 81 gives 880 Hz and 57 gives 220 Hz.
 */
const pitch = (note) => 440 * 2 ** ((note - 69) / 12);

/** Mixes notes into samples. Each note is [start in s, length in s, MIDI note, loudness, instrument]. */
function render(seconds, notes, peakLevel = 0.72) {
  const samples = new Float32Array(Math.round(seconds * SAMPLE_RATE));
  for (const [start, length, note, loudness, instrument = marimba] of notes) {
    const first = Math.round(start * SAMPLE_RATE);
    // A note that runs past the end of the sound is cut there, without its fade-out. In call_start
    // the last note ends at 0.22 + 0.4 = 0.62 s, exactly the length.
    const last = Math.min(samples.length, first + Math.round(length * SAMPLE_RATE));
    for (let i = first; i < last; i++) {
      const time = (i - first) / SAMPLE_RATE;
      // The fades of 4 ms and 30 ms bring each note up from zero and back to it, which prevents
      // clicks.
      const fadeIn = Math.min(1, time / 0.004);
      const fadeOut = Math.min(1, (length - time) / 0.03);
      samples[i] += loudness * fadeIn * fadeOut * instrument(pitch(note), time);
    }
  }
  // Overlapping notes can add up to more than 1, so the whole sound is scaled by its highest
  // absolute value. At least one note must be audible, because the peak is a divisor. Loudness
  // therefore only matters relative to the other notes of the same sound.
  const peak = samples.reduce((high, value) => Math.max(high, Math.abs(value)), 0);
  return samples.map((value) => (value / peak) * peakLevel);
}

const sine = (frequency, time) => Math.sin(2 * Math.PI * frequency * time);

const marimba = (frequency, time) =>
  sine(frequency, time) * Math.exp(-time * 9) +
  0.28 * sine(frequency * 4, time) * Math.exp(-time * 28);

/**
 * The overtones at 2.76 and 5.4 times the frequency are not whole multiples, which gives the
 * metallic sound. The higher ones fade faster.
 */
const bell = (frequency, time) =>
  sine(frequency, time) * Math.exp(-time * 4) +
  0.4 * sine(frequency * 2.76, time) * Math.exp(-time * 7) +
  0.2 * sine(frequency * 5.4, time) * Math.exp(-time * 14);

/**
 * Has no decay of its own, so the tone holds its level until the fade-out in render().
 */
const soft = (frequency, time) => sine(frequency, time) + 0.18 * sine(frequency * 2, time);

const wood = (frequency, time) =>
  sine(frequency * (1 + 0.6 * Math.exp(-time * 90)), time) * Math.exp(-time * 55);

/** A rising or falling tone, which changes by this many octaves a second. */
const glide = (octaves) => (frequency, time) => {
  // The number of turns so far is the integral of the changing frequency. Multiplying the current
  // frequency by the time would bend the pitch too far. The octaves must not be 0, as they are a
  // divisor. With glide(3), a note of 0.35 s rises by 1.05 octaves.
  const turns = (frequency * (2 ** (octaves * time) - 1)) / (octaves * Math.LN2);
  return Math.sin(2 * Math.PI * turns) * Math.exp(-time * 6);
};

/**
 * Writes a header of 44 bytes and then mono samples of 16 bits, two bytes each. The size at offset
 * 4 leaves out the first 8 bytes of the file.
 */
function wav(samples) {
  const file = Buffer.alloc(44 + samples.length * 2);
  file.write('RIFF', 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(SAMPLE_RATE, 24);
  file.writeUInt32LE(SAMPLE_RATE * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(samples.length * 2, 40);
  samples.forEach((value, i) => {
    // A peak of 0.72 gives at most 23592. A level above 1 would leave the 16-bit range, and
    // writeInt16LE would throw.
    file.writeInt16LE(Math.round(value * 32767), 44 + i * 2);
  });
  return file;
}

function mp3(samples) {
  const encoder = new Mp3Encoder(1, SAMPLE_RATE, 64);
  const whole = Int16Array.from(samples, (value) => Math.round(value * 32767));
  // The flush must follow encodeBuffer, because it returns what the encoder still holds from the
  // last samples.
  return Buffer.concat(
    [encoder.encodeBuffer(whole), encoder.flush()].map((part) => Buffer.from(part)),
  );
}

const wavSounds = {
  im: render(0.42, [
    [0, 0.3, 79, 0.8],
    [0.09, 0.33, 86, 1],
  ]),
  add: render(0.4, [
    [0, 0.25, 67, 0.8],
    [0.08, 0.32, 74, 1],
  ]),
  del: render(0.4, [
    [0, 0.25, 74, 0.8],
    [0.08, 0.32, 67, 1],
  ]),
  online: render(0.35, [[0, 0.35, 76, 1]]),
  call_start: render(0.62, [
    [0, 0.3, 67, 0.8, marimba],
    [0.11, 0.3, 71, 0.9, marimba],
    [0.22, 0.4, 79, 1, bell],
  ]),
  call_end: render(0.55, [
    [0, 0.25, 72, 1, marimba],
    [0.13, 0.25, 67, 0.9, marimba],
    [0.26, 0.29, 60, 0.9, marimba],
  ]),
  // Two soft phrases and a pause, so that the ringtone loops seamlessly.
  call_ring: render(
    3,
    [0, 0.72].flatMap((start) =>
      [72, 76, 79, 84, 79].map((note, i) => [
        start + i * 0.11,
        0.6,
        note,
        i === 3 ? 1 : 0.75,
        bell,
      ]),
    ),
  ),
  call_bussy: render(
    1.3,
    [0, 0.45, 0.9].map((start) => [start, 0.24, 65, 1, soft]),
    0.4,
  ),
};

/**
 * Kept apart from wavSounds because it is stored as MP3, though in the same folder.
 */
const ding = render(1.1, [
  [0, 0.9, 88, 0.8, bell],
  [0.13, 0.97, 84, 1, bell],
]);

/** The sounds of the board games. */
const gameSounds = {
  roll: render(
    0.62,
    [0, 0.07, 0.13, 0.21, 0.28, 0.38, 0.5].map((start, i) => [
      start,
      0.12,
      74 + ((i * 5) % 9),
      1 - i * 0.08,
      wood,
    ]),
  ),
  step: render(0.12, [[0, 0.12, 79, 1, wood]]),
  leave: render(0.35, [[0, 0.35, 64, 1, glide(3)]]),
  capture: render(0.5, [
    [0, 0.45, 79, 1, glide(-4)],
    [0.02, 0.1, 55, 0.8, wood],
  ]),
  win: render(
    1.6,
    [72, 76, 79, 84, 79, 84, 88].map((note, i) => [
      i * 0.12,
      i === 6 ? 0.88 : 0.4,
      note,
      0.9,
      bell,
    ]),
  ),
};

export function sounds() {
  // The keys of both tables become file names. The clips in messages.mjs read call_ring.wav and
  // win.mp3 by these names.
  for (const [name, samples] of Object.entries(wavSounds)) {
    save(`public/assets/waves/${name}.wav`, wav(samples));
  }
  save('public/assets/waves/ding.mp3', mp3(ding));
  for (const [name, samples] of Object.entries(gameSounds)) {
    save(`public/assets/sfx/${name}.mp3`, mp3(samples));
  }
}
