/*
 * Runs a real `RoomConnection` against a simulated engine and a fake clock, and checks how it
 * enters, reconnects, gives up, yields to other windows and leaves. A test chooses the server's
 * reply with `engine.server`, causes an event such as `drop()` or a change of network, and then
 * advances the clock. It reads the result from the join state in the model, through `stage()`,
 * `message()` and the recorded `stages`, and from the engine's log of calls. Device, engine and
 * connection are new for each test; the model is shared and its room is reset.
 */
import { reaction, when } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type CutOff,
  cutOff,
  doorOf,
  type ExclusionReason,
  INSIDE,
  isElsewhere,
  wasInside,
} from '../../model/join_state';
import { NO_TURN } from '../../model/mic';
import { model } from '../../model/model';
import { sleep } from '../../platform/clock';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { sendPrivateMessage } from '../chat/outbox';
import { addPrivateMessage, peer } from '../chat/testing';
import { changeJoinState } from '../join_state_changes';
import { lostTurn } from '../mic/testing';
import { notifications } from '../notifications';
import { reasonText } from '../removal_text';
import { roomTexts } from '../testing';
import { RoomConnection } from './room_connection';
import type { EntryResult, Refusal, RoomEngine } from './room_stay';

const MINUTE = 60_000;

const refused = (cause: Refusal['cause'], message = ''): Refusal => ({
  kind: 'refused',
  cause,
  message,
});

const DOOR = { kind: 'at the door', message: 'In a moment', isReturning: false } as const;

/** The possible results of trying to enter. Only the first two let the user into the room or to its door. */
const ANSWERS = {
  joined: () => INSIDE,
  // Worked out when the reply arrives, because it depends on the model at that moment: a user who
  // was in the room before an outage waits at the door as a returning one.
  waiting: () => ({ ...DOOR, isReturning: wasInside(model.room.joinState) }),
  full: () => refused('temporary', 'The room is full'),
  banned: () => refused('permanent', 'You are banned in this room'),
  'no reply': () => refused('unknown'),
  'no gateway': () => refused('unreachable'),
} satisfies Record<string, () => EntryResult>;

/** Simulates the engine and the server. The test chooses how the server reacts to each attempt to enter. */
class FakeEngine implements RoomEngine {
  isConnected = false;
  /**
   * Keeps its value when the connection is lost or closed, so it means something only together
   * with `isConnected`.
   */
  isInside = false;
  /** The connection looks open, but nothing arrives over it. */
  isDead = false;
  onConnectionLost: (() => void) | null = null;
  /** How the server reacts to the next attempts to enter. 'no reply' takes 8 s to time out. */
  server: keyof typeof ANSWERS = 'joined';
  /**
   * Two tests raise this to 4 s and 12 s, so that the reply arrives during the next stay.
   */
  leaveReplyMs = 50;
  probes = 0;
  /**
   * Holds the calls in their order, so that tests can compare the whole sequence. Probes are
   * counted separately and don't appear in it.
   */
  readonly calls: string[] = [];
  /**
   * The number of the latest attempt to enter. `enterRoom` and `close` raise it, which makes an
   * attempt that is still waiting for its reply obsolete.
   */
  private generation = 0;

  get entries(): number {
    return this.count('enter');
  }

  count(call: string): number {
    return this.calls.filter((each) => each === call).length;
  }

  /**
   * Undefined without a connection, which makes `returnToRoom` enter anew. With a connection but
   * outside the room, the answer depends on whether the model has the user at the door.
   */
  joinStateIn() {
    if (!this.isConnected) return undefined;
    return this.isInside ? INSIDE : doorOf(model.room.joinState);
  }

  async enterRoom(): Promise<EntryResult> {
    this.calls.push('enter');
    this.generation += 1;
    const { generation } = this;
    // `server` is read here for the delay and again afterwards for the answer. If a test switches
    // from 'no reply' to 'joined' during the wait, the attempt still takes 8 s but then succeeds.
    await new Promise<void>((resolve) => {
      device.clock.after(this.server === 'no reply' ? 8000 : 300, resolve);
    });
    // If `close` was called 100 ms into the attempt, for example, the numbers are now 1 and 2. The
    // late reply must not open the closed connection again or change the join state.
    if (generation !== this.generation) return refused('unknown');
    const answer = ANSWERS[this.server]();
    // A refusal leaves the engine and the model as they were. Turning it into a join state is up
    // to the caller.
    if (answer.kind === 'refused') return answer;
    this.isConnected = true;
    this.isDead = false;
    this.isInside = answer.kind === 'inside';
    model.room.joinState = answer;
    return answer;
  }

