import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import Fastify from 'fastify';
import { DemoBot } from './example/demo_bot';
import { seed } from './example/seed';
import { serveControlPanel } from './http/control_panel/control_panel';
import { serveDirectory } from './http/directory';
import { FaultInjection } from './http/fault_injection';
import { serveFormSignIn } from './http/form_sign_in';
import { acceptForms } from './http/forms';
import { servePhotos } from './http/photos';
import { serveProfiles } from './http/profiles';
import { WebSite } from './http/web_site';
import { isGateway } from './protocol/client_address';
import { Connection } from './protocol/connection';
import { leaveRoomOrDoor } from './requests/entry';
import { handleRequest } from './requests/operations';
import { Session } from './requests/session';
import { ServiceState } from './state/service_state';
import type { SendMail } from './state/sign_in_codes';
import { VoiceRelay } from './voice/voice_relay';

interface ServiceOptions {
  /**
   * 127.0.0.1 by default. An address that other machines can reach requires `allowRemote`, since the accounts
   * have publicly known example passwords.
   */
  host?: string;
  allowRemote?: boolean;
  /** 0, the default, means any free port. A port that is taken is also replaced by any free one. */
  httpPort?: number;
  tcpPort?: number;
  voicePort?: number;
  log?: (line: string) => void;
  /** How many coins new accounts get; none by default. */
  newAccountCoins?: number;
  /** Called for each e-mail, since the service can't send e-mails itself. */
  sendMail?: SendMail;
}

/** Fixed ports, so that clients can reconnect to the service after a restart. */
export const DEFAULT_PORTS = { httpPort: 18081, tcpPort: 18082, voicePort: 18083 };

export interface RunningService {
  url: string;
  tcpPort: number;
  voicePort: number;
  /** The state of the service, for simulated members and tests. */
  state: ServiceState;
  /** Lets a test delay, replace or drop HTTP replies. */
  replies: FaultInjection;
  site: WebSite;
  close(): Promise<void>;
}

const TICK_MS = 1000;
const isLoopback = (host: string) => /^(127(\.\d+){3}|::1|localhost)$/.test(host);

async function openOnFreePort<T>(
  preferredPort: number,
  open: (port: number) => Promise<T>,
): Promise<T> {
  try {
    return await open(preferredPort);
  } catch (error) {
    // Some systems reserve ports, and report that as a missing permission.
    const isTaken = ['EADDRINUSE', 'EACCES'].includes((error as NodeJS.ErrnoException).code ?? '');
    if (preferredPort && isTaken) return open(0);
    throw error;
  }
}

export async function startService({
  host = '127.0.0.1',
  allowRemote = false,
  httpPort = 0,
  tcpPort = 0,
  voicePort = 0,
  log = () => {},
  newAccountCoins = 0,
  sendMail = () => {},
}: ServiceOptions = {}): Promise<RunningService> {
  if (!allowRemote && !isLoopback(host)) {
    throw new Error(`The local room service listens on this machine only, not on ${host}`);
  }
  const voice = await openOnFreePort(voicePort, (port) => VoiceRelay.open(host, port));
  const state = new ServiceState(seed, voice, sendMail);
  state.accounts.newAccountCoins = newAccountCoins;
  const demoBot = new DemoBot(state);
  const sessions = new Set<Session>();

  const tcp = createServer((socket) => {
    const connection = new Connection(
      socket,
      (request) => connection.send(handleRequest({ state, session }, request, log)),
      () => {
        sessions.delete(session);
        if (session.member) state.holdForReconnect(session.member);
        leaveRoomOrDoor(session);
        if (session.voice) voice.removeClient(session.voice);
      },
    );
    const session = new Session(connection);
    sessions.add(session);
  });
  const http = Fastify({ forceCloseConnections: true, trustProxy: isGateway });
  const replies = new FaultInjection(http);
  const site = new WebSite(http);
  // Leaves out the query, in which older clients send passwords.
  http.addHook('onResponse', async ({ method, url }, { statusCode }) =>
    log(`${method} ${url.split('?')[0]} ${statusCode}`),
  );
  const timer = setInterval(() => {
    const now = Date.now();
    state.tick(now);
    for (const { connection } of sessions) connection.tick(now);
  }, TICK_MS);

  async function close() {
    clearInterval(timer);
    demoBot.close();
    for (const { connection } of sessions) connection.close();
    await Promise.all([http.close(), voice.close(), new Promise((resolve) => tcp.close(resolve))]);
    for (const room of state.rooms.values()) room.stopTimers();
    state.games.stopTimer();
  }

  try {
    await openOnFreePort(tcpPort, async (candidatePort) => {
      tcp.listen(candidatePort, host);
      await once(tcp, 'listening');
    });
    const { port } = tcp.address() as AddressInfo;
    acceptForms(http);
    servePhotos(http);
    serveProfiles(http, state);
    serveFormSignIn(http, state);
    await serveControlPanel(http, state, sessions);
    await serveDirectory(http, state, { host, tcp: port, voice: voice.port });
    const url = await openOnFreePort(httpPort, (candidatePort) =>
      http.listen({ host, port: candidatePort }),
    );
    return { url, tcpPort: port, voicePort: voice.port, state, replies, site, close };
  } catch (error) {
    await close();
    throw error;
  }
}
