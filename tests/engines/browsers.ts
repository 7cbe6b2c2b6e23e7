import { mkdtemp } from 'node:fs/promises';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { start } from './processes';
import { type Driver, openBidi, openClassic } from './webdriver';

const SCREEN = { width: 390, height: 844 };

/** Each starts one browser with nothing kept from before. It ends with this process. */
export const browsers: Record<string, () => Promise<Driver>> = {
  async Chromium() {
    return openClassic(await startDriver('chromedriver'), {
      'goog:chromeOptions': {
        args: ['--headless=new', '--no-sandbox'],
        mobileEmulation: { deviceMetrics: { ...SCREEN, pixelRatio: 2, touch: true, mobile: true } },
      },
    });
  },

  async WebKit() {
    const { said } = await start(
      'Xvfb',
      ['-displayfd', '1', '-screen', '0', '500x900x24'],
      /(\d+)\n/,
    );
    return openClassic(await startDriver('WebKitWebDriver', { DISPLAY: `:${said}` }), {});
  },

  async Firefox() {
    const profile = await mkdtemp(join(tmpdir(), 'firefox-'));
    const { said } = await start(
      'firefox-esr',
      ['--headless', '--profile', profile, '--remote-debugging-port=0'],
      /WebDriver BiDi listening on (\S+)/,
    );
    return openBidi(said, SCREEN);
  },
};

async function startDriver(command: string, env?: NodeJS.ProcessEnv): Promise<string> {
  const port = await freePort();
  await start(command, [`--port=${port}`], /^/, env);
  const address = `http://127.0.0.1:${port}`;
  while (!(await fetch(`${address}/status`).catch(() => null))?.ok) await sleep(50);
  return address;
}

async function freePort(): Promise<number> {
  const server = createServer();
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  await new Promise((resolve) => server.close(resolve));
  return port;
}