  async returnToRoom(): Promise<EntryResult> {
    return this.joinStateIn() ?? this.enterRoom();
  }

  async probeConnection(): Promise<boolean> {
    this.probes += 1;
    // A probe is what reveals a dead connection: one that only looked open counts as closed from
    // here on. A lost connection stays lost.
    this.isConnected &&= !this.isDead;
    return this.isConnected;
  }

  async leaveRoom(roomNumber: string): Promise<boolean> {
    // Not logged, so that counting 'leave 7' gives only the messages that had a connection to
    // travel over.
    if (!this.isConnected) return false;
    this.calls.push(`leave ${roomNumber}`);
    await new Promise<void>((resolve) => device.clock.after(this.leaveReplyMs, resolve));
    return true;
  }

  async close(): Promise<void> {
    // Without this, an entry that is still under way would open the connection again when its
    // reply arrives.
    this.generation += 1;
    this.isConnected = false;
  }

  markPossiblyLost = () => this.calls.push('cut off');
  pullPrivateMessages = async () => {};

  async refreshPresence(): Promise<void> {
    this.calls.push('presence');
  }

  /** Simulates that a moderator opens the door. */
  letIn(): void {
    this.isInside = true;
    model.room.joinState = INSIDE;
  }

  /** Simulates a lost connection. */
  drop(): void {
    // Comes before the notification, because a listener that asks for the state right away would
    // otherwise hear that the connection still exists.
    this.isConnected = false;
    this.onConnectionLost?.();
  }
}

let device: FakePlatform;
let engine: FakeEngine;
let connection: RoomConnection;
/** All results of `stage()` since the start of the test. */
let stages: string[];
let stopWatching: () => void;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
  model.resetRoom();
  model.isAppInForeground = true;
  model.room.number = '7';
  model.ownNickname = 'Nour';
  engine = new FakeEngine();
  connection = new RoomConnection(engine);
  // Takes the random part out of the delays before reconnecting, so that the tests can rely on
  // exact times.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  stages = [];
  // Records changes only. The stage at the start is missing from the list, and a stage that stays
  // the same isn't repeated.
  stopWatching = reaction(stage, (next) => stages.push(next));
});

/** The kind of the join state. During an outage, the phase of reconnecting. */
function stage(): string {
  const { joinState } = model.room;
  // Checked before the kind, so that tests can tell a stay which continues elsewhere from other
  // ways of being kept out.
  if (isElsewhere(joinState)) return 'elsewhere';
  return joinState.kind === 'cut off' ? joinState.phase : joinState.kind;
}

/** The message that explains the state to the user. */
function message(): string {
  const { joinState } = model.room;
  // Some states carry a finished text, others a reason that has to be turned into one. States with
  // neither give an empty string.
  if ('message' in joinState) return joinState.message;
  return 'reason' in joinState && joinState.reason ? reasonText(joinState.reason) : '';
}

/**
 * Only some join states have a count. For the rest, such as being inside, this is 0.
 */
const attempts = () => (model.room.joinState as Partial<CutOff>).attempts ?? 0;

afterEach(async () => {
  stopWatching();
  // Ends whatever the test has left running. The minute that follows lets the remaining delays run
  // out, so a timer that is still pending afterwards belongs to something that didn't stop. Every
  // test checks this.
  void connection.leave('for good');
  await device.clock.advance(MINUTE);
  expect(device.clock.pending, 'timers left behind').toBe(0);
});

/** Enters the room and waits for the result. */
async function enter(): Promise<void> {
  // Not awaited, because the entry can finish only when the clock advances, which happens in the
  // next line. The 300 ms are the engine's usual reply time; with 'no reply' the attempt is still
  // running afterwards.
  void connection.enter();
  await device.clock.advance(300);
}

/** Simulates that the server doesn't let the user in, or removes them. */
function keepOut(reason: ExclusionReason): void {
  changeJoinState({ type: 'kept out', reason });
}

function reconnectLines(): number {
  return roomTexts().filter((text) => /reconnected/i.test(text)).length;
}

