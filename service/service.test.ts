/*
 * Starts real services in this process and checks which ports they listen on, that guests keep
 * their ids across a restart, and which hosts are refused. Started without ports, a service takes
 * any free ones, and each test closes what it started.
 */
import { expect, test } from 'vitest';
import { type RunningService, startService } from './service';
import { TestClient } from './test_client';

const ROOM = '2001';

const portsOf = ({ url, tcpPort, voicePort }: RunningService) => ({
  httpPort: Number(new URL(url).port),
  tcpPort,
  voicePort,
});

test('a restarted service keeps its ports and the ids of its guests', async () => {
  const first = await startService();
  const ports = portsOf(first);
  const ids = new Map<string, number>();
  for (const name of ['Amal', 'Omar']) {
    ids.set(name, (await TestClient.enter(first, name, ROOM)).nameId);
  }
  // Must finish before the second start: ports still in use would be replaced by free ones, and
  // the comparison below would fail.
  await first.close();

  const second = await startService(ports);
  expect(portsOf(second)).toEqual(ports);
  // The guests return in a different order. If their ids changed, private messages would reach a stranger.
  for (const name of ['Omar', 'Amal', 'Omar']) {
    // Ids counted by order of arrival would give Omar the one Amal had before.
    const { nameId } = await TestClient.enter(second, name, ROOM);
    expect(nameId, name).toBe(ids.get(name));
  }
  await second.close();
});

test('uses other ports if the requested ones are taken', async () => {
  const first = await startService();
  const second = await startService(portsOf(first));
  const [taken, free] = [portsOf(first), portsOf(second)];
  for (const name of ['httpPort', 'tcpPort', 'voicePort'] as const) {
    expect(free[name], name).not.toBe(taken[name]);
  }
  // Clients must be told the ports really opened, not those requested.
  const config = await (await fetch(`${second.url}/v1/public/config`)).json();
  expect(config.data.tcp.v2.port).toBe(free.tcpPort);
  expect(config.data.relay.udpPorts.voice).toBe(free.voicePort);
  await (await TestClient.enter(second, 'Guest', ROOM)).disconnect();
  await Promise.all([first.close(), second.close()]);
});

test('by default, does not start if it would be reachable from other machines', async () => {
  // Refused before any port is opened, so nothing needs closing.
  await expect(startService({ host: '0.0.0.0' })).rejects.toThrow('this machine only');
});
