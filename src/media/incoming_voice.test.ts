/*
 * Feeds hand-made packet reports to `IncomingVoice` and moves a fake clock between polls. The
 * voice learns of a packet only when a getter is read, and only if its `rtpTimestamp` differs from
 * the last one, so the tests change the source first, then advance the clock, then read.
 */
import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { IncomingVoice } from './incoming_voice';

test.each([
  ['a speaking member is audible', { audioLevel: 0.3 }, true],
  ['a voice without a reported level is audible', {}, true],
  ['a muted phone that sends silence is not audible', { audioLevel: 0 }, false],
  ['a voice that has stopped arriving is not audible', null, false],
])('%s (latest packet: %o)', async (_, packet, isSounding) => {
  const device = fakePlatform();
  setPlatform(device);
  let source: object | null = { audioLevel: 0.3, rtpTimestamp: 1 };
  const getSynchronizationSources = () => (source ? [source] : []);
  const voice = new IncomingVoice({ getSynchronizationSources } as unknown as RTCRtpReceiver);
  // This read also records the first sound, from which the 2000 ms pause is measured.
  expect(voice.isAudible).toBe(true);
  // Ten steps of 250 ms make 2500 ms. At timestamp 9 exactly 2000 ms have passed, which is still
  // audible; the last two steps go beyond the limit.
  for (let rtpTimestamp = 2; rtpTimestamp < 12; rtpTimestamp++) {
    source = packet && { ...packet, rtpTimestamp };
    await device.clock.advance(250);
    // Short pauses are normal in speech, so the voice still counts as audible.
    if (rtpTimestamp < 10) expect(voice.isAudible).toBe(true);
  }
  expect(voice.isAudible).toBe(isSounding);
});

test('the level follows the latest packet, and is 0 once no packets arrive', async () => {
  const device = fakePlatform();
  setPlatform(device);
  let source = {};
  const getSynchronizationSources = () => [source];
  const voice = new IncomingVoice({ getSynchronizationSources } as unknown as RTCRtpReceiver);
  const levelAfter = async (milliseconds: number, packet = source) => {
    source = packet;
    await device.clock.advance(milliseconds);
    return Math.round(voice.level);
  };
  // The level is 100 times the square root of the volume: 0.04 gives 20, and 0.36 gives 60.
  expect(await levelAfter(250, { audioLevel: 0.04, rtpTimestamp: 1 })).toBe(20);
  expect(await levelAfter(250, { audioLevel: 0.36, rtpTimestamp: 2 })).toBe(60);
  // Browsers keep reporting the last packet.
  expect(await levelAfter(250)).toBe(60);
  // The last new packet is now 750 ms old, over the 500 ms limit.
  expect(await levelAfter(500)).toBe(0);
  // The speaker was muted, and has just unmuted themselves.
  voice.steadyTime(true);
  // The grace period after unmuting extends only the steady time, not the age of the last packet,
  // so the old volume must not reappear.
  expect(await levelAfter(250)).toBe(0);
  expect(await levelAfter(250, { rtpTimestamp: 3 })).toBe(0);
});
