import type { HttpReply } from '../platform/network';

/**
 * Decodes a reply's body with the charset from its content type. The default is UTF-8 for JSON and
 * Latin-1 for all other types. Throws if the bytes aren't valid in that charset.
 */
export function bodyText({ contentType, body }: HttpReply): string {
  const named = /;\s*charset\s*=\s*"?([^\s";]+)/i.exec(contentType)?.[1];
  const isJson = /^\s*application\/json\s*(;|$)/i.test(contentType);
  return new TextDecoder(named ?? (isJson ? 'utf-8' : 'latin1'), { fatal: true }).decode(body);
}
