import { expect, test, vi } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
// Else it would load while the clock of the test runs on.
import './mic_mesh';
import type { LinkSignal } from './peer_link';
import { NOBODY, type RelayState, type VoiceParticipants } from './voice_routes';
import { VoiceSwitcher } from './voice_switcher';

const OWN = 1;
const OMAR = 2;
const MONA = 3;

/** Links that stand at once. A voice comes over those to the members whom the test names. */
const links = vi.hoisted(() => ({
  newest: 0,
  bringing: [] as readonly number[],
  /** What goes over each that is open. */
  open: new Map<number, () => MediaStreamTrack | null>(),
  absent: 0,
  /** Who misses the share below, beside those who miss little. */
  lossy: [] as readonly number[],
  lostShare: 0.9,
  /** Over whose link nothing goes. */
  idle: 0,
}));

vi.mock('./peer_link', () => ({
  PeerLink: class {
    private packets = 0;
    private readonly receiver: object;
    private readonly nameId: number;

    constructor(plan: { send(signal: object): void; trackOf(): MediaStreamTrack | null }) {
      plan.send({ kind: 'offer', sdp: 'v=0' });
      const nameId = links.newest;
      this.nameId = nameId;
      links.open.set(nameId, () => plan.trackOf());
      const getSynchronizationSources = () => {
        if (links.bringing.includes(nameId)) this.packets++;
        return [{ rtpTimestamp: this.packets }];
      };
      this.receiver = { track: nameId, getSynchronizationSources };
    }
    get isConnected() {
      return links.absent !== this.nameId;
    }
    get isPromising() {
      return this.isConnected;
    }
    receiverOf() {
      return this.receiver;
    }
    async lostShare() {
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

const LISTENING = { ...NOBODY, own: OWN, listeners: [OWN] };

function relay() {
  return {
    relay: 'there' as RelayState,
    isRelaySounding: false,
    microphone: null as MediaStreamTrack | null,
    inputMuted: false,
    setRelayHeard: vi.fn(),
    setRelayYielding: vi.fn(),
  };
}

/** The room's voices on a new phone; `said` gets its signals to the others. */
function openVoices(relayed = relay(), said: LinkSignal[] = [], onChange = () => {}) {
  const device = fakePlatform();
  setPlatform(device);
  const send = (nameId: number, signal: LinkSignal) => {
    links.newest = nameId;
    said.push(signal);
  };
  return { device, voices: new VoiceSwitcher(relayed, send, onChange) };
}

test('whoever has a link is heard, and over one way only', async () => {
  const relayed = relay();
  const { device, voices } = openVoices(relayed);
  const heardWith = async (speakers: readonly number[], room: Partial<VoiceParticipants> = {}) => {
    voices.apply({ ...LISTENING, speakers, ...room });
    for (let moment = 0; moment < 8; moment++) await device.clock.advance(250);
    const heard = [...device.liveSound.voices];
    expect(voices.routes.linked).toEqual(heard);
    const areAll = speakers.every((speaker) => links.bringing.includes(speaker));
    expect(relayed.setRelayHeard).toHaveBeenLastCalledWith(!areAll);
    return heard;
  };

  links.bringing = [OMAR];
  expect(await heardWith([OMAR])).toEqual([OMAR]);
  // She still looks for her microphone, or has no network.
  expect(await heardWith([OMAR, MONA])).toEqual([OMAR]);
  relayed.isRelaySounding = true;
  expect(await heardWith([OMAR, MONA])).toEqual([]);
  links.bringing = [OMAR, MONA];
  expect(await heardWith([OMAR, MONA])).toEqual([OMAR, MONA]);
  relayed.isRelaySounding = false;
  links.bringing = [MONA];
  expect(await heardWith([OMAR, MONA])).toEqual([MONA]);
  // Who is in a private call with the user is heard there.
  links.bringing = [OMAR, MONA];
  expect(await heardWith([OMAR, MONA], { heardInCall: MONA })).toEqual([OMAR]);
  expect(await heardWith([OMAR, MONA], { isSoundMuted: true })).toEqual([]);
  voices.close();
});

test('whose line is full leaves the voices to the relay while it carries them', async () => {
  const said: LinkSignal[] = [];
  const relayed = { ...relay(), microphone: {} as MediaStreamTrack };
  const told = vi.fn();
  const { device, voices } = openVoices(relayed, said, told);
  const hear = async (nameId: number, signal: LinkSignal) => {
    voices.receive(nameId, signal);
    await device.clock.advance(0);
  };
  const lina = 4;
  const speaking = { ...LISTENING, speakers: [OWN, OMAR], listeners: [MONA, lina] };
  const linkedAfter = async (
    seconds: number,
    lossy: readonly number[],
    room: Partial<VoiceParticipants> = {},
  ) => {
    links.lossy = lossy;
    voices.apply({ ...speaking, ...room });
    for (let second = 0; second < seconds; second++) await device.clock.advance(1000);
    // While the relay has listeners of its own, its sound matters as much as any.
    const isYielding = links.open.size > 0 && !links.absent;
    expect(relayed.setRelayYielding).toHaveBeenLastCalledWith(isYielding);
    return [...links.open.keys()].sort();
  };
  const all = [OMAR, MONA, lina];
  relayed.relay = 'away';
  expect(await linkedAfter(12, [MONA, lina])).toEqual(all);
  // Back again, it doesn't take them over for what was lost meanwhile.
  relayed.relay = 'there';
  expect(await linkedAfter(2, [])).toEqual(all);
  expect(await linkedAfter(12, [MONA])).toEqual(all);
  expect(await linkedAfter(8, [MONA, lina])).toEqual(all);
  links.lostShare = 0.12;
  expect(await linkedAfter(12, [MONA, lina])).toEqual(all);
  links.lostShare = 0.9;
  links.absent = OMAR;
  expect(await linkedAfter(2, [])).toEqual(all);
  links.absent = 0;
  expect(await linkedAfter(8, [MONA, lina])).toEqual(all);
  expect(await linkedAfter(4, [MONA, lina])).toEqual([]);
  expect(await linkedAfter(4, [], { speakers: [OWN] })).toEqual([]);
  relayed.relay = 'away';
  expect(await linkedAfter(4, [])).toEqual(all);
  relayed.relay = 'there';

  const listening = { listeners: [OWN, lina], speakers: [OMAR, MONA] };
  expect(await linkedAfter(12, [OMAR], listening)).toEqual([OMAR, MONA]);
  // The relay's sound is needed whole: there is less room for links.
  links.absent = MONA;
  expect(await linkedAfter(2, [OMAR, MONA], listening)).toEqual([OMAR, MONA]);
  expect(await linkedAfter(4, [OMAR, MONA], listening)).toEqual([]);
  links.absent = 0;
  await hear(OMAR, { kind: 'offer', sdp: 'v=0' });
  expect(said.at(-1)).toEqual({ kind: 'answer' });
  // Whoever hears that offers no other one until they are asked.
  expect(await linkedAfter(4, [], { ...listening, speakers: [OMAR] })).toEqual([OMAR]);
  told.mockClear();
  await hear(OMAR, { kind: 'answer' });
  expect(told).toHaveBeenCalledOnce();
  expect(await linkedAfter(99, [], { ...listening, speakers: [OMAR] })).toEqual([]);
  await hear(OMAR, { kind: 'renegotiate' });
  expect([...links.open.keys()]).toEqual([OMAR]);

  // A link over which nothing goes doesn't make the others better.
  links.lostShare = 0.12;
  expect(await linkedAfter(12, [MONA, lina])).toEqual(all);
  links.idle = OMAR;
  expect(await linkedAfter(12, [MONA, lina])).toEqual([]);
  Object.assign(links, { lossy: [], idle: 0 });
  voices.close();
});

test('a single voice over a lossy link is left to the relay, also beside a muted speaker', async () => {
  const { device, voices } = openVoices();
  Object.assign(links, { lossy: [OMAR], lostShare: 0.25, idle: MONA });
  voices.apply({ ...LISTENING, speakers: [OMAR, MONA], muted: [MONA] });
  const linkedAfter = async (seconds: number) => {
    for (let second = 0; second < seconds; second++) await device.clock.advance(1000);
    return [...links.open.keys()];
  };
  expect(await linkedAfter(8)).toEqual([OMAR, MONA]);
  expect(await linkedAfter(4)).toEqual([]);
  Object.assign(links, { lossy: [], idle: 0 });
  voices.close();
});

test('a muted speaker keeps all voices on their way, until a second after their first word is due', async () => {
  const { device, voices } = openVoices();
  const linkedAfter = async (milliseconds: number, muted: readonly number[]) => {
    voices.apply({ ...LISTENING, speakers: [OMAR, MONA], muted });
    for (let time = 0; time < milliseconds; time += 250) await device.clock.advance(250);
    return voices.routes;
  };
  const all = { linked: [OMAR, MONA], isRelayHeard: false };
  links.bringing = [OMAR, MONA];
  expect(await linkedAfter(2000, [])).toMatchObject(all);
  links.bringing = [OMAR];
  expect(await linkedAfter(60_000, [MONA])).toMatchObject(all);
  expect(await linkedAfter(750, [])).toMatchObject(all);
  expect(await linkedAfter(750, [])).toMatchObject({ linked: [OMAR], isRelayHeard: true });
  voices.close();
});

test('whoever is muted soon sends nothing, but to phones that take it for a lost link', async () => {
  const said: LinkSignal[] = [];
  const relayed = { ...relay(), microphone: {} as MediaStreamTrack };
  const { device, voices } = openVoices(relayed, said);
  const lina = 4;
  const sentAfter = async (milliseconds: number, inputMuted: boolean) => {
    relayed.inputMuted = inputMuted;
    voices.apply({ ...LISTENING, speakers: [OWN], listeners: [OMAR, MONA, lina] });
    await device.clock.advance(milliseconds);
    return [...links.open].flatMap(([nameId, sent]) => (sent() ? [nameId] : []));
  };
  const all = [OMAR, MONA, lina];
  expect(await sentAfter(0, false)).toEqual(all);
  // Omar has this app, Mona an older version, Lina another kind of phone.
  voices.receive(OMAR, { kind: 'answer', sdp: said[0]!.sdp });
  voices.receive(MONA, { kind: 'answer', sdp: 'v=0' });
  voices.receive(lina, { kind: 'answer', sdp: 'v=0\r\na=recvonly' });
  // The others still have to hear of it.
  expect(await sentAfter(5000, true)).toEqual(all);
  expect(await sentAfter(6000, true)).toEqual([MONA]);
  expect(await sentAfter(0, false)).toEqual(all);
  voices.close();
});
