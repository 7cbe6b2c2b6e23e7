/*
 * Runs `VoiceSwitcher` with the real mesh and congestion monitor, but with fake links, a fake
 * relay and a fake device whose clock the tests advance. The tests steer the links through the
 * shared object `links`, apply a room, let time pass and then look at the open links, the voices
 * being played and the calls to the relay. Because `links` outlives a single test, tests that make
 * links lossy or idle reset this at the end, and each test closes its switcher.
 */
import { expect, test, vi } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
// Imported in advance, so that it doesn't load while the test's clock advances.
import './mic_mesh';
import type { LinkSignal } from './peer_link';
import {
  NO_PARTICIPANTS,
  type RelayState,
  type VoiceParticipants,
  type VoiceRoutes,
} from './voice_routes';
import { VoiceSwitcher } from './voice_switcher';

const OWN = 1;
const OMAR = 2;
const MONA = 3;

/** Fake links, which connect immediately. Only the members in `audible` send a voice. */
const links = vi.hoisted(() => ({
  newest: 0,
  audible: [] as readonly number[],
  /** The track that each open link sends. */
  open: new Map<number, () => MediaStreamTrack | null>(),
  absent: 0,
  /** Members whose links lose `lostShare` of the audio. All other links lose little. */
  lossy: [] as readonly number[],
  lostShare: 0.9,
  /** A member whose link carries no audio. */
  idle: 0,
}));

// `vi.mock` is moved above the imports, so its factory can only use state that is created with
// `vi.hoisted`.
vi.mock('./peer_link', () => ({
  PeerLink: class {
    private packets = 0;
    private readonly receiver: object;
    private readonly nameId: number;

    /**
     * The plan doesn't say whose link this is. Sending an offer first makes the test's `send`
     * store the name id in `links.newest`, which is read right afterwards. The other way round,
     * the link would take the id of the previous signal.
     */
    constructor(plan: { send(signal: object): void; trackOf(): MediaStreamTrack | null }) {
      plan.send({ kind: 'offer', sdp: 'v=0' });
      const nameId = links.newest;
      this.nameId = nameId;
      // The track is looked up on each call, so a test sees whether the link sends audio at that
      // moment, not when it was opened.
      links.open.set(nameId, () => plan.trackOf());
      const getSynchronizationSources = () => {
        // The timestamp advances with each reading while the member is audible and stands still
        // otherwise, just as if packets arrived or stopped.
        if (links.audible.includes(nameId)) this.packets++;
        return [{ rtpTimestamp: this.packets }];
      };
      // The name id takes the place of the track, so that the voices played by the fake device can
      // be compared directly with `linkedSpeakers`.
      this.receiver = { track: nameId, getSynchronizationSources };
    }
    get isConnected() {
      // With `absent` at 0, which is no member's id, all links are connected.
      return links.absent !== this.nameId;
    }
    get isPromising() {
      return this.isConnected;
    }
    receiverOf() {
      return this.receiver;
    }
    async lostShare() {
      // Null means that there was no audio to measure, which differs from a loss of 0.
      if (links.idle === this.nameId) return null;
      return this.isConnected && links.lossy.includes(this.nameId) ? links.lostShare : 0.05;
    }
    update() {}
    receive() {}
    close() {
      links.open.delete(this.nameId);
    }
  },
}));

const LISTENER: VoiceParticipants = { ...NO_PARTICIPANTS, ownNameId: OWN, listeners: [OWN] };

/**
 * The tests change these fields directly. The switcher notices a change only when it next updates
 * its routes or links, for example in `apply`.
 */
function fakeRelay() {
  return {
    relay: 'available' as RelayState,
    isRelayPlaying: false,
    microphone: null as MediaStreamTrack | null,
    inputMuted: false,
    setRelayHeard: vi.fn(),
    setRelayYielding: vi.fn(),
  };
}

/** Creates a switcher on a new fake device. `sentSignals` collects its signals to other members. */
function createSwitcher(
  relayAudio = fakeRelay(),
  sentSignals: LinkSignal[] = [],
  onChange = () => {},
) {
  const device = fakePlatform();
  // The device is installed before the switcher is created, so that the switcher's parts find this
  // clock and sound output.
  setPlatform(device);
  const send = (nameId: number, signal: LinkSignal) => {
    links.newest = nameId;
    sentSignals.push(signal);
  };
  return { device, switcher: new VoiceSwitcher(relayAudio, send, onChange) };
}