test('reconnects automatically after the network was lost, for example in an elevator', async () => {
  await enter();
  device.connectivity.change('none');
  engine.drop();
  await device.clock.advance(40_000);
  expect(stage()).toBe('without a network');
  device.connectivity.change('mobile');
  await device.clock.advance(1000);
  // The return of the network leads through 'waiting' to an attempt at once. It takes 300 ms, so
  // the user is inside within the second.
  expect(stages).toEqual([
    'entering',
    'inside',
    'without a network',
    'waiting',
    'trying',
    'inside',
  ]);
  expect(reconnectLines()).toBe(1);
  expect(attempts()).toBe(0);
});

test('retries an unavailable server every 15 s, up to 200 times', async () => {
  await enter();
  engine.server = 'no reply';
  engine.drop();
  await device.clock.advance(0);
  expect(stages.at(-1)).toBe('trying');
  // The first attempt starts right after the loss and times out after 8 s.
  await device.clock.advance(8000);
  expect(stages.at(-1)).toBe('waiting');
  // One round is a wait of 15 s and a timeout of 8 s, together 23 s. After the first attempt, 199
  // more rounds make 200.
  await device.clock.advance(199 * 23_000);
  expect(attempts()).toBe(200);
  expect(stage()).toBe('given up');
  await device.clock.advance(60 * MINUTE);
  // The 200 attempts and the original entry. The hour that has passed since then added none.
  expect(engine.entries).toBe(201);

  connection.retry();
  await device.clock.advance(8000);
  // Waiting instead of having given up again: a retry by the user starts a new count. The next
  // retry, during this wait, doesn't sit out the rest of the 15 s.
  expect(stage()).toBe('waiting');
  engine.server = 'joined';
  connection.retry();
  await device.clock.advance(1000);
  expect(stage()).toBe('inside');
});

test('if not even the gateway can be reached, retries quickly at first and then at the usual rate', async () => {
  await enter();
  engine.server = 'no gateway';
  engine.drop();
  await device.clock.advance(14_000);
  // The original entry and five quick attempts, each of which fails after 300 ms.
  expect(engine.entries).toBe(6);
  await device.clock.advance(5 * MINUTE);
  // At the usual rate a round takes 15.3 s, which allows about 20 attempts in 5 minutes.
  // Continuing at the quick rate would far exceed the limit.
  expect(engine.entries).toBeLessThan(6 + 22);
});

test('phones that lose the server at the same moment do not all reconnect at once', async () => {
  await enter();
  const entriesWith = async (draws: readonly number[]) => {
    const random = vi.spyOn(Math, 'random').mockReturnValue(0);
    // The first draw affects the delay before the first attempt, the second draw the delay before
    // the next one. Later draws are 0 again.
    for (const draw of draws) random.mockReturnValueOnce(draw);
    engine.server = 'no gateway';
    const before = engine.entries;
    engine.drop();
    await device.clock.advance(600);
    const soon = engine.entries - before;
    await device.clock.advance(3000);
    const later = engine.entries - before;
    engine.server = 'joined';
    // Lets the user get back in, so that the next call starts from inside the room again.
    await device.clock.advance(MINUTE);
    return [soon, later];
  };
  expect(await entriesWith([0, 0])).toEqual([1, 2]);
  // The first attempt is as early as before, but the high second draw moves the next one beyond
  // the 3.6 s observed.
  expect(await entriesWith([0, 0.99])).toEqual([1, 1]);
  // Here the first attempt itself is delayed: it isn't made within 600 ms, but within 3.6 s.
  expect(await entriesWith([0.99, 0])).toEqual([0, 1]);
});

test('restores the stay, including drafts, if the user had left only temporarily', async () => {
  const drafts = { 0: { text: 'half a sentence', reply: null } };
  await enter();
  model.room.drafts = drafts;
  void connection.leave('for now');
  await device.clock.advance(100);
  // Leaving empties the model even if it is temporary, so the drafts that appear after the next
  // entry can come only from the storage.
  expect(model.room).toMatchObject({ number: '', drafts: {} });

  model.room.number = '7';
  await enter();
  expect(model.room.drafts).toEqual(drafts);
  void connection.leave('for good');
  await device.clock.advance(100);
  // Leaving has cleared the number, and `enter` goes to the room whose number is in the model.
  model.room.number = '7';
  await enter();
  expect(model.room.drafts).toEqual({});
});

