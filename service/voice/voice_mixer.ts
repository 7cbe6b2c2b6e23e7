/** Frames a speaker may be ahead of another before the room goes on without the other. */
const MAX_AHEAD = 3;
const STALE_MS = 500;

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
 * Lines up what several speakers say at the same time. It has no clock of its own: a lone speaker's
 * frame passes at once, and with several each moment is complete when the last of them has spoken.
 */
export class VoiceMixer<Speaker> {
  private readonly voices = new Map<Speaker, Voice>();

  add(speaker: Speaker, frame: Buffer, now: number): Map<Speaker, Buffer>[] {
    for (const [other, voice] of this.voices) {
      if (now - voice.heardAt > STALE_MS) this.voices.delete(other);
    }
    const voice = this.voices.get(speaker) ?? { frames: [], heardAt: now };
    voice.frames.push(frame);
    voice.heardAt = now;
    this.voices.set(speaker, voice);

    const moments: Map<Speaker, Buffer>[] = [];
    while (this.isComplete()) moments.push(this.take());
    return moments;
  }

  private isComplete(): boolean {
    const waiting = [...this.voices.values()].map((voice) => voice.frames.length);
    return waiting.length > 0 && (Math.min(...waiting) > 0 || Math.max(...waiting) >= MAX_AHEAD);
  }

  /** Who has nothing to say counts as silent from here on. */
  private take(): Map<Speaker, Buffer> {
    const moment = new Map<Speaker, Buffer>();
    for (const [speaker, voice] of this.voices) {
      const frame = voice.frames.shift();
      if (frame) moment.set(speaker, frame);
      else this.voices.delete(speaker);
    }
    return moment;
  }
}
