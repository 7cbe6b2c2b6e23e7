import { setDefaultAutoSelectFamilyAttemptTimeout } from 'node:net';
import { startGateway } from './server';

// Node gives each address of a host a quarter of a second, too little for a distant server.
setDefaultAutoSelectFamilyAttemptTimeout(2_000);

const { env } = process;

try {
  const gateway = await startGateway({
    serviceUrl: env.SERVICE_URL || (await startLocalService()),
    realtimeHost: env.REALTIME_HOST,
    webUrl: env.WEB_URL,
    panelUrl: env.PANEL_URL,
    host: env.HOST || undefined,
    port: readPort(env.PORT),
    publicOrigins: (env.PUBLIC_ORIGIN ?? '').split(/[\s,]+/).filter(Boolean),
  });
  console.log(`Kestro Chat is running: ${gateway.url}`);
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}

async function startLocalService(): Promise<string> {
  const { startService } = await import('../service/service');
  return (await startService()).url;
}

function readPort(text = ''): number {
  const port = Number(text || 8080);
  if (Number.isInteger(port) && port >= 0 && port <= 65535) return port;
  throw new Error(`PORT must be a number from 0 to 65535, not "${text}".`);
}
