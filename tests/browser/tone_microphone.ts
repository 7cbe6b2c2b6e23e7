import { test as base } from './app';
import { writeTone } from './sound';

/** The frequency of the microphones' tone, in hertz. */
export const TONE = 1000;

/** In these tests, all microphones produce a continuous tone. */
export const test = base.extend({
  launchOptions: [
    async ({ launchOptions }, use) => {
      const args = [`--use-file-for-fake-audio-capture=${await writeTone(TONE)}`];
      await use({ ...launchOptions, args: [...(launchOptions.args ?? []), ...args] });
    },
    { scope: 'worker' },
  ],
});
