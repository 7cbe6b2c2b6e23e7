/*
 * Runs a `MicMesh` against a fake platform and a fake `PeerLink`, and compares the voices that
 * play on the device with those that the mesh last reported as heard. A single mesh lives through
 * the whole test, so each step starts from the links and voices that the previous one left behind.
 * The steps vary who speaks, whose voice arrives over a link and whether the relay sounds.
 */
import { expect, test, vi } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { usePlatform } from '../platform/platform';
import { MicMesh } from './mic_mesh';

const OWN = 1;
const OMAR = 2;
const MONA = 3;

/** Links that stand at once. A voice comes over those to the members whom the test names. */
const links = vi.hoisted(() => ({ newest: 0, bringing: [] as readonly number[] }));

vi.mock('./peer_link', () => ({
  PeerLink: class {
    readonly isConnected = true;
    private packets = 0;
    private readonly receiver: object;

    constructor(plan: { send(signal: object): void }) {
      // Sending at once makes the mesh call the test's send callback, which stores the member's
      // number in `links.newest` before the next line reads it.
      plan.send({});
      const nameId = links.newest;
      const getSynchronizationSources = () => {
        // The timestamp moves only while the member is listed in `bringing`. Otherwise repeated
        // readings are equal, as when no packets arrive.
        if (links.bringing.includes(nameId)) this.packets++;
        return [{ rtpTimestamp: this.packets }];
      };
      this.receiver = { track: nameId, getSynchronizationSources };
    }
    receiverOf() {
      return this.receiver;
    }
    update() {}
    close() {}
  },
}));

test('whoever has a link is heard, and over one way only', async () => {
  const device = fakePlatform();
  usePlatform(device);
  let isRelaySounding = false;
  const told = vi.fn();
  const mesh = new MicMesh(
    (nameId) => {
      links.newest = nameId;
    },
    () => isRelaySounding,
    told,
    () => {},
  );
  const heardWith = async (speakers: readonly number[], heardInCall = 0) => {
    const room = { own: OWN, listeners: [OWN], microphone: null, isSoundMuted: false };
    mesh.apply({ ...room, speakers, heardInCall });
    // Eight steps of 250 ms make 2 s, twice the 1000 ms for which a voice must arrive steadily.
    for (let moment = 0; moment < 8; moment++) await device.clock.advance(250);
    const voices = [...device.liveSound.voices];
    expect([...told.mock.lastCall![0].heard]).toEqual(voices);
    return voices;
  };

  links.bringing = [OMAR];
  expect(await heardWith([OMAR])).toEqual([OMAR]);
  // She still looks for her microphone, or has no network.
  expect(await heardWith([OMAR, MONA])).toEqual([OMAR]);
  // While the relay sounds, one missing voice is enough to silence the links: OMAR's still arrives
  // but is no longer played from there.
  isRelaySounding = true;
  expect(await heardWith([OMAR, MONA])).toEqual([]);
  links.bringing = [OMAR, MONA];
  expect(await heardWith([OMAR, MONA])).toEqual([OMAR, MONA]);
  isRelaySounding = false;
  links.bringing = [MONA];
  expect(await heardWith([OMAR, MONA])).toEqual([MONA]);
  // Who is in a private call with the user is heard there.
  links.bringing = [OMAR, MONA];
  expect(await heardWith([OMAR, MONA], MONA)).toEqual([OMAR]);
  mesh.close();
});