test('plays each speaker over a link or the relay, never both', async () => {
  const relayAudio = fakeRelay();
  const { device, switcher } = createSwitcher(relayAudio);
  const playedWith = async (speakers: readonly number[], room: Partial<VoiceParticipants> = {}) => {
    switcher.apply({ ...LISTENER, speakers, ...room });
    // Eight steps of 250 ms make 2 s, enough for a link to become steady or to lose that state.
    for (let moment = 0; moment < 8; moment++) await device.clock.advance(250);
    const heard = [...device.liveSound.voices];
    expect(switcher.routes.linkedSpeakers).toEqual(heard);
    const areAllLinked = speakers.every((speaker) => links.audible.includes(speaker));
    expect(relayAudio.setRelayHeard).toHaveBeenLastCalledWith(!areAllLinked);
    return heard;
  };

  links.audible = [OMAR];
  expect(await playedWith([OMAR])).toEqual([OMAR]);
  // No sound arrives from Mona: her microphone isn't open yet, or she is offline.
  expect(await playedWith([OMAR, MONA])).toEqual([OMAR]);
  relayAudio.isRelayPlaying = true;
  // Omar's link still works, but the relay's stream now contains his voice as well. Since Mona
  // needs the relay, he must leave the link, or he would be heard twice.
  expect(await playedWith([OMAR, MONA])).toEqual([]);
  links.audible = [OMAR, MONA];
  expect(await playedWith([OMAR, MONA])).toEqual([OMAR, MONA]);
  relayAudio.isRelayPlaying = false;
  links.audible = [MONA];
  expect(await playedWith([OMAR, MONA])).toEqual([MONA]);
  // Mona is also in a private call with the user, who hears her there.
  links.audible = [OMAR, MONA];
  expect(await playedWith([OMAR, MONA], { heardInCall: MONA })).toEqual([OMAR]);
  // The links remain steady while the room is muted, so the relay isn't turned on either.
  expect(await playedWith([OMAR, MONA], { isSoundMuted: true })).toEqual([]);
  switcher.close();
});

test('uses the relay instead of links while the links lose too much audio', async () => {
  const sentSignals: LinkSignal[] = [];
  const relayAudio = { ...fakeRelay(), microphone: {} as MediaStreamTrack };
  const onRoutes = vi.fn();
  const { device, switcher } = createSwitcher(relayAudio, sentSignals, onRoutes);
  const receive = async (nameId: number, signal: LinkSignal) => {
    switcher.receive(nameId, signal);
    await device.clock.advance(0);
  };
  const lina = 4;
  const speaking = { ...LISTENER, speakers: [OWN, OMAR], listeners: [MONA, lina] };
  const linkedAfter = async (
    seconds: number,
    lossy: readonly number[],
    room: Partial<VoiceParticipants> = {},
  ) => {
    // The loss is set before the room is applied, so it is in effect for the whole period.
    links.lossy = lossy;
    switcher.apply({ ...speaking, ...room });
    for (let second = 0; second < seconds; second++) await device.clock.advance(1000);
    // While some voices depend on the relay, its audio doesn't yield.
    const isYielding = links.open.size > 0 && !links.absent;
    expect(relayAudio.setRelayYielding).toHaveBeenLastCalledWith(isYielding);
    // Links that were reopened may be in another order in the map. `sort` compares the ids as
    // text, which makes no difference for single digits.
    return [...links.open.keys()].sort();
  };
  const all = [OMAR, MONA, lina];
  relayAudio.relay = 'unavailable';
  // Without an available relay there is nothing to fall back on, so even heavy losses don't close
  // the links.
  expect(await linkedAfter(12, [MONA, lina])).toEqual(all);
  // Earlier losses don't make the relay take over as soon as it is available again.
  relayAudio.relay = 'available';
  expect(await linkedAfter(2, [])).toEqual(all);
  // One bad link out of three isn't enough, even if it loses 90% of its audio.
  expect(await linkedAfter(12, [MONA])).toEqual(all);
  expect(await linkedAfter(8, [MONA, lina])).toEqual(all);
  links.lostShare = 0.12;
  // The mean loss is about 0.1 here: (0.12 + 0.12 + 0.05) / 3.
  expect(await linkedAfter(12, [MONA, lina])).toEqual(all);
  links.lostShare = 0.9;
  links.absent = OMAR;
  expect(await linkedAfter(2, [])).toEqual(all);
  links.absent = 0;
  expect(await linkedAfter(8, [MONA, lina])).toEqual(all);
  // The same losses have now lasted for 12 s. After 8 s, the links were still open.
  expect(await linkedAfter(4, [MONA, lina])).toEqual([]);
  // There is one voice fewer to receive, but the user is still speaking, so the congestion isn't
  // forgotten.
  expect(await linkedAfter(4, [], { speakers: [OWN] })).toEqual([]);
  relayAudio.relay = 'unavailable';
  // A relay that is no longer sufficient brings the links back, whether or not there was
  // congestion.
  expect(await linkedAfter(4, [])).toEqual(all);
  relayAudio.relay = 'available';

  // The user stops speaking, so `apply` clears any congestion. Links to the speakers are enough
  // now: Lina only listens.
  const listening = { listeners: [OWN, lina], speakers: [OMAR, MONA] };
  expect(await linkedAfter(12, [OMAR], listening)).toEqual([OMAR, MONA]);
  // The relay's audio no longer yields, which leaves less bandwidth for the links.
  links.absent = MONA;
  expect(await linkedAfter(2, [OMAR, MONA], listening)).toEqual([OMAR, MONA]);
  expect(await linkedAfter(4, [OMAR, MONA], listening)).toEqual([]);
  links.absent = 0;
  await receive(OMAR, { kind: 'offer', sdp: 'v=0' });
  // An answer without `sdp` declines the offer, as this phone leaves the voices to the relay.
  expect(sentSignals.at(-1)).toEqual({ kind: 'answer' });
  // A phone that receives this reply doesn't open another link until the other phone requests one.
  expect(await linkedAfter(4, [], { ...listening, speakers: [OMAR] })).toEqual([OMAR]);
  onRoutes.mockClear();
  await receive(OMAR, { kind: 'answer' });
  expect(onRoutes).toHaveBeenCalledOnce();
  expect(await linkedAfter(99, [], { ...listening, speakers: [OMAR] })).toEqual([]);
  await receive(OMAR, { kind: 'renegotiate' });
  expect([...links.open.keys()]).toEqual([OMAR]);

  // A link that carries no audio doesn't lower the average loss.
  links.lostShare = 0.12;
  expect(await linkedAfter(12, [MONA, lina])).toEqual(all);
  links.idle = OMAR;
  expect(await linkedAfter(12, [MONA, lina])).toEqual([]);
  Object.assign(links, { lossy: [], idle: 0 });
  switcher.close();
});

