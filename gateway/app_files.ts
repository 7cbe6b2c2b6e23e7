import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import fastifyStatic from '@fastify/static';
import type { FastifyInstance, FastifyReply } from 'fastify';
import type { PageSettings } from '../src/platform/web/page_settings';

const SETTINGS_PLACEHOLDER = '<script type="application/json" id="settings">{}</script>';

const PAGE_POLICY = [
  "default-src 'self'",
  "script-src 'self'",
  "worker-src 'self' blob:",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob:",
  "media-src 'self' data: blob:",
  "font-src 'self' data:",
  "connect-src 'self'",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'self'",
  "frame-ancestors 'none'",
].join('; ');

/** Serves the built app. Each of its routes returns the same page, with the settings filled in. */
export async function serveApp(app: FastifyInstance, directory: string, settings: PageSettings) {
  async function sendPage(reply: FastifyReply) {
    const page = await readFile(join(directory, 'index.html'), 'utf8');
    const scriptHashes = [...page.matchAll(/<script>(.*?)<\/script>/gs)].map(([, code]) =>
      hashOf(code!),
    );
    const json = JSON.stringify(settings).replaceAll('<', '\\u003c');
    return reply
      .type('text/html; charset=utf-8')
      .headers({
        'cache-control': 'no-cache',
        'content-security-policy': PAGE_POLICY.replace(
          'script-src',
          ['script-src', ...scriptHashes].join(' '),
        ),
        'cross-origin-opener-policy': 'same-origin',
        'referrer-policy': 'same-origin',
        'x-content-type-options': 'nosniff',
      })
      .send(
        page.replace(SETTINGS_PLACEHOLDER, () => SETTINGS_PLACEHOLDER.replace('{}', () => json)),
      );
  }

  app.get('/', (_request, reply) => sendPage(reply));
  app.get('/index.html', (_request, reply) => sendPage(reply));
  app.setNotFoundHandler((request, reply) => {
    const [path = ''] = request.url.split('?');
    const fileName = path.slice(path.lastIndexOf('/') + 1);
    const isRoute = request.method === 'GET' && !fileName.includes('.');
    if (isRoute) return sendPage(reply);
    // Another gateway may have the file, but a retry can only reach it over a new connection.
    const headers = { 'cache-control': 'no-store', connection: 'close' };
    return reply.code(404).headers(headers).send({ message: 'Not found' });
  });

  await app.register(fastifyStatic, {
    root: directory,
    index: false,
    cacheControl: false,
    preCompressed: true,
    setHeaders(reply, path) {
      reply.headers({
        'cache-control': cacheControlFor(relative(directory, path).split(sep)[0]),
        // A worker uses the policy that is sent with its script, not the page's.
        'content-security-policy': PAGE_POLICY,
        'x-content-type-options': 'nosniff',
      });
    },
  });
}

function hashOf(code: string): string {
  return `'sha256-${createHash('sha256').update(code).digest('base64')}'`;
}

/** File names in `bundle` change with their content; pictures and sounds in `assets` hardly ever change. */
function cacheControlFor(folder: string | undefined): string {
  if (folder === 'bundle') return 'public, max-age=31536000, immutable';
  if (folder === 'assets') return 'public, max-age=86400';
  return 'no-cache';
}
