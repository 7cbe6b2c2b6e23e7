import { expect, test } from 'vitest';
import {
  chooseVoiceRoutes,
  type LinkState,
  NOBODY,
  type RelayState,
  type VoiceParticipants,
  type VoiceRoutes,
} from './voice_routes';

const OWN = 1;
const OMAR = 2;
const MONA = 3;
const STRANGER = 0;

const twoSpeakers = { speakers: [OMAR, MONA], seats: [OMAR, null, MONA, null] };
const withCall = { ...twoSpeakers, heardInCall: OMAR };

/** Of Omar's link, and of Mona's. */
type Links = readonly [LinkState?, LinkState?];

function routesFor(
  room: Partial<VoiceParticipants>,
  relay: RelayState | 'sounding',
  [omar, mona]: Links,
): VoiceRoutes {
  const isRelaySounding = relay === 'sounding';
  const means = { relay: isRelaySounding ? 'available' : relay, isRelaySounding } as const;
  const links = new Map([
    [OMAR, omar ?? 'lost'],
    [MONA, mona ?? 'lost'],
  ]);
  return chooseVoiceRoutes({ ...NOBODY, own: OWN, ...room }, means, links);
}

test.each<
  [string, Partial<VoiceParticipants>, RelayState | 'sounding', Links, boolean, number[], number[]]
>([
  ['nobody speaks', {}, 'available', [], true, [], []],
  ['there are no links', twoSpeakers, 'sounding', [], true, [], []],
  ['all have a link', twoSpeakers, 'sounding', ['steady', 'steady'], false, [OMAR, MONA], []],
  ['the relay has one alone', twoSpeakers, 'sounding', ['steady', 'connected'], true, [], []],
  ['it brings nobody', twoSpeakers, 'available', ['steady', 'connected'], true, [OMAR], []],
  ['no member speaks', { speakers: [OMAR, STRANGER] }, 'sounding', ['steady'], true, [], []],
  ['it has never said a word', twoSpeakers, 'silent', ['steady'], true, [OMAR], [3]],
  ['it is gone', twoSpeakers, 'lost', [], true, [], [1, 3]],
  [
    'the sound is muted',
    { ...twoSpeakers, isSoundMuted: true },
    'unavailable',
    ['steady'],
    true,
    [],
    [],
  ],
  ['a call brings one', withCall, 'unavailable', [], true, [], [3]],
  ['it would repeat a call', { ...withCall, muted: [MONA] }, 'available', [], false, [], []],
])('each voice is heard once: %s', (_, room, relay, links, isRelayHeard, linked, seats) => {
  expect(routesFor(room, relay, links)).toMatchObject({ isRelayHeard, linked, seats });
});

const speaking = { speakers: [OWN, OMAR], listeners: [MONA], isMicOpen: true };
const withSilentServer = { ...speaking, isServerSilent: true };

test.each<[string, Partial<VoiceParticipants>, RelayState, Links, (keyof VoiceRoutes)[]]>([
  ['only the relay reaches one', speaking, 'available', ['connected'], ['isRelayEnough']],
  [
    'links come',
    speaking,
    'available',
    ['connected', 'connecting'],
    ['isRelayEnough', 'isRelayYielding'],
  ],
  ['a link reaches one', speaking, 'lost', ['connected'], ['isRelayMissed']],
  ['nothing reaches anybody', speaking, 'unavailable', ['connecting'], ['isInVain']],
  ['the server has fallen silent', withSilentServer, 'available', [], ['isInVain']],
  ['nobody is there', { speakers: [OWN], isMicOpen: true }, 'unavailable', [], []],
  [
    'others speak, all with links',
    twoSpeakers,
    'available',
    ['steady', 'connected'],
    ['isRelayEnough', 'isRelayYielding'],
  ],
  ['others speak, on their seats', twoSpeakers, 'lost', [], ['isRelayMissed']],
])('what the relay is to whoever speaks: %s', (_, room, relay, links, expected) => {
  const routes = routesFor(room, relay, links);
  const flags = ['isInVain', 'isRelayEnough', 'isRelayMissed', 'isRelayYielding'] as const;
  expect(flags.filter((flag) => routes[flag])).toEqual(expected);
});
