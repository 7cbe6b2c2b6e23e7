import type { FastifyInstance } from 'fastify';

/** Links to the service's web site, or to a room there, lead into the app. */
export class WebSite {
  /** "" until somebody serves it. */
  appUrl = '';

  constructor(http: FastifyInstance) {
    for (const path of ['/', '/r/:room']) {
      http.get(path, (_request, reply) =>
        this.appUrl ? reply.redirect(this.appUrl) : reply.callNotFound(),
      );
    }
  }
}
