import { expect, test } from 'vitest';
import { type RunningService, startService } from './service';
import { TestClient } from './test_client';

const ROOM = '2001';

const portsOf = ({ url, tcpPort, voicePort }: RunningService) => ({
  httpPort: Number(new URL(url).port),
  tcpPort,
  voicePort,
});

test('a service that starts again is found where it was, and knows its guests', async () => {
  const first = await startService();
  const ports = portsOf(first);
  const ids = new Map<string, number>();
  for (const name of ['Amal', 'Omar']) {
    ids.set(name, (await TestClient.enter(first, name, ROOM)).nameId);
  }
  await first.close();

  const second = await startService(ports);
  expect(portsOf(second)).toEqual(ports);
  // In another order: what is written to an old acquaintance must not reach a stranger.
  for (const name of ['Omar', 'Amal', 'Omar']) {
    const { nameId } = await TestClient.enter(second, name, ROOM);
    expect(nameId, name).toBe(ids.get(name));
  }
  await second.close();
});

test('where its ports are taken, a service takes others', async () => {
  const first = await startService();
  const second = await startService(portsOf(first));
  const [taken, free] = [portsOf(first), portsOf(second)];
  for (const name of ['httpPort', 'tcpPort', 'voicePort'] as const) {
    expect(free[name], name).not.toBe(taken[name]);
  }
  const config = await (await fetch(`${second.url}/v1/public/config`)).json();
  expect(config.data.tcp.v2.port).toBe(free.tcpPort);
  expect(config.data.relay.udpPorts.voice).toBe(free.voicePort);
  await (await TestClient.enter(second, 'Guest', ROOM)).end();
  await Promise.all([first.close(), second.close()]);
});

test('only this machine is served unless asked otherwise', async () => {
  await expect(startService({ host: '0.0.0.0' })).rejects.toThrow('this machine only');
});
