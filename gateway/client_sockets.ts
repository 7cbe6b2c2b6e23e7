import type { Socket } from 'node:net';
import type { FastifyInstance } from 'fastify';
import { Failure } from './failure';
import { sendFailure } from './http_tunnel';
import type { Limits } from './limits';

/**
 * Limits how many sockets each client can keep open, including idle ones. A socket counts toward its remote
 * address until a request on it reveals the client behind a reverse proxy.
 */
export function limitSockets(app: FastifyInstance, limits: Limits): void {
  const releases = new WeakMap<Socket, () => void>();

  function release(socket: Socket) {
    releases.get(socket)?.();
    releases.delete(socket);
  }

  function acquire(socket: Socket, client: string): boolean {
    release(socket);
    const releaseSlot = limits.acquire(client);
    if (releaseSlot) releases.set(socket, releaseSlot);
    return releaseSlot !== undefined;
  }

  app.server.on('connection', (socket) => {
    socket.once('close', () => release(socket));
    if (!acquire(socket, socket.remoteAddress ?? '')) socket.destroy();
  });
  app.addHook('onRequest', async ({ ip, socket }, reply) => {
    if (ip === socket.remoteAddress || acquire(socket, ip)) return;
    // Without this header, the socket would stay open until the whole request has arrived.
    return sendFailure(
      reply.header('connection', 'close'),
      new Failure('limit', 'Too many connections'),
    );
  });
}
