import { test as base } from './app';
import { writeTone } from './sound';

/** In hertz. */
export const TONE = 1000;

/** Whoever opens the microphone here speaks in one tone. */
export const test = base.extend({
  launchOptions: [
    async ({ launchOptions }, use) => {
      const args = [`--use-file-for-fake-audio-capture=${await writeTone(TONE)}`];
      await use({ ...launchOptions, args: [...(launchOptions.args ?? []), ...args] });
    },
    { scope: 'worker' },
  ],
});
