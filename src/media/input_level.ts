/** The microphone's input level, from 0 to 100, smoothed so that the level meter doesn't jump. */
export function smoothedLevel(previous: number, frame: Int16Array): number {
  let squares = 0;
  for (const sample of frame) squares += sample * sample;
  const loudness = Math.sqrt(squares / frame.length) / 32768;
  return Math.round(0.58 * previous + 0.42 * 100 * Math.sqrt(loudness));
}
