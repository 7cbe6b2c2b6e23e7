import type { Socket } from 'node:net';
import type { FastifyInstance } from 'fastify';
import { Failure } from './failure';
import { fail } from './http_tunnel';
import type { Limits } from './limits';

/**
 * Bounds the sockets that one client may hold, whatever it does or doesn't send. A socket counts for
 * the address it comes from, until a request on it names the client behind a reverse proxy.
 */
export function boundSockets(app: FastifyInstance, limits: Limits): void {
  const releases = new WeakMap<Socket, () => void>();

  function release(socket: Socket) {
    releases.get(socket)?.();
    releases.delete(socket);
  }

  function acquire(socket: Socket, client: string): boolean {
    release(socket);
    const releaseSlot = limits.enter(client);
    if (releaseSlot) releases.set(socket, releaseSlot);
    return releaseSlot !== undefined;
  }

  app.server.on('connection', (socket) => {
    socket.once('close', () => release(socket));
    if (!acquire(socket, socket.remoteAddress ?? '')) socket.destroy();
  });
  app.addHook('onRequest', async ({ ip, socket }, reply) => {
    if (ip === socket.remoteAddress || acquire(socket, ip)) return;
    // The socket would else stay open for the rest of the request.
    return fail(reply.header('connection', 'close'), new Failure('limit', 'Too many connections'));
  });
}
