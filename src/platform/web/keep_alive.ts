import type { KeepAliveChannel } from '../keep_alive';

/** A browser has no service that keeps a room; these are the questions that it can answer. */
const answers: Readonly<Record<string, () => unknown>> = {
  // Nothing restricts a page's battery use that the user could lift.
  isIgnoringBatteryOptimizations: () => true,
};

export class WebKeepAlive implements KeepAliveChannel {
  readonly hasBatterySettings = false;

  async call(method: string): Promise<unknown> {
    const answer = answers[method];
    if (!answer) throw new Error(`A browser has no ${method}`);
    return answer();
  }
}
