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

test('a name that is only being given back is had as soon as it is free', async () => {
  const request = async (_: string, options: LockOptions, hold: (lock: object | null) => unknown) =>
    hold(options.ifAvailable ? null : {});
  vi.stubGlobal('navigator', { locks: { request } });
  expect(await new WebCopies().claim('name')).toBeTypeOf('function');
});
