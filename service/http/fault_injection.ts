import type { FastifyInstance } from 'fastify';

/**
 * Changes the replies in a test. It receives each request, such as "GET /v1/cp/me", once it has
 * been carried out. It resolves with a text that replaces the reply, with null to send no reply at
 * all or, after any delay, with undefined to send the reply itself.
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