test('messages written just before leaving temporarily are kept, even if the storage is slow', async () => {
  await enter();
  engine.server = 'no reply';
  engine.drop();
  const storage = device.storage.encryptedArea('stays');
  const { write } = storage;
  vi.spyOn(storage, 'write').mockImplementation(async (key, value) => {
    // 'two' is written 100 ms after 'one' and the user leaves at once, so both fall well within
    // the 3 s that a single write takes.
    await sleep(device.clock, 3000);
    await write.call(storage, key, value);
  });
  writePrivately('one');
  await device.clock.advance(100);
  writePrivately('two');
  void connection.leave('for now');
  // Advances in small steps until leaving has finished, because its duration depends on the slow
  // storage.
  while (stage() !== 'outside') await device.clock.advance(100);

  engine.server = 'joined';
  model.room.number = '7';
  await enter();
  expect(deliveries()).toEqual([{ state: 'waiting' }, { state: 'waiting' }]);
});

test('without a network, does not try to connect, but gives up after the same time as usual', async () => {
  await enter();
  device.connectivity.change('none');
  await device.clock.advance(60 * MINUTE);
  expect(stage()).toBe('given up');
  // The one entry is from before the outage. Time without a network counts towards giving up
  // although nothing is sent.
  expect(engine.entries).toBe(1);
});

test('without a network, the connection counts as possibly lost, and is checked when the network returns', async () => {
  await enter();
  device.connectivity.change('none');
  // The engine still has its connection here. It is marked as doubtful at once, but a probe would
  // be pointless without a network.
  expect([engine.count('cut off'), engine.probes]).toEqual([1, 0]);
  await device.clock.advance(1000);
  device.connectivity.change('wifi');
  await device.clock.advance(1000);
  expect([engine.count('cut off'), engine.probes]).toEqual([1, 1]);
});

test('a flapping network neither uses up the retry limit nor floods the server', async () => {
  await enter();
  engine.server = 'full';
  engine.drop();
  for (let second = 0; second < 300; second++) {
    // The network disappears in even seconds and returns in odd ones, which makes 150 returns in 5
    // minutes.
    device.connectivity.change(second % 2 ? 'wifi' : 'none');
    await device.clock.advance(1000);
  }
  expect(engine.entries).toBeGreaterThan(20);
  // The original entry and at most 100 more in 300 s, so on average no more than one every 3 s,
  // although the network returns every 2 s.
  expect(engine.entries).toBeLessThanOrEqual(101);
  // The usual pace of one attempt per 15 s gives 20 in 300 s. The additional entries that the
  // returning network causes must not bring the user closer to giving up.
  expect(attempts()).toBeLessThanOrEqual(21);
});

test('waits longer before rejoining each time the server drops the user, until they have stayed for a while', async () => {
  await enter();
  const secondsOutside = async () => {
    // The connection itself survives; only the server's idea of who is in the room has changed.
    engine.isInside = false;
    changeJoinState({ type: 'connection lost', phase: 'trying' });
    const start = device.clock.now();
    while (stage() !== 'inside') await device.clock.advance(100);
    // Rounding down removes the 300 ms that the entry itself takes.
    return Math.floor((device.clock.now() - start) / 1000);
  };
  const times: number[] = [];
  for (let i = 0; i < 7; i++) times.push(await secondsOutside());
  // After an immediate first return, the wait starts at 3 s and doubles each time. The last one
  // would be 96 s but is limited to 60 s.
  expect(times).toEqual([0, 3, 6, 12, 24, 48, 60]);
  await device.clock.advance(6 * MINUTE);
  // Six minutes inside were long enough to start again without a wait.
  expect(await secondsOutside()).toBe(0);
});

test('retries immediately if the network has changed during a failed attempt', async () => {
  await enter();
  engine.server = 'no reply';
  engine.drop();
  await device.clock.advance(4000);
  device.connectivity.change('mobile');
  // The running attempt is not interrupted, so there are still only the original entry and this
  // one.
  expect(engine.entries).toBe(2);
  await device.clock.advance(4000);
  // The attempt has failed after 8 s. Without the change of network, the next one would have
  // followed only after another 15 s.
  expect(engine.entries).toBe(3);
});

test('each outage starts a new count of attempts, and adds its own line to the chat', async () => {
  await enter();
  for (const outage of [1, 2]) {
    engine.drop();
    await device.clock.advance(20_000);
    expect(stage()).toBe('inside');
    expect(reconnectLines()).toBe(outage);
    expect(attempts()).toBe(0);
  }
});

