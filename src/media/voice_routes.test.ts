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

const both = { speakers: [OMAR, MONA], seats: [OMAR, null, MONA, null] };
const called = { ...both, heardInCall: OMAR };

/** Of Omar's link, and of Mona's. */
type Links = readonly [LinkState?, LinkState?];

function waysIn(
  room: Partial<VoiceParticipants>,
  relay: RelayState | 'sounding',
  [omar, mona]: Links,
): VoiceRoutes {
  const isRelaySounding = relay === 'sounding';
  const means = { relay: isRelaySounding ? 'there' : relay, isRelaySounding } as const;
  const links = new Map([
    [OMAR, omar ?? 'lost'],
    [MONA, mona ?? 'lost'],
  ]);
  return chooseVoiceRoutes({ ...NOBODY, own: OWN, ...room }, means, links);
}

test.each<
  [string, Partial<VoiceParticipants>, RelayState | 'sounding', Links, boolean, number[], number[]]
>([
  ['nobody speaks', {}, 'there', [], true, [], []],
  ['there are no links', both, 'sounding', [], true, [], []],
  ['all have a link', both, 'sounding', ['steady', 'steady'], false, [OMAR, MONA], []],
  ['the relay has one alone', both, 'sounding', ['steady', 'standing'], true, [], []],
  ['it brings nobody', both, 'there', ['steady', 'standing'], true, [OMAR], []],
  ['no member speaks', { speakers: [OMAR, STRANGER] }, 'sounding', ['steady'], true, [], []],
  ['it has never said a word', both, 'silent', ['steady'], true, [OMAR], [3]],
  ['it is gone', both, 'lost', [], true, [], [1, 3]],
  ['the sound is muted', { ...both, isSoundMuted: true }, 'away', ['steady'], true, [], []],
  ['a call brings one', called, 'away', [], true, [], [3]],
  ['it would repeat a call', { ...called, muted: [MONA] }, 'there', [], false, [], []],
])('each voice is heard once: %s', (_, room, relay, links, isRelayHeard, linked, seats) => {
  expect(waysIn(room, relay, links)).toMatchObject({ isRelayHeard, linked, seats });
});

const speaking = { speakers: [OWN, OMAR], listeners: [MONA], isMicOpen: true };
const cutOff = { ...speaking, isServerSilent: true };

test.each<[string, Partial<VoiceParticipants>, RelayState, Links, (keyof VoiceRoutes)[]]>([
  ['only the relay reaches one', speaking, 'there', ['standing'], ['isRelayEnough']],
  [
    'links come',
    speaking,
    'there',
    ['standing', 'beginning'],
    ['isRelayEnough', 'isRelayYielding'],
  ],
  ['a link reaches one', speaking, 'lost', ['standing'], ['isRelayMissed']],
  ['nothing reaches anybody', speaking, 'away', ['beginning'], ['isInVain']],
  ['the server has fallen silent', cutOff, 'there', [], ['isInVain']],
  ['nobody is there', { speakers: [OWN], isMicOpen: true }, 'away', [], []],
  [
    'others speak, all with links',
    both,
    'there',
    ['steady', 'standing'],
    ['isRelayEnough', 'isRelayYielding'],
  ],
  ['others speak, on their seats', both, 'lost', [], ['isRelayMissed']],
])('what the relay is to whoever speaks: %s', (_, room, relay, links, expected) => {
  const routes = waysIn(room, relay, links);
  const flags = ['isInVain', 'isRelayEnough', 'isRelayMissed', 'isRelayYielding'] as const;
  expect(flags.filter((flag) => routes[flag])).toEqual(expected);
});
