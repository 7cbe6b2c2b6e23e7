/** How long the mixer holds back other speakers' frames for somebody who has just spoken. */
const SPEAKER_WAIT_MS = 240;
/** Speech that has to wait longer for other speakers is dropped. */
const MAX_DELAY_MS = 2000;
const FRAME_MS = 60;
/**
 * How many of a speaker's frames normally wait for those of other speakers. A longer backlog is caused by a
 * bad network, and is shortened during pauses.
 */
const MAX_USUAL_BACKLOG = 3;
/** All samples of a pause between words are below this. */
const QUIET_AMPLITUDE = 500;

interface Voice {
  frames: Buffer[];
  heardAt: number;
}

/** Adds up 16-bit little-endian samples. */
export function mix(frames: Buffer[]): Buffer {
  const [first] = frames;
  if (first && frames.length === 1) return first;
  const mixed = Buffer.alloc(Math.max(0, ...frames.map((frame) => frame.length)));
  for (let offset = 0; offset + 1 < mixed.length; offset += 2) {
    let sum = 0;
    for (const frame of frames) if (offset + 1 < frame.length) sum += frame.readInt16LE(offset);
    mixed.writeInt16LE(Math.max(-32768, Math.min(32767, sum)), offset);
  }
  return mixed;
}

/**
 * Mixes the speech of several people. Needs no timer: if only one person is speaking, each frame passes
 * immediately; otherwise frames are mixed as soon as each speaker has sent one. A speaker who was delayed by
 * a bad network stays behind the others until the next pause.
 */
export class VoiceMixer<Speaker> {
  private readonly voices = new Map<Speaker, Voice>();

  constructor(private readonly isSpeaking: (speaker: Speaker) => boolean) {}

  add(speaker: Speaker, frame: Buffer, now: number): Map<Speaker, Buffer>[] {
    const voice = this.voices.get(speaker) ?? { frames: [], heardAt: now };
    voice.frames.push(frame);
    voice.heardAt = now;
    this.voices.set(speaker, voice);
    for (const [other, { frames, heardAt }] of this.voices) {
      const waitMs = this.isSpeaking(other) ? SPEAKER_WAIT_MS : 0;
      if (now - heardAt > (frames.length ? MAX_DELAY_MS : waitMs)) this.voices.delete(other);
    }

    const moments: Map<Speaker, Buffer>[] = [];
    while (this.isComplete) moments.push(this.take());
    if (voice.frames.length > MAX_DELAY_MS / FRAME_MS) voice.frames.shift();
    return moments;
  }

  private get isComplete(): boolean {
    const voices = [...this.voices.values()];
    return voices.length > 0 && voices.every(({ frames }) => frames.length > 0);
  }

  private take(): Map<Speaker, Buffer> {
    const moment = new Map<Speaker, Buffer>();
    for (const [speaker, { frames }] of this.voices) {
      while (frames.length > MAX_USUAL_BACKLOG && isQuiet(frames[0]!)) frames.shift();
      moment.set(speaker, frames.shift()!);
    }
    return moment;
  }
}

function isQuiet(frame: Buffer): boolean {
  for (let offset = 0; offset + 1 < frame.length; offset += 2) {
    if (Math.abs(frame.readInt16LE(offset)) >= QUIET_AMPLITUDE) return false;
  }
  return true;
}