test("uses the relay if the link to the only speaker who isn't muted loses too much audio", async () => {
  const { device, switcher } = createSwitcher();
  // Mona's link measures nothing, so Omar's loss of 0.25 counts alone instead of being balanced by
  // a good link.
  Object.assign(links, { lossy: [OMAR], lostShare: 0.25, idle: MONA });
  switcher.apply({ ...LISTENER, speakers: [OMAR, MONA], mutedSpeakers: [MONA] });
  const linkedAfter = async (seconds: number) => {
    for (let second = 0; second < seconds; second++) await device.clock.advance(1000);
    return [...links.open.keys()];
  };
  expect(await linkedAfter(8)).toEqual([OMAR, MONA]);
  expect(await linkedAfter(4)).toEqual([]);
  Object.assign(links, { lossy: [], idle: 0 });
  switcher.close();
});

test('keeps playing all voices over links while a speaker is muted, and for a second after unmuting', async () => {
  const { device, switcher } = createSwitcher();
  const linkedAfter = async (milliseconds: number, muted: readonly number[]) => {
    switcher.apply({ ...LISTENER, speakers: [OMAR, MONA], mutedSpeakers: muted });
    for (let time = 0; time < milliseconds; time += 250) await device.clock.advance(250);
    return switcher.routes;
  };
  const all: Partial<VoiceRoutes> = { linkedSpeakers: [OMAR, MONA], isRelayHeard: false };
  links.audible = [OMAR, MONA];
  expect(await linkedAfter(2000, [])).toMatchObject(all);
  links.audible = [OMAR];
  // No sound arrives from Mona for a minute, but that is expected of a muted speaker, so her link
  // still counts as steady.
  expect(await linkedAfter(60_000, [MONA])).toMatchObject(all);
  expect(await linkedAfter(750, [])).toMatchObject(all);
  // This is 1.5 s after unmuting. Mona's silence now counts against her link, while Omar keeps his
  // because the relay isn't playing.
  expect(await linkedAfter(750, [])).toMatchObject({ linkedSpeakers: [OMAR], isRelayHeard: true });
  switcher.close();
});

test('stops sending audio 10 s after muting, except to clients that mistake a pause for a lost link', async () => {
  const sentSignals: LinkSignal[] = [];
  const relayAudio = { ...fakeRelay(), microphone: {} as MediaStreamTrack };
  const { device, switcher } = createSwitcher(relayAudio, sentSignals);
  const lina = 4;
  const receiversAfter = async (milliseconds: number, inputMuted: boolean) => {
    relayAudio.inputMuted = inputMuted;
    switcher.apply({ ...LISTENER, speakers: [OWN], listeners: [OMAR, MONA, lina] });
    await device.clock.advance(milliseconds);
    // Lists the members whose links have a track to send, not simply those with an open link.
    return [...links.open].flatMap(([nameId, sent]) => (sent() ? [nameId] : []));
  };
  const all = [OMAR, MONA, lina];
  expect(await receiversAfter(0, false)).toEqual(all);
  // Omar uses this app, Mona an older version of it, Lina another client.
  switcher.receive(OMAR, { kind: 'answer', sdp: sentSignals[0]!.sdp });
  switcher.receive(MONA, { kind: 'answer', sdp: 'v=0' });
  switcher.receive(lina, { kind: 'answer', sdp: 'v=0\r\na=recvonly' });
  // The server may not have told the other phones about the muted microphone yet.
  expect(await receiversAfter(5000, true)).toEqual(all);
  // The microphone has now been muted for 11 s in total.
  expect(await receiversAfter(6000, true)).toEqual([MONA]);
  expect(await receiversAfter(0, false)).toEqual(all);
  switcher.close();
});
