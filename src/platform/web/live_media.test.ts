/*
 * Checks that `canShareScreen` goes by the user agent as well as by the API: `getDisplayMedia`
 * exists in all three cases, yet Firefox on Android must give false.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { WebLiveMedia } from './live_media';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['(Android 14; Mobile; rv:153.0) Gecko/153.0 Firefox/153.0', false],
  ['(X11; Linux x86_64; rv:153.0) Gecko/20100101 Firefox/153.0', true],
  ['(Linux; Android 10; K) AppleWebKit/537.36 Chrome/150.0.0.0 Mobile Safari/537.36', true],
])('offers screen sharing only if the browser really supports it: %s', (name, can) => {
  const mediaDevices = { getDisplayMedia() {} };
  vi.stubGlobal('navigator', { mediaDevices, userAgent: `Mozilla/5.0 ${name}` });
  expect(new WebLiveMedia().canShareScreen).toBe(can);
});