test('also reconnects a user who was admitted at the door', async () => {
  engine.server = 'waiting';
  await enter();
  expect(stage()).toBe('at the door');
  expect(message()).toBe(DOOR.message);
  await device.clock.advance(MINUTE);
  engine.letIn();
  expect(stage()).toBe('inside');
  engine.server = 'joined';
  engine.drop();
  await device.clock.advance(300);
  expect(stages.slice(-2)).toEqual(['trying', 'inside']);
});

test('knocks again if the connection was lost while the user waited at the door', async () => {
  engine.server = 'waiting';
  await enter();
  engine.server = 'no gateway';
  engine.drop();
  await device.clock.advance(1000);
  engine.server = 'waiting';
  await device.clock.advance(4000);
  // The three entries are the original one, the one that found no gateway, and the one that
  // reached the door again.
  expect([stage(), engine.entries]).toEqual(['at the door', 3]);
  engine.letIn();
  expect(stage()).toBe('inside');
  // The user had never been inside before the outage, so for the chat this is a first entry and
  // not a reconnect.
  expect(reconnectLines()).toBe(0);
});

test('immediately shows the user that they were rejected at the door', async () => {
  engine.server = 'waiting';
  await enter();
  keepOut({ why: 'refused', message: 'Not today' });
  expect([stage(), message()]).toEqual(['outside', 'Not today']);
});

test('a reconnecting user knocks again if the door request expires', async () => {
  await enter();
  engine.server = 'waiting';
  engine.drop();
  await device.clock.advance(1000);
  engine.drop();
  // Puts the model in the state that follows an expired request: cut off from the room, and no
  // longer waiting at its door.
  model.room.joinState = cutOff(INSIDE);
  await device.clock.advance(5000);
  expect(stage()).toBe('at the door');
  expect(engine.entries).toBe(3);
});

test('stops retrying while a reconnecting user waits at the door, and reports the reconnect once they are let in', async () => {
  await enter();
  engine.server = 'waiting';
  engine.drop();
  await device.clock.advance(5 * MINUTE);
  expect(stage()).toBe('at the door');
  // Reaching the door ends the retries: in 5 minutes there was only the attempt that led there.
  expect(engine.entries).toBe(2);
  expect(reconnectLines()).toBe(0);
  engine.letIn();
  expect(stage()).toBe('inside');
  expect(reconnectLines()).toBe(1);
});

test('tells a reconnecting user that the room is full, and retries until there is a free place', async () => {
  await enter();
  engine.server = 'full';
  engine.drop();
  await device.clock.advance(300);
  expect([stage(), message()]).toEqual(['waiting', 'The room is full']);
  engine.server = 'joined';
  // The next attempt comes after 15 s and takes 300 ms, so 16 s are enough.
  await device.clock.advance(16_000);
  expect([stage(), message()]).toEqual(['inside', '']);
});

test('shows a ban that happened during an outage, and stops retrying', async () => {
  await enter();
  engine.server = 'banned';
  engine.drop();
  await device.clock.advance(60 * MINUTE);
  expect(stage()).toBe('out');
  expect(message()).toBe('You are banned in this room');
  // The original entry and the attempt that met the ban. The rest of the hour brings no other.
  expect(engine.entries).toBe(2);
});

function writePrivately(text: string): void {
  // The text also serves as the id that the line and the sent message have in common, so a test
  // must use a different text for each message.
  addPrivateMessage(peer('Sara', 8), { clientId: text, delivery: { state: 'waiting' } });
  sendPrivateMessage({ roomNo: '7', text, clientMsgId: text });
}
const deliveries = () =>
  model.room.privateLines.rows.map((line) => 'delivery' in line && line.delivery);

test('messages written during an outage stay queued if the user continues in another page', async () => {
  await enter();
  engine.server = 'no reply';
  engine.drop();
  writePrivately('before');
  keepOut({ why: 'elsewhere' });
  await device.clock.advance(MINUTE);
  // Still waiting and not failed, in contrast to the next test, where the stay ends for good.
  expect(deliveries()).toEqual([{ state: 'waiting' }]);
});

