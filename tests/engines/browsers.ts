import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { start } from './processes';
import { type Driver, openBidi, openClassic } from './webdriver';

export type Browser = (env: NodeJS.ProcessEnv) => Promise<Driver>;

/** Each starts one that has kept nothing from before. */
export const browsers: Record<string, Browser> = {
  async Chromium(env) {
    const options = {
      args: ['--headless=new', '--no-sandbox'],
      mobileEmulation: { deviceMetrics: { touch: true } },
    };
    return openClassic(await startDriver('chromedriver', env), { 'goog:chromeOptions': options });
  },

  async WebKit(env) {
    // It can't do without a screen.
    const display = await start('Xvfb', ['-displayfd', '1'], env, /(\d+)\n/);
    return openClassic(await startDriver('WebKitWebDriver', { ...env, DISPLAY: `:${display}` }));
  },

  async Firefox(env) {
    const args = ['--headless', '--remote-debugging-port=0'];
    return openBidi(await start('firefox-esr', args, env, /WebDriver BiDi listening on (\S+)/));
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
