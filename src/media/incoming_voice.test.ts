import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { IncomingVoice } from './incoming_voice';

test.each([
  ['somebody speaks', { audioLevel: 0.3 }, true],
  ['the browser tells no level', {}, true],
  ['a muted phone sends silence', { audioLevel: 0 }, false],
  ['nothing comes any more', null, false],
])('a voice that has sounded still does where %s: %o', async (_, packet, isSounding) => {
  const device = fakePlatform();
  setPlatform(device);
  let source: object | null = { audioLevel: 0.3, rtpTimestamp: 1 };
  const getSynchronizationSources = () => (source ? [source] : []);
  const voice = new IncomingVoice({ getSynchronizationSources } as unknown as RTCRtpReceiver);
  expect(voice.isSounding).toBe(true);
  for (let rtpTimestamp = 2; rtpTimestamp < 12; rtpTimestamp++) {
    source = packet && { ...packet, rtpTimestamp };
    await device.clock.advance(250);
    // People pause.
    if (rtpTimestamp < 10) expect(voice.isSounding).toBe(true);
  }
  expect(voice.isSounding).toBe(isSounding);
});