test('messages written during an outage fail once the app stops retrying', async () => {
  await enter();
  engine.server = 'banned';
  engine.drop();
  writePrivately('before');
  expect(deliveries()).toEqual([{ state: 'waiting' }]);
  await device.clock.advance(MINUTE);
  // The clock doesn't advance after this, so a message written once the retries have ended has to
  // fail immediately.
  writePrivately('after');
  const reason = 'You are banned in this room';
  expect(deliveries()).toEqual([
    { state: 'failed', reason },
    { state: 'failed', reason },
  ]);
});

test.each([
  ['the user has selected a room without entering it', async () => {}],
  [
    'the server has rejected the user',
    async () => {
      engine.server = 'banned';
      await enter();
      expect(message()).toBe('You are banned in this room');
      // From now on an attempt would succeed, so the ban is no longer what keeps the user out.
      engine.server = 'joined';
    },
  ],
  [
    'the user was kicked',
    async () => {
      await enter();
      keepOut({ why: 'kicked' });
      engine.drop();
    },
  ],
  [
    'a newer session has taken over the name',
    async () => {
      await enter();
      keepOut({ why: 'elsewhere' });
    },
  ],
  [
    'another window has taken over the stay',
    async () => {
      await enter();
      device.instanceLocks.loseAll();
    },
  ],
  [
    'the user has canceled the entry',
    async () => {
      void connection.enter();
      // Called before the server has replied to the entry.
      void connection.cancelEntry();
    },
  ],
  [
    'the user has left',
    async () => {
      await enter();
      void connection.cancelEntry();
    },
  ],
])('never enters a room automatically after %s', async (_, act) => {
  await act();
  await device.clock.advance(0);
  // Counted only now, because most of the cases enter the room themselves first.
  const { entries } = engine;
  // Goes through the events that make a connection in use reconnect or refresh: the network
  // returns, the app comes to the foreground, and the member list is requested by force.
  device.connectivity.change('none');
  model.isAppInForeground = false;
  await device.clock.advance(MINUTE);
  device.connectivity.change('wifi');
  model.isAppInForeground = true;
  void connection.syncPresence(true);
  await device.clock.advance(MINUTE);
  expect(engine.entries).toBe(entries);
});

test.each([
  ['a reload', async () => connection.rejoin()],
  [
    'taking the stay over from another page',
    async () => {
      await enter();
      device.instanceLocks.loseAll();
      await device.clock.advance(0);
      engine.server = 'no reply';
      void connection.rejoin();
    },
  ],
  [
    'a retry after a rejection',
    async () => {
      await enter();
      engine.server = 'banned';
      engine.drop();
      await device.clock.advance(300);
      engine.server = 'no reply';
      connection.retry();
    },
  ],
])('keeps retrying after %s if the server does not reply', async (_, comeBack) => {
  engine.server = 'no reply';
  void comeBack();
  await device.clock.advance(MINUTE);
  expect(stage()).toMatch(/trying|waiting/);
  engine.server = 'joined';
  // Enough in both stages: a running attempt ends within 8 s and then gets the new answer, and a
  // waiting one starts within 15 s and takes 300 ms.
  await device.clock.advance(25_000);
  expect(stage()).toBe('inside');
});

test('after a reload, tells a banned user that they are banned', async () => {
  engine.server = 'banned';
  void connection.rejoin();
  await device.clock.advance(300);
  expect(stage()).toBe('out');
  expect(message()).toBe('You are banned in this room');
});

test('if another tab has taken over the room, the page says so for as long as that tab has the room open', async () => {
  await enter();
  device.instanceLocks.loseAll();
  await device.clock.advance(MINUTE);
  expect(message()).toMatch(/another tab or window/);
  // In the background it stops checking, so that the phone can sleep.
  model.isAppInForeground = false;
  await device.clock.advance(MINUTE);
  // No timer at all may remain in the background, including the one that checks on the other tab.
  expect(device.clock.pending).toBe(0);
  model.isAppInForeground = true;
  // Simulates that the other tab was closed. The lock is free, but nothing tells this page so; it
  // has to find out by checking.
  device.instanceLocks.heldElsewhere.clear();
  await device.clock.advance(10_000);
  // The message disappears, but the page doesn't go back in by itself. That takes the `retry`
  // below.
  expect([stage(), message()]).toEqual(['elsewhere', '']);
  connection.retry();
  await device.clock.advance(300);
  expect(stage()).toBe('inside');
});

