import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { start } from './processes';
import { type Driver, openBidi, openClassic } from './webdriver';

const SCREEN = { width: 390, height: 844 };

/** Each starts one browser that knows nothing yet. */
export const browsers = {
  async Chromium(env: NodeJS.ProcessEnv): Promise<Driver> {
    return openClassic(await startDriver('chromedriver', env), {
      'goog:chromeOptions': {
        args: ['--headless=new', '--no-sandbox'],
        mobileEmulation: { deviceMetrics: { ...SCREEN, pixelRatio: 2, touch: true, mobile: true } },
      },
    });
  },

  async WebKit(env: NodeJS.ProcessEnv): Promise<Driver> {
    // It has no way to run without a screen, and takes all of this one.
    const screen = `${SCREEN.width}x${SCREEN.height}x24`;
    const display = await start(
      'Xvfb',
      ['-displayfd', '1', '-screen', '0', screen],
      env,
      /(\d+)\n/,
    );
    return openClassic(
      await startDriver('WebKitWebDriver', { ...env, DISPLAY: `:${display}` }),
      {},
    );
  },

  async Firefox(env: NodeJS.ProcessEnv): Promise<Driver> {
    const ready = /WebDriver BiDi listening on (\S+)/;
    const args = ['--headless', '--remote-debugging-port=0'];
    return openBidi(await start('firefox-esr', args, env, ready), SCREEN);
  },
};

async function startDriver(command: string, env: NodeJS.ProcessEnv): Promise<string> {
  const port = await freePort();
  await start(command, [`--port=${port}`], env, /^/);
  const address = `http://127.0.0.1:${port}`;
  while (!(await fetch(`${address}/status`).catch(() => null))?.ok) await sleep(50);
  return address;
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  await once(server, 'close');
  return port;
}
