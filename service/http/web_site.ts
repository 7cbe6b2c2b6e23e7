import type { FastifyInstance } from 'fastify';

/** Redirects links to the service's website, or to one of its rooms, to the app. */
export class WebSite {
  /** "" until the app is served. */
  appUrl = '';

  constructor(http: FastifyInstance) {
    for (const path of ['/', '/r/:room']) {
      http.get(path, (_request, reply) =>
        this.appUrl ? reply.redirect(this.appUrl) : reply.callNotFound(),
      );
    }
  }
}
