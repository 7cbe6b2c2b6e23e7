import { once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer as createHttpServer, type RequestListener } from 'node:http';
import { createServer as createHttpsServer } from 'node:https';
import type { AddressInfo, Server as TcpServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type ClientOptions, WebSocket } from 'ws';
import { type Gateway, type GatewayOptions, startGateway } from './server';

const cleanups: (() => unknown)[] = [];

/** Stops everything that the helpers below have started, in reverse order. */
export async function cleanUp(): Promise<void> {
  while (cleanups.length) await cleanups.pop()!();
}

export async function listen(server: TcpServer): Promise<number> {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  cleanups.push(() => server.close());
  return (server.address() as AddressInfo).port;
}

export async function startHttp(handle: RequestListener): Promise<string> {
  return `http://127.0.0.1:${await listen(createHttpServer(handle))}`;
}

/** A server with a self-signed certificate. */
export async function startUntrustedHttps(handle: RequestListener): Promise<string> {
  return `https://127.0.0.1:${await listen(createHttpsServer({ key: KEY, cert: CERT }, handle))}`;
}

/** Starts a service whose configuration contains these ports. */
export function startServiceWith(tcpPort: number, udpPort = 1): Promise<string> {
  const data = { tcp: { v2: { port: tcpPort } }, relay: { udpPorts: { voice: udpPort } } };
  return startHttp((_request, response) => response.end(JSON.stringify({ data })));
}

export async function createTempDirectory(): Promise<string> {
  const directory = await mkdtemp(join(tmpdir(), 'gateway-'));
  cleanups.push(() => rm(directory, { recursive: true, force: true }));
  return directory;
}

export async function openGateway(options: GatewayOptions): Promise<string> {
  return (await startTestGateway(options)).url;
}

export async function startTestGateway(options: GatewayOptions): Promise<Gateway> {
  const directory = await createTempDirectory();
  await writeFile(
    join(directory, 'index.html'),
    '<script type="application/json" id="settings">{}</script>',
  );
  const gateway = await startGateway({
    appDirectory: directory,
    pictureDirectory: join(directory, 'pictures'),
    ...options,
  });
  cleanups.push(() => gateway.close());
  return gateway;
}

export interface Tunnel {
  socket: WebSocket;
  /** The received messages, in order: events as objects, consecutive bytes joined into one string. */
  received: unknown[];
  closed: Promise<void>;
}

export function openTunnel(gateway: string, path: string, options?: ClientOptions): Tunnel {
  const socket = new WebSocket(gateway.replace('http', 'ws') + path, options);
  const received: unknown[] = [];
  socket.on('message', (data: Buffer, isBinary) => {
    if (!isBinary) received.push(JSON.parse(data.toString()));
    else if (typeof received.at(-1) === 'string') received.push(received.pop() + data.toString());
    else received.push(data.toString());
  });
  const closed = new Promise<void>((resolve, reject) => {
    socket.on('close', () => resolve());
    socket.on('error', reject);
  });
  return { socket, received, closed };
}

/**
 * Returns the first event that a page receives when it connects to
 * this address: "open", or the kind of failure.
 */
export async function firstEventOf(
  gateway: string,
  port: number,
  host = '127.0.0.1',
): Promise<string> {
  const { socket, received } = openTunnel(gateway, `/tunnel/tcp?host=${host}&port=${port}`);
  await once(socket, 'message');
  socket.close();
  const [event] = received as { type: string; kind?: string }[];
  return event!.kind ?? event!.type;
}

const KEY = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgkJWMYXWnxu2El3Pn
N+718bez4k7IzR1afYE7SOqS+0ShRANCAATTHlHq0V+QERwjNxprpf/rTW+4RjSC
4a3l8+nNauEAViCmlWUOnfcrpNnv0Nb8BQrbrzBMs4Y54zXNxgq5eAh4
-----END PRIVATE KEY-----`;

const CERT = `-----BEGIN CERTIFICATE-----
MIIBmzCCAUGgAwIBAgIUaJVorOR0ne48HZ8uzmiDb57Oz1AwCgYIKoZIzj0EAwIw
FDESMBAGA1UEAwwJbG9jYWxob3N0MCAXDTI2MTIyNTAwNTM1OVoYDzIxMjYxMjAx
MDA1MzU5WjAUMRIwEAYDVQQDDAlsb2NhbGhvc3QwWTATBgcqhkjOPQIBBggqhkjO
PQMBBwNCAATTHlHq0V+QERwjNxprpf/rTW+4RjSC4a3l8+nNauEAViCmlWUOnfcr
pNnv0Nb8BQrbrzBMs4Y54zXNxgq5eAh4o28wbTAdBgNVHQ4EFgQUMWcMeqWxFMUB
rTNc+HDfwUuxxL4wHwYDVR0jBBgwFoAUMWcMeqWxFMUBrTNc+HDfwUuxxL4wDwYD
VR0TAQH/BAUwAwEB/zAaBgNVHREEEzARhwR/AAABgglsb2NhbGhvc3QwCgYIKoZI
zj0EAwIDSAAwRQIhAIUY1G8rk7HXHmY+1zqEf6tMALGlb6IrVpc9v4kxauvBAiB3
5HkYzpwLTCy/4sfWxnGtodRRVimkJ4haKQgifofPKQ==
-----END CERTIFICATE-----`;
