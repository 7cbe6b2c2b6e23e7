/*
 * Tests `WebInstanceLocks.claim` with replaced versions of `navigator`, which decide when a lock
 * is granted, refused or fails. Separate instances act as the tabs that compete for a lock. A
 * claim that succeeds resolves with the function that releases the lock, and one that fails with
 * null.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { WebInstanceLocks } from './instance_locks';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['the page was loaded without TLS', {}],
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
])('if %s, every lock is granted', async (_, navigator) => {
  vi.stubGlobal('navigator', navigator);
  const locks = new WebInstanceLocks();
  for (const takesOver of [false, true]) {
    expect(await locks.claim('name', { takesOver })).toBeTypeOf('function');
  }
});

/** Grants locks in the order in which they were requested, as browsers do. */
function lockManager() {
  const waiting: (() => void)[] = [];
  let isHeld = false;
  const next = () => {
    isHeld = false;
    waiting.shift()?.();
  };
  return {
    request: async (
      _: string,
      { ifAvailable, signal }: LockOptions,
      hold: (lock: unknown) => unknown,
    ) => {
      // As in browsers, a request with `ifAvailable` doesn't queue: its callback is called with
      // null at once.
      if (isHeld && ifAvailable) return hold(null);
      if (isHeld) {
        await new Promise<void>((grant, reject) => {
          waiting.push(grant);
          // A request that was given up must leave the queue, or `next` would wake it instead of
          // one that is still waiting.
          signal?.addEventListener('abort', () => {
            if (waiting.includes(grant)) waiting.splice(waiting.indexOf(grant), 1);
            reject(signal.reason);
          });
        });
      }
      isHeld = true;
      // The lock is held until the promise from the callback settles.
      await hold({});
      next();
    },
  };
}

test("a tab that wants a lock only if it is free doesn't get it while another tab is taking it over", async () => {
  vi.stubGlobal('navigator', { locks: lockManager() });
  const [owner, opportunist, successor] = [
    new WebInstanceLocks(),
    new WebInstanceLocks(),
    new WebInstanceLocks(),
  ];
  const release = await owner.claim('name', { onLost: () => release?.() });
  // Both claims are made while the owner still has the lock, the opportunist's first, so being
  // early must not help it.
  const cleaned = opportunist.claim('name', { onlyIfFree: true });
  const inherited = successor.claim('name', { takesOver: true });
  expect(await cleaned).toBeNull();
  expect(await inherited).toBeTypeOf('function');
});

test('waits for a lock that is about to be released, even on a busy phone', async () => {
  for (const isBusy of [false, true]) {
    let requests = 0;
    const request = async (
      _: string,
      { signal }: LockOptions,
      hold: (lock: unknown) => unknown,
    ) => {
      requests += 1;
      // On a busy phone, the time limit of a request can expire before the browser answers. The
      // claim must succeed nevertheless.
      if (signal && isBusy) throw new DOMException('The time is over.', 'TimeoutError');
      return hold(requests > 1 ? {} : null);
    };
    vi.stubGlobal('navigator', { locks: { request } });
    expect(await new WebInstanceLocks().claim('name')).toBeTypeOf('function');
  }
});
