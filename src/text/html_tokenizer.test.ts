/*
 * Checks that entities are decoded in one batch, using a fake textarea that records each
 * assignment.
 */
import { expect, test, vi } from 'vitest';

test('the browser decodes all entities of a message at once, and each only once', async () => {
  const decoded: string[] = [];
  const textarea = {
    value: '',
    set innerHTML(html: string) {
      decoded.push(html);
      this.value = html.replaceAll('&copy;', '©').replaceAll('&hearts;', '♥');
    },
  };
  // The tokenizer creates its textarea while loading, so the stub must be in place before the
  // modules are reset and imported.
  vi.stubGlobal('document', { createElement: () => textarea });
  vi.resetModules();
  const { markupToText, parseMarkup } = await import('./markup');
  const markup = parseMarkup('&copy;&hearts;&copy;<b>&copy;</b><img alt="&hearts;">');
  expect(markupToText(markup)).toBe('©♥©©♥');
  expect(decoded).toHaveLength(1);
  expect(decoded[0]!.match(/&\w+;/g)).toEqual(['&copy;', '&hearts;']);
});
