/*
 * Counts the probes that the fake phone records to tell whether a remembered grant was used. Grant
 * times live in a module variable that both tests share, while each test has its own fake phone
 * and clock.
 */
import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { mediaAccess } from './media_access';

test('checks access to the microphone and camera separately, and not again within 8 s of a successful check', async () => {
  const device = fakePlatform();
  setPlatform(device);
  const { ensureMicrophone, ensureCamera } = mediaAccess;
  const takeProbes = () =>
    device.phone.probes.splice(0).map(({ audio, video }) => [!!audio, !!video]);

  device.phone.mediaWorks = false;
  await expect(ensureMicrophone()).rejects.toThrow();
  device.phone.mediaWorks = true;
  await ensureMicrophone();
  // The failed probe is recorded too, but it stores no grant, so the second call has to probe
  // again.
  expect(takeProbes()).toHaveLength(2);

  // Exactly 8000 ms still counts as recent.
  await device.clock.advance(8000);
  await ensureMicrophone();
  expect(takeProbes()).toEqual([]);
  await ensureMicrophone({ forceProbe: true });
  await ensureCamera();
  expect(takeProbes()).toEqual([
    [true, false],
    [false, true],
  ]);
  await device.clock.advance(8001);
  await ensureMicrophone();
  expect(takeProbes()).toHaveLength(1);
});

test('checks access again after the clock was set back', async () => {
  const device = fakePlatform();
  setPlatform(device);
  // Forcing the probe makes the first count independent of the grant left by the previous test.
  await mediaAccess.ensureMicrophone({ forceProbe: true });
  device.clock.spend(-3_600_000);
  await mediaAccess.ensureMicrophone();
  expect(device.phone.probes).toHaveLength(2);
});
