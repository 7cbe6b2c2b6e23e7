import { mkdtemp, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

declare global {
  /** The volume of the page's output near this frequency, in decibels. */
  var loudness: (hertz: number) => number;
  /** Whether the tone that the page is playing arrives over the relay or over links between phones. */
  var soundingFrom: (hertz: number) => 'relay' | 'link' | 'both' | 'silence';
  /** The number of microphones that the page has open. */
  var openMicrophones: () => number;
  /** Blocks the page until the next sound after a silence, and returns its time. */
  var nextSound: (at: 'microphone' | 'output') => number;
}

/** The sample rate of the sound files. */
export const SOUND_RATE = 48_000;

/** Runs in the page before its own scripts: records its microphones and everything that it plays. */
export function recordSound(): void {
  const tracks: MediaStreamTrack[] = [];
  const nodes = { microphone: [] as AudioNode[], output: [] as AudioNode[] };
  const analysers = new Map<AudioNode, AnalyserNode>();
  const connect = AudioNode.prototype.connect as (this: AudioNode, ...to: unknown[]) => AudioNode;

  AudioNode.prototype.connect = function (this: AudioNode, ...to: unknown[]) {
    if (to[0] instanceof AudioDestinationNode) nodes.output.push(this);
    if (this instanceof MediaStreamAudioSourceNode) nodes.microphone.push(this);
    return connect.apply(this, to);
  } as typeof AudioNode.prototype.connect;

  // Each link to another phone has its own audio element, which may be muted.
  const elements = new Map<HTMLMediaElement, AudioNode | null>();
  const play = HTMLMediaElement.prototype.play;
  HTMLMediaElement.prototype.play = function () {
    if (this.srcObject instanceof MediaStream && !elements.has(this)) elements.set(this, null);
    return play.call(this);
  };
  const audibleElements = () => {
    for (const [element, source] of elements) {
      if (source || !(element.srcObject instanceof MediaStream)) continue;
      elements.set(element, new AudioContext().createMediaStreamSource(element.srcObject));
    }
    return [...elements].flatMap(([{ muted, paused }, source]) =>
      source && !muted && !paused ? [source] : [],
    );
  };

  const openMedia = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  navigator.mediaDevices.getUserMedia = async (constraints) => {
    // The tests use tones, which voice processing would suppress as noise.
    const raw = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };
    const audio = constraints?.audio && { ...(constraints.audio as MediaTrackConstraints), ...raw };
    const stream = await openMedia({ ...constraints, audio });
    tracks.push(...stream.getAudioTracks());
    return stream;
  };

  // Analysers are created on demand, since they use CPU time.
  const analyserOf = (source: AudioNode) => {
    const analyser =
      analysers.get(source) ?? new AnalyserNode(source.context, { smoothingTimeConstant: 0 });
    if (!analysers.has(source)) connect.call(source, analyser);
    analysers.set(source, analyser);
    return analyser;
  };
  const level = (analyser: AnalyserNode, hertz: number) => {
    // The analyser of a suspended context still returns the last sound.
    if (analyser.context.state !== 'running') return -200;
    const bins = new Float32Array(analyser.frequencyBinCount);
    analyser.getFloatFrequencyData(bins);
    // Playback that catches up after a delay has a slightly higher pitch.
    const bin = (hertz * analyser.fftSize) / analyser.context.sampleRate;
    return Math.max(...bins.subarray(0.98 * bin, 1.02 * bin + 1));
  };
  const maxLevel = (sources: readonly AudioNode[], hertz: number) =>
    Math.max(-200, ...sources.map((source) => level(analyserOf(source), hertz)));

  globalThis.openMicrophones = () => tracks.filter((track) => track.readyState === 'live').length;
  globalThis.loudness = (hertz) => maxLevel([...nodes.output, ...audibleElements()], hertz);
  globalThis.soundingFrom = (hertz) => {
    const isRelay = maxLevel(nodes.output, hertz) > -50;
    const isLink = maxLevel(audibleElements(), hertz) > -50;
    if (isRelay && isLink) return 'both';
    if (isRelay) return 'relay';
    return isLink ? 'link' : 'silence';
  };
  globalThis.nextSound = (at) => {
    const samples = new Float32Array(2048);
    const isLoud = () =>
      [...nodes[at], ...(at === 'output' ? audibleElements() : [])].some((source) => {
        analyserOf(source).getFloatTimeDomainData(samples);
        return samples.subarray(-32).some((sample) => Math.abs(sample) > 0.05);
      });
    let silentSince = Number.POSITIVE_INFINITY;
    for (;;) {
      const now = performance.timeOrigin + performance.now();
      if (!isLoud()) silentSince = Math.min(silentSince, now);
      else if (now - silentSince > 200) return now;
      else silentSince = Number.POSITIVE_INFINITY;
    }
  };
}

/** Writes a sound file with a tone of this length at the start of each `period`, in seconds. */
export function writeTone(hertz: number, seconds = 1, period = seconds): Promise<string> {
  return writeSound(period, (i) =>
    i < seconds * SOUND_RATE ? 12_000 * Math.sin((2 * Math.PI * hertz * i) / SOUND_RATE) : 0,
  );
}

/** Writes a sound file of this length, whose samples come from a function. Returns the file's path. */
export async function writeSound(
  seconds: number,
  sampleAt: (index: number) => number,
): Promise<string> {
  const samples = Int16Array.from({ length: seconds * SOUND_RATE }, (_, i) => sampleAt(i));
  const header = Buffer.alloc(44);
  header.write('RIFF\0\0\0\0WAVEfmt ', 'latin1');
  header.writeUInt32LE(36 + samples.byteLength, 4);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(SOUND_RATE, 24);
  header.writeUInt32LE(SOUND_RATE * 2, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(samples.byteLength, 40);
  const file = join(await mkdtemp(join(tmpdir(), 'tone-')), 'tone.wav');
  await writeFile(file, Buffer.concat([header, Buffer.from(samples.buffer)]));
  return file;
}
