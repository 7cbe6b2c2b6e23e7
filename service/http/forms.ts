import type { FastifyInstance, FastifyRequest } from 'fastify';

/** Room for a photo of a megabyte in the form's encoding, and in base64 inside that. */
const MAX_FORM_BYTES = 3 * 1_048_576;

export function acceptForms(http: FastifyInstance): void {
  http.addContentTypeParser(
    'application/x-www-form-urlencoded',
    { parseAs: 'string', bodyLimit: MAX_FORM_BYTES },
    (_request, body, done) => done(null, new URLSearchParams(String(body))),
  );
}

/** The fields of a form, empty for any other request. */
export const formOf = ({ body }: FastifyRequest): URLSearchParams =>
  body instanceof URLSearchParams ? body : new URLSearchParams();