test('a nickname is active in only one window at a time, and the user can choose which', async () => {
  // The lock is named after the normalized nickname, 'nour' for 'Nour', and not after the room.
  device.instanceLocks.heldElsewhere.add('room of nour');
  await enter();
  // The lock is checked before the server is contacted, so there is no entry at all.
  expect([stage(), engine.entries]).toEqual(['elsewhere', 0]);
  expect(message()).toMatch(/another tab or window/);
  // In contrast to `enter`, this takes the lock even though another window holds it.
  void connection.rejoin();
  await device.clock.advance(300);
  expect(stage()).toBe('inside');

  device.instanceLocks.loseAll();
  // Checked without advancing the clock: the connection must be closed at once, so that two pages
  // don't use the nickname together.
  expect([stage(), engine.isConnected]).toEqual(['elsewhere', false]);
  void connection.rejoin();
  await device.clock.advance(300);
  expect(stages.slice(-3)).toEqual(['elsewhere', 'returning', 'inside']);

  // The other page takes the stay back before this one has rejoined. After a reload, this page would rejoin.
  device.instanceLocks.loseAll();
  void connection.rejoin();
  // Less than the 300 ms that the reply takes, so the entry is still under way when the lock is
  // lost again.
  await device.clock.advance(100);
  expect((await device.storage.openForTab('room')).keys).toEqual(['place']);
  device.instanceLocks.loseAll();
  await device.clock.advance(1000);
  // The reply to the interrupted entry would have arrived by now and must not have brought the
  // user back in.
  expect([stage(), engine.isConnected]).toEqual(['elsewhere', false]);
  void connection.rejoin();
  await device.clock.advance(300);

  // A page that was suspended is notified by the server before it notices the other page.
  model.room.ownTurn = lostTurn();
  keepOut({ why: 'elsewhere' });
  // The turn at the mic has ended, so that a user who continues here later isn't heard unexpectedly.
  expect(model.room.ownTurn).toBe(NO_TURN);
  expect(message()).toMatch(/another device/);
  // The server's notice spoke of another device. The loss of the lock shows that it is a page on
  // this one, so the text becomes more precise.
  device.instanceLocks.loseAll({ byForce: true });
  expect(message()).toMatch(/another tab or window/);
  void connection.rejoin();
  await device.clock.advance(300);
  void connection.leave('for good');
  await device.clock.advance(100);
  // Leaving releases the lock, so that another window can enter under this nickname.
  expect(device.instanceLocks.heldHere.size).toBe(0);
});

test.each([
  [
    'another device has taken over the name',
    () => {
      keepOut({ why: 'elsewhere' });
    },
    0,
  ],
  [
    'a moderator has removed the user',
    () => {
      keepOut({ why: 'kicked' });
    },
    0,
  ],
  ['another page has taken over the stay', () => device.instanceLocks.loseAll(), 1],
  [
    'another page has taken over the stay, and was then killed by the system',
    () => {
      device.instanceLocks.loseAll();
      // The lock is free again, but the saved stay still counts as the other page's and is kept.
      device.instanceLocks.heldElsewhere.clear();
    },
    1,
  ],
])(
  'leaving deletes the saved stay, unless another page has taken it over: %s',
  async (_, loseStay, remaining) => {
    await enter();
    const { keys } = device.storage.encryptedArea('stays');
    // Entering has saved the stay, so there is something that leaving could delete.
    expect(keys).toHaveLength(1);
    await notifications.show({ tag: 'mention', title: 'Sara', body: 'Nour!', data: {} });
    loseStay();
    await device.clock.advance(100);
    void connection.leave('for good');
    await device.clock.advance(100);
    expect(device.storage.encryptedArea('stays').keys).toHaveLength(remaining);
    // Notifications share the fate of the saved stay: they are cleared with it, or left to the
    // page that has taken it over.
    expect(device.notifications.tray).toHaveLength(remaining);
  },
);

test('a ban that the app discovers when it reconnects ends the stay', async () => {
  await enter();
  engine.server = 'banned';
  engine.drop();
  await device.clock.advance(1000);
  expect(stage()).toBe('out');
});

test('canceling an entry closes its connection immediately, but not the connection of the next entry', async () => {
  engine.leaveReplyMs = 12_000;
  engine.server = 'waiting';
  await enter();
  void connection.cancelEntry();
  // Checked before the clock advances: the user is outside at once, although the reply to leaving
  // takes another 12 s.
  expect([stage(), engine.count('leave 7')]).toEqual(['outside', 1]);
  engine.server = 'joined';
  await enter();
  // The reply to the canceled entry's leave arrives within this minute, in the middle of the new
  // stay.
  await device.clock.advance(MINUTE);
  expect(stage()).toBe('inside');
  expect(model.room.number).toBe('7');
});

