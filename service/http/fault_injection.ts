import type { FastifyInstance } from 'fastify';

/**
 * Lets a test change replies. Called with each request, such as "GET /v1/cp/me", after it has been
 * carried out. Resolves with a string to replace the reply, with null to drop it, or with undefined to
 * send it unchanged, possibly after a delay.
 */
type Intercept = (request: string) => Promise<string | null | undefined>;

export class FaultInjection {
  intercept: Intercept = async () => undefined;

  constructor(http: FastifyInstance) {
    http.addHook('onSend', async (request, reply, payload) => {
      const text = await this.intercept(`${request.method} ${request.url}`);
      if (text === undefined) return payload;
      if (text === null) request.raw.socket.destroy();
      else reply.code(200).type('text/html').removeHeader('content-length');
      return text;
    });
  }
}
