import type { FastifyInstance, FastifyReply } from 'fastify';

/** Redirects links to the service's website, or to one of its rooms, to the app. */
export class WebSite {
  /** "" until the app is served. */
  appUrl = '';

  constructor(http: FastifyInstance) {
    http.get('/', (_request, reply) => this.openApp(reply));
    http.get<{ Params: { room: string } }>('/r/:room', ({ params }, reply) =>
      this.openApp(reply, `/?room=${encodeURIComponent(params.room)}`),
    );
  }

  private openApp(reply: FastifyReply, path = ''): unknown {
    return this.appUrl ? reply.redirect(this.appUrl + path) : reply.callNotFound();
  }
}