test('ends everything that belongs to the stay, such as a call, before telling the server that the user leaves', async () => {
  await enter();
  when(
    () => !model.room.isStaying,
    () => engine.calls.push('call ended'),
  );
  void connection.leave('for good');
  await device.clock.advance(100);
  expect(engine.calls).toEqual(['enter', 'call ended', 'leave 7']);
});

test('a late reply to leaving the room does not end the next stay', async () => {
  await enter();
  engine.leaveReplyMs = 4000;
  void connection.leave('for good');
  // The reply takes 4 s, so the new entry begins while the old stay is still being left.
  await device.clock.advance(1000);
  await enter();
  await device.clock.advance(MINUTE);
  expect(stage()).toBe('inside');
  // Finishing the old stay late must not clear the number either, which now belongs to the new
  // one.
  expect(model.room.number).toBe('7');
});

test('leaving during an outage reconnects briefly to tell the server', async () => {
  await enter();
  engine.server = 'no reply';
  engine.drop();
  // The first attempt has failed after 8 s, and the next would start only 15 s later. Leaving
  // doesn't wait for it.
  await device.clock.advance(10_000);
  engine.server = 'joined';
  void connection.leave('for good');
  await device.clock.advance(1000);
  expect(engine.count('leave 7')).toBe(1);
  expect(stage()).toBe('outside');
  expect(engine.isConnected).toBe(false);
  expect(model.room.number).toBe('');
});

test('a reconnecting user can leave while waiting at the door', async () => {
  await enter();
  engine.server = 'waiting';
  engine.drop();
  await device.clock.advance(1000);
  expect(stage()).toBe('at the door');
  engine.server = 'no reply';
  engine.drop();
  void connection.leave('for good');
  // Not 'outside' yet, as after canceling a first entry: this user was in the room before, so the
  // server still has to be told.
  expect(stage()).toBe('leaving');
});

test('leaving takes at most 5 s', async () => {
  await enter();
  engine.server = 'no reply';
  engine.drop();
  void connection.leave('for good');
  // The attempt to reconnect would take 8 s to time out, so the limit ends the stay before it
  // does.
  await device.clock.advance(5000);
  expect(stage()).toBe('outside');
});

test('keeps the connection in the background, and reconnects immediately if it was lost there', async () => {
  await enter();
  model.isAppInForeground = false;
  await device.clock.advance(5 * MINUTE);
  expect(engine.calls).toEqual(['enter']);
  model.isAppInForeground = true;
  await device.clock.advance(0);
  // Nothing was requested during the 5 minutes in the background. The return to the foreground
  // refreshes the member list once.
  expect(engine.calls).toEqual(['enter', 'presence']);

  model.isAppInForeground = false;
  engine.server = 'no reply';
  engine.drop();
  await device.clock.advance(10_000);
  expect(stage()).toBe('waiting');
  engine.server = 'joined';
  model.isAppInForeground = true;
  // Exactly one reply time, so this succeeds only if the return to the foreground starts an
  // attempt without any wait.
  await device.clock.advance(300);
  expect(stage()).toBe('inside');
});

test('switching networks does not count as an outage if the connection survives', async () => {
  await enter();
  device.connectivity.change('mobile');
  await device.clock.advance(MINUTE);
  expect(stages).toEqual(['entering', 'inside']);
  expect(engine.count('presence')).toBe(1);
});

test('a dead connection that looks open does not count as a successful reconnect', async () => {
  await enter();
  engine.isDead = true;
  // Calls the listener directly instead of using `drop()`, so that the engine still claims to be
  // connected. Relying on that claim would give 'inside' without a second entry.
  engine.onConnectionLost?.();
  await device.clock.advance(300);
  expect([stage(), engine.entries]).toEqual(['inside', 2]);
});

test('member lists are not requested twice in quick succession unless forced', async () => {
  await enter();
  await connection.syncPresence();
  await device.clock.advance(1000);
  // Only 1 s after the previous request, so it is skipped.
  await connection.syncPresence();
  expect(engine.count('presence')).toBe(1);
  await connection.syncPresence(true);
  expect(engine.count('presence')).toBe(2);
});
