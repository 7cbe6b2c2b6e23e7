import { randomInt } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { start } from './processes';
import { type Driver, openBidi, openClassic } from './webdriver';

export type Browser = (env: NodeJS.ProcessEnv) => Promise<Driver>;

/** Each function starts a browser without any saved data. */
export const browsers: Record<string, Browser> = {
  async Chromium(env) {
    return openClassic(await startDriver('chromedriver', env), {
      'goog:chromeOptions': {
        // Chromium can't start as root with its sandbox enabled.
        args: ['--headless=new', ...(process.getuid?.() === 0 ? ['--no-sandbox'] : [])],
        mobileEmulation: { deviceMetrics: { touch: true } },
      },
    });
  },

  async WebKit(env) {
    // WebKit has no headless mode.
    const display = await start('Xvfb', ['-displayfd', '1'], env, /(\d+)\n/);
    return openClassic(await startDriver('WebKitWebDriver', { ...env, DISPLAY: `:${display}` }));
  },

  async Firefox(env) {
    const args = ['--headless', '--remote-debugging-port=0'];
    return openBidi(await start('firefox-esr', args, env, /WebDriver BiDi listening on (\S+)/));
  },
};

async function startDriver(command: string, env: NodeJS.ProcessEnv): Promise<string> {
  // Chosen below the range from which the system assigns ports automatically.
  const port = randomInt(20_000, 30_000);
  await start(command, [`--port=${port}`], env);
  const address = `http://127.0.0.1:${port}`;
  while (!(await fetch(`${address}/status`).catch(() => null))?.ok) await sleep(50);
  return address;
}
