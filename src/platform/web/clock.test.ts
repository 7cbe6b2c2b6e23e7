/*
 * Checks that WebClock shortens delays that browsers can't handle, here about 35 years.
 */
import { expect, test, vi } from 'vitest';
import { WebClock } from './clock';

test("a timer with a delay of several years doesn't fire immediately", async () => {
  // This document has no `hidden` property, so the clock treats the page as visible and starts no
  // worker.
  vi.stubGlobal('document', new EventTarget());
  const ring = vi.fn();
  const timer = new WebClock().after(2 ** 40 - 1, ring);
  await new Promise((end) => setTimeout(end, 50));
  expect(ring).not.toHaveBeenCalled();
  timer.cancel();
});
