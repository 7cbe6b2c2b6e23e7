import type { Socket } from 'node:net';
import type { FastifyInstance } from 'fastify';
import { Failure } from './failure';
import { sendFailure } from './http_tunnel';
import type { Limits } from './limits';

/**
 * Limits the open sockets of each client, also those without a request. A socket counts for its
 * remote address until a request on it names the client behind a reverse proxy.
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
    // Otherwise the socket would stay open for the rest of the request.
    return sendFailure(
      reply.header('connection', 'close'),
      new Failure('limit', 'Too many connections'),
    );
  });
}
