/*
 * Checks that WebCopies grants a claim when locks are missing or denied, and when a name becomes
 * free after the first request. A claim counts as granted if it resolves with a function.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { WebCopies } from './copies';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['the page came without TLS', {}],
  [
    'storage is blocked',
    {
      locks: {
        request: async () => {
          throw new DOMException('The request was denied.', 'SecurityError');
        },
      },
    },
  ],
])('where %s, a copy does what it wants', async (_, navigator) => {
  vi.stubGlobal('navigator', navigator);
  const copies = new WebCopies();
  for (const takesOver of [false, true]) {
    expect(await copies.claim('name', { takesOver })).toBeTypeOf('function');
  }
});

test('a name that is only being given back is had as soon as it is free, also on a busy phone', async () => {
  for (const isBusy of [false, true]) {
    let requests = 0;
    const request = async (
      _: string,
      { signal }: LockOptions,
      hold: (lock: unknown) => unknown,
    ) => {
      requests += 1;
      // On the busy phone, requests with a time limit fail even though the name is free; only one
      // without a signal gets through.
      if (signal && isBusy) throw new DOMException('The time is over.', 'TimeoutError');
      // The first request finds the name taken, which a null lock stands for; later ones get it.
      return hold(requests > 1 ? {} : null);
    };
    vi.stubGlobal('navigator', { locks: { request } });
    expect(await new WebCopies().claim('name')).toBeTypeOf('function');
  }
});
