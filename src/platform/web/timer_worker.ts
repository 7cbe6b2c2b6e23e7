/** Starts the timer with this id, or stops it if `delay` is missing. */
export interface TimerCommand {
  readonly id: number;
  readonly delay?: number;
}

const timers = new Map<number, number>();

self.onmessage = ({ data: { id, delay } }: MessageEvent<TimerCommand>) => {
  clearTimeout(timers.get(id));
  timers.delete(id);
  if (delay === undefined) return;
  const fire = () => {
    timers.delete(id);
    self.postMessage(id);
  };
  timers.set(id, self.setTimeout(fire, delay));
};
