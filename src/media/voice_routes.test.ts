/*
 * Checks which connection carries each voice, using two tables of cases that share `routesFor`.
 * This helper completes an otherwise empty room, translates the relay's state, adds up to two
 * links and passes everything to `chooseVoiceRoutes`. The first table looks at what the user
 * hears: the relay, links and seats. The second looks at the flags that tell whether the user is
 * heard and what the relay is needed for.
 */
import { expect, test } from 'vitest';
import {
  chooseVoiceRoutes,
  type LinkState,
  NO_PARTICIPANTS,
  type RelayState,
  type VoiceParticipants,
  type VoiceRoutes,
} from './voice_routes';

const OWN = 1;
const OMAR = 2;
const MONA = 3;
/**
 * `routesFor` creates no link for this id, so its voice counts as one that only the relay can
 * deliver.
 */
const STRANGER = 0;

/**
 * The empty seats check that numbering keeps the gaps: index 0 is seat 1, and index 2 is seat 3.
 */
const twoSpeakers = { speakers: [OMAR, MONA], seats: [OMAR, null, MONA, null] };
const withCall = { ...twoSpeakers, heardInCall: OMAR };

/** The states of Omar's and Mona's links. */
type Links = readonly [LinkState?, LinkState?];

function routesFor(
  room: Partial<VoiceParticipants>,
  relay: RelayState | 'playing',
  [omar, mona]: Links,
): VoiceRoutes {
  // `playing` isn't a `RelayState` but a shorthand for a relay that is available and sending audio
  // right now.
  const isRelayPlaying = relay === 'playing';
  const means = { relay: isRelayPlaying ? 'available' : relay, isRelayPlaying } as const;
  const links = new Map([
    [OMAR, omar ?? 'lost'],
    [MONA, mona ?? 'lost'],
  ]);
  return chooseVoiceRoutes({ ...NO_PARTICIPANTS, ownNameId: OWN, ...room }, means, links);
}

// The last three columns are `isRelayHeard`, `linkedSpeakers` and `seats`. For example, with a
// `silent` relay and a steady link only to Omar, he is heard over the link, while Mona falls back
// to seat 3.
test.each<
  [string, Partial<VoiceParticipants>, RelayState | 'playing', Links, boolean, number[], number[]]
>([
  ['nobody speaks', {}, 'available', [], true, [], []],
  ['there are no links', twoSpeakers, 'playing', [], true, [], []],
  [
    'all speakers have a link',
    twoSpeakers,
    'playing',
    ['steady', 'steady'],
    false,
    [OMAR, MONA],
    [],
  ],
  [
    'one speaker can be heard only over the relay',
    twoSpeakers,
    'playing',
    ['steady', 'connected'],
    true,
    [],
    [],
  ],
  ['the relay sends nothing', twoSpeakers, 'available', ['steady', 'connected'], true, [OMAR], []],
  [
    'one speaker is missing from the member list',
    { speakers: [OMAR, STRANGER] },
    'playing',
    ['steady'],
    true,
    [],
    [],
  ],
  ['the relay has never sent anything', twoSpeakers, 'silent', ['steady'], true, [OMAR], [3]],
  ['the relay is lost', twoSpeakers, 'lost', [], true, [], [1, 3]],
  [
    'the room is muted',
    { ...twoSpeakers, isSoundMuted: true },
    'unavailable',
    ['steady'],
    true,
    [],
    [],
  ],
  ['one speaker is heard in a private call', withCall, 'unavailable', [], true, [], [3]],
  [
    'the relay would only repeat the voice from a private call',
    { ...withCall, mutedSpeakers: [MONA] },
    'available',
    [],
    false,
    [],
    [],
  ],
])(
  'chooses the right way to play each voice if %s',
  (_, room, relay, links, isRelayHeard, linked, seats) => {
    expect(routesFor(room, relay, links)).toMatchObject({
      isRelayHeard,
      linkedSpeakers: linked,
      seats,
    });
  },
);

/**
 * The user is among the speakers, so the listener Mona counts as a partner too, not only Omar.
 */
const speaking = { speakers: [OWN, OMAR], listeners: [MONA], isMicOpen: true };
const withSilentServer = { ...speaking, isServerSilent: true };

test.each<[string, Partial<VoiceParticipants>, RelayState, Links, (keyof VoiceRoutes)[]]>([
  ['one listener has no link', speaking, 'available', ['connected'], ['isRelaySufficient']],
  [
    'all links are connected or connecting',
    speaking,
    'available',
    ['connected', 'connecting'],
    ['isRelaySufficient', 'isRelayYielding'],
  ],
  [
    'the relay is lost, but one link is connected',
    speaking,
    'lost',
    ['connected'],
    ['isLostRelayNeeded'],
  ],
  ['nobody can hear the user', speaking, 'unavailable', ['connecting'], ['isUserUnheard']],
  ['the server has fallen silent', withSilentServer, 'available', [], ['isUserUnheard']],
  ['the user is alone', { speakers: [OWN], isMicOpen: true }, 'unavailable', [], []],
  [
    'all other speakers have links',
    twoSpeakers,
    'available',
    ['steady', 'connected'],
    ['isRelaySufficient', 'isRelayYielding'],
  ],
  ['the other speakers are heard over their seats', twoSpeakers, 'lost', [], ['isLostRelayNeeded']],
])(
  'reports whether the user is heard and whether the relay is needed if %s',
  (_, room, relay, links, expected) => {
    const routes = routesFor(room, relay, links);
    const flags = [
      'isUserUnheard',
      'isRelaySufficient',
      'isLostRelayNeeded',
      'isRelayYielding',
    ] as const;
    // `filter` keeps the order of `flags`, so the expected names must be in that order. A flag
    // that isn't expected must be false.
    expect(flags.filter((flag) => routes[flag])).toEqual(expected);
  },
);
