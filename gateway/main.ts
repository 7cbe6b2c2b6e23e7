import { setDefaultAutoSelectFamilyAttemptTimeout } from 'node:net';
import type { RunningService } from '../service/service';
import { secureOrigin } from './addresses';
import { type Gateway, startGateway } from './server';
import { readNumber, readSwitch } from './settings';

// By default, Node gives up on each address of a host after 250 ms, too early for a distant server.
setDefaultAutoSelectFamilyAttemptTimeout(2_000);

const { env } = process;

// Without these handlers, log lines that can't be written end the process, for example on a full disk.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

/** By default, Docker kills a container 10 s after SIGTERM. */
const GRACE_MS = 8_000;

let gateway: Gateway | undefined;

// The first process in a container ignores signals for which it has no handler.
for (const signal of ['SIGTERM', 'SIGINT']) {
  process.once(signal, async () => {
    await gateway?.close(GRACE_MS);
    process.exit();
  });
}

try {
  const publicOrigins = readPublicOrigins();
  const localService = env.SERVICE_URL ? null : await startLocalService();
  gateway = await startGateway({
    serviceUrl: localService?.url ?? env.SERVICE_URL!,
    // The example service always supports the PROXY protocol.
    proxyProtocol: readSwitch('REALTIME_PROXY_PROTOCOL', false) || !env.SERVICE_URL,
    realtimeHost: env.REALTIME_HOST,
    realtimeTls: readSwitch('REALTIME_TLS', true),
    webUrl: env.WEB_URL,
    panelUrl: env.PANEL_URL,
    host: env.HOST || undefined,
    port: readNumber('PORT', 8080, 65535),
    publicOrigins,
    appBuild: readNumber('APP_BUILD', 1, 2_147_483_647),
    pictureDirectory: env.PICTURE_DIRECTORY,
    pictureBytes: readNumber('PICTURE_MEGABYTES', 512, 1_000_000) * 1024 * 1024,
  });
  if (localService) {
    localService.site.appUrl = publicOrigins[0] ?? gateway.url;
    console.log('SERVICE_URL is not set, so the app uses the example service.');
    if (publicOrigins.length) {
      console.error('Warning: the passwords of the example service are public.');
    }
  }
  console.log(`Kestro Chat is running: ${gateway.url}`);
} catch (error) {
  const { code, message } = error as NodeJS.ErrnoException;
  console.error(code === 'EADDRINUSE' ? `${message}. Choose another port with PORT.` : message);
  process.exit(1);
}

async function startLocalService(): Promise<RunningService> {
  const { startService, DEFAULT_PORTS } = await import('../service/service');
  return startService({
    ...DEFAULT_PORTS,
    // Enough to try out the store, since coins can't be bought in the app.
    newAccountCoins: 1000,
    sendMail: ({ to, text }) => console.log(`Mail to ${to}: ${text}`),
  });
}

function readPublicOrigins(): string[] {
  const addresses = (env.PUBLIC_ORIGIN ?? '').split(/[\s,]+/).filter(Boolean);
  return addresses.map((address) => secureOrigin(address, 'PUBLIC_ORIGIN'));
}
