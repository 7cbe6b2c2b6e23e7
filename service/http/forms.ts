import type { FastifyInstance, FastifyRequest } from 'fastify';

/** Enough for a 2 MB photo in base64, which becomes even longer when it is encoded in a form. */
const MAX_FORM_BYTES = 3 * 1_048_576;

export function acceptForms(http: FastifyInstance): void {
  http.addContentTypeParser(
    'application/x-www-form-urlencoded',
    { parseAs: 'string', bodyLimit: MAX_FORM_BYTES },
    (_request, body, done) => done(null, new URLSearchParams(String(body))),
  );
  http.addContentTypeParser(
    'multipart/form-data',
    { parseAs: 'buffer', bodyLimit: MAX_FORM_BYTES },
    async ({ headers }: FastifyRequest, body: Buffer) => {
      const form = new Response(new Uint8Array(body), {
        headers: { 'content-type': headers['content-type'] ?? '' },
      });
      return form.formData().catch(() => new FormData());
    },
  );
}

/** The fields of a submitted form; empty for any other request. */
export function formOf({ body }: FastifyRequest): URLSearchParams {
  if (body instanceof URLSearchParams) return body;
  const fields = new URLSearchParams();
  if (!(body instanceof FormData)) return fields;
  for (const [name, value] of body) if (typeof value === 'string') fields.append(name, value);
  return fields;
}

/** The content of the file uploaded with a form. */
export async function fileOf({ body }: FastifyRequest): Promise<Buffer | undefined> {
  const file = body instanceof FormData ? body.get('file') : null;
  return file instanceof Blob ? Buffer.from(await file.arrayBuffer()) : undefined;
}
