import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { WebSocket } from 'ws';
import { scripts } from '../../package.json';
import { type RunningService, startService } from '../../service/service';
import { encodeFrame } from '../../src/remote/frames';
import { atMost } from './limits';
import { ROOM } from './phone_in_room';

const PHONES = 200;
const LINES = 100;
/** Only the best round counts, since other load on the machine can only slow rounds down. */
const ROUNDS = 5;

/** Measures a gateway that was started with `npm start`: its startup time, and its memory use with a full room. */
export async function run(): Promise<void> {
  const service = await startService();
  service.state.rateLimits.isEnforced = false;
  const times: number[] = [];
  // The first start may include a build.
  await stop((await start(service)).gateway);
  for (let round = 0; round < ROUNDS; round++) {
    const { gateway, milliseconds } = await start(service);
    times.push(milliseconds);
    await stop(gateway);
  }
  const plain = Math.min(...Array.from({ length: ROUNDS }, startOfNode));
  const { gateway, url } = await start(service);
  const megabytes = await fillRoom(service, url, () => megabytesOf(gateway));
  const time = Math.min(...times);
  console.log(
    `The gateway starts in ${time.toFixed(0)} ms, ` +
      `${(time / plain).toFixed(1)} x Node.js alone (${atMost(10, time / plain)}), and holds ` +
      `${megabytes.toFixed(0)} MB with ${PHONES} phones (${atMost(120, megabytes)})`,
  );
  await stop(gateway);
  await service.close();
}

/** The time in milliseconds that Node.js takes to run an empty script. */
function startOfNode(): number {
  const startedAt = performance.now();
  execFileSync(process.execPath, ['--eval', '0']);
  return performance.now() - startedAt;
}

async function start({ url: serviceUrl }: RunningService) {
  const startedAt = performance.now();
  const [command, ...options] = scripts.start.split(' ');
  const gateway = spawn(command!, options, {
    cwd: fileURLToPath(new URL('../..', import.meta.url)),
    env: { ...process.env, PORT: '0', SERVICE_URL: serviceUrl },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  for await (const text of gateway.stdout) {
    const [url] = /http:\S+/.exec(String(text)) ?? [];
    if (url) return { gateway, url, milliseconds: performance.now() - startedAt };
  }
  throw new Error('The gateway did not start');
}

async function stop(gateway: ChildProcess): Promise<void> {
  gateway.kill();
  await once(gateway, 'exit');
}

/** Lets phones enter one at a time, then write. Returns the highest memory reading. */
async function fillRoom(
  service: RunningService,
  url: string,
  readMemory: () => number,
): Promise<number> {
  const phones: WebSocket[] = [];
  const readings: number[] = [];
  for (let i = 0; i < PHONES; i++) {
    const path = `/tunnel/tcp?host=127.0.0.1&port=${service.tcpPort}`;
    const phone = new WebSocket(url.replace('http', 'ws') + path, { origin: url });
    await once(phone, 'message');
    await request(phone, 'HELLO');
    await request(phone, 'AUTH', { nickname: `Phone ${i}`, guest: true, installId: `phone ${i}` });
    await request(phone, 'ROOM_JOIN', { roomNo: ROOM });
    phones.push(phone);
  }
  readings.push(readMemory());
  for (let i = 0; i < LINES; i++) await request(phones[i]!, 'CHAT_SEND', { text: `Line ${i}` });
  readings.push(readMemory());
  for (const phone of phones) phone.terminate();
  return Math.max(...readings);
}

/** Resolves when the reply arrives, so that no phone falls behind and fills the gateway's buffers. */
function request(phone: WebSocket, op: string, data?: object): Promise<void> {
  return new Promise((resolve) => {
    phone.on('message', function listen(bytes: Buffer) {
      if (!bytes.includes(`"rid":"${op}"`)) return;
      phone.off('message', listen);
      resolve();
    });
    phone.send(encodeFrame(JSON.stringify({ v: 2, op, rid: op, data })));
  });
}

function megabytesOf({ pid }: ChildProcess): number {
  return Number(execFileSync('ps', ['-o', 'rss=', '-p', String(pid)], { encoding: 'utf8' })) / 1024;
}
