import { reaction, when } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type CutOff,
  cutOff,
  doorOf,
  INSIDE,
  isElsewhere,
  type Reason,
  wasInside,
} from '../../model/join_state';
import { NO_TURN } from '../../model/mic';
import { model } from '../../model/model';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { sendPrivateMessage } from '../chat/outbox';
import { peer, write } from '../chat/testing';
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

const DOOR = { kind: 'at the door', words: 'In a moment', isBack: false } as const;

/** What the server says; only the first two have the user somewhere. */
const ANSWERS = {
  joined: () => INSIDE,
  waiting: () => ({ ...DOOR, isBack: wasInside(model.room.joinState) }),
  full: () => refused('temporary', 'The room is full'),
  banned: () => refused('permanent', 'You are banned in this room'),
  'no reply': () => refused('unknown'),
  'no gateway': () => refused('unreachable'),
} satisfies Record<string, () => EntryResult>;

/** The engine and its server: the test decides what becomes of each entry. */
class FakeEngine implements RoomEngine {
  isConnected = false;
  isInside = false;
  /** The connection looks open, and nothing comes over it. */
  isDead = false;
  onConnectionLost: (() => void) | null = null;
  /** What the server says to the next entries; `unreachable` takes 8 s to show. */
  server: keyof typeof ANSWERS = 'joined';
  leaveReplyMs = 50;
  probes = 0;
  readonly calls: string[] = [];
  private generation = 0;

  get entries(): number {
    return this.count('enter');
  }

  count(call: string): number {
    return this.calls.filter((each) => each === call).length;
  }

  joinStateIn() {
    if (!this.isConnected) return undefined;
    return this.isInside ? INSIDE : doorOf(model.room.joinState);
  }

  async enterRoom(): Promise<EntryResult> {
    this.calls.push('enter');
    this.generation += 1;
    const { generation } = this;
    await new Promise<void>((resolve) => {
      device.clock.after(this.server === 'no reply' ? 8000 : 300, resolve);
    });
    if (generation !== this.generation) return refused('unknown');
    const answer = ANSWERS[this.server]();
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
    this.isConnected &&= !this.isDead;
    return this.isConnected;
  }

  async leaveRoom(roomNumber: string): Promise<boolean> {
    if (!this.isConnected) return false;
    this.calls.push(`leave ${roomNumber}`);
    await new Promise<void>((resolve) => device.clock.after(this.leaveReplyMs, resolve));
    return true;
  }

  async close(): Promise<void> {
    this.generation += 1;
    this.isConnected = false;
  }

  cutOff = () => this.calls.push('cut off');
  pullPrivateMessages = async () => {};

  async refreshPresence(): Promise<void> {
    this.calls.push('presence');
  }

  /** The door opens. */
  letIn(): void {
    this.isInside = true;
    model.room.joinState = INSIDE;
  }

  /** The connection breaks. */
  drop(): void {
    this.isConnected = false;
    this.onConnectionLost?.();
  }
}

let device: FakePlatform;
let engine: FakeEngine;
let connection: RoomConnection;
/** Where the user has stood, one after the other. */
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
  vi.spyOn(Math, 'random').mockReturnValue(0);
  stages = [];
  stopWatching = reaction(stage, (next) => stages.push(next));
});

/** Where the user stands, in an outage with what becomes of it. */
function stage(): string {
  const { joinState } = model.room;
  if (isElsewhere(joinState)) return 'elsewhere';
  return joinState.kind === 'cut off' ? joinState.now : joinState.kind;
}

/** What the user reads about it. */
function words(): string {
  const { joinState } = model.room;
  if ('words' in joinState) return joinState.words;
  return 'reason' in joinState && joinState.reason ? reasonText(joinState.reason) : '';
}

const attempts = () => (model.room.joinState as Partial<CutOff>).attempts ?? 0;

afterEach(async () => {
  stopWatching();
  void connection.leave('for good');
  await device.clock.advance(MINUTE);
  expect(device.clock.pending, 'timers left behind').toBe(0);
});

/** Enters and waits for the outcome, which the next assertions are about. */
async function enter(): Promise<void> {
  void connection.enter();
  await device.clock.advance(300);
}

/** The server says so. */
function keepOut(reason: Reason): void {
  changeJoinState({ type: 'kept out', reason });
}

function reconnectLines(): number {
  return roomTexts().filter((text) => /reconnected/i.test(text)).length;
}

test('In a lift the connection is lost, and comes back by itself', async () => {
  await enter();
  device.connectivity.change('none');
  engine.drop();
  await device.clock.advance(40_000);
  expect(stage()).toBe('without a network');
  device.connectivity.change('mobile');
  await device.clock.advance(1000);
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

test('A server that is away is tried again every 15 s, 200 times and no more', async () => {
  await enter();
  engine.server = 'no reply';
  engine.drop();
  await device.clock.advance(0);
  expect(stages.at(-1)).toBe('trying');
  await device.clock.advance(8000);
  expect(stages.at(-1)).toBe('waiting');
  await device.clock.advance(199 * 23_000);
  expect(attempts()).toBe(200);
  expect(stage()).toBe('given up');
  await device.clock.advance(60 * MINUTE);
  expect(engine.entries).toBe(201);

  connection.retry();
  await device.clock.advance(8000);
  expect(stage()).toBe('waiting');
  engine.server = 'joined';
  connection.retry();
  await device.clock.advance(1000);
  expect(stage()).toBe('inside');
});

test('A phone that gets through to nobody tries a few times in short order, then at the usual pace', async () => {
  await enter();
  engine.server = 'no gateway';
  engine.drop();
  await device.clock.advance(14_000);
  expect(engine.entries).toBe(6);
  await device.clock.advance(5 * MINUTE);
  expect(engine.entries).toBeLessThan(6 + 22);
});

test("Phones that lose a server at once don't come back in step, now or later", async () => {
  await enter();
  const entriesWith = async (draws: readonly number[]) => {
    const random = vi.spyOn(Math, 'random').mockReturnValue(0);
    for (const draw of draws) random.mockReturnValueOnce(draw);
    engine.server = 'no gateway';
    const before = engine.entries;
    engine.drop();
    await device.clock.advance(600);
    const soon = engine.entries - before;
    await device.clock.advance(3000);
    const later = engine.entries - before;
    engine.server = 'joined';
    await device.clock.advance(MINUTE);
    return [soon, later];
  };
  expect(await entriesWith([0, 0])).toEqual([1, 2]);
  expect(await entriesWith([0, 0.99])).toEqual([1, 1]);
  expect(await entriesWith([0.99, 0])).toEqual([0, 1]);
});

test('What the user has in the room is there again after they have left for now, also what they have just written', async () => {
  const drafts = { 0: { text: 'half a sentence', reply: null } };
  await enter();
  model.room.drafts = drafts;
  void connection.leave('for now');
  await device.clock.advance(100);
  expect(model.room).toMatchObject({ number: '', drafts: {} });

  model.room.number = '7';
  await enter();
  expect(model.room.drafts).toEqual(drafts);
  void connection.leave('for good');
  await device.clock.advance(100);
  model.room.number = '7';
  await enter();
  expect(model.room.drafts).toEqual({});
});

test('An hour without any network ends the same way, without one connection tried', async () => {
  await enter();
  device.connectivity.change('none');
  await device.clock.advance(60 * MINUTE);
  expect(stage()).toBe('given up');
  expect(engine.entries).toBe(1);
});

test('A connection is cut off without a network, and found again with the next', async () => {
  await enter();
  device.connectivity.change('none');
  expect([engine.count('cut off'), engine.probes]).toEqual([1, 0]);
  await device.clock.advance(1000);
  device.connectivity.change('wifi');
  await device.clock.advance(1000);
  expect([engine.count('cut off'), engine.probes]).toEqual([1, 1]);
});

test('A network that comes and goes uses up no attempts and storms no server', async () => {
  await enter();
  engine.server = 'full';
  engine.drop();
  for (let second = 0; second < 300; second++) {
    device.connectivity.change(second % 2 ? 'wifi' : 'none');
    await device.clock.advance(1000);
  }
  expect(engine.entries).toBeGreaterThan(20);
  expect(engine.entries).toBeLessThanOrEqual(101);
  expect(attempts()).toBeLessThanOrEqual(21);
});

test('Who is put out again and again while the connection stands comes back ever later, until a visit lasts', async () => {
  await enter();
  const secondsOutside = async () => {
    engine.isInside = false;
    changeJoinState({ type: 'connection lost', now: 'trying' });
    const start = device.clock.now();
    while (stage() !== 'inside') await device.clock.advance(100);
    return Math.floor((device.clock.now() - start) / 1000);
  };
  const times: number[] = [];
  for (let i = 0; i < 7; i++) times.push(await secondsOutside());
  expect(times).toEqual([0, 3, 6, 12, 24, 48, 60]);
  await device.clock.advance(6 * MINUTE);
  expect(await secondsOutside()).toBe(0);
});

test('An attempt over a network that is gone is followed at once by one over the next', async () => {
  await enter();
  engine.server = 'no reply';
  engine.drop();
  await device.clock.advance(4000);
  device.connectivity.change('mobile');
  expect(engine.entries).toBe(2);
  await device.clock.advance(4000);
  expect(engine.entries).toBe(3);
});

test('Each outage has its own count and its own line', async () => {
  await enter();
  for (const outage of [1, 2]) {
    engine.drop();
    await device.clock.advance(20_000);
    expect(stage()).toBe('inside');
    expect(reconnectLines()).toBe(outage);
    expect(attempts()).toBe(0);
  }
});

test('Who is let in at the door is looked after like everybody else', async () => {
  engine.server = 'waiting';
  await enter();
  expect(stage()).toBe('at the door');
  expect(words()).toBe(DOOR.words);
  await device.clock.advance(MINUTE);
  engine.letIn();
  expect(stage()).toBe('inside');
  engine.server = 'joined';
  engine.drop();
  await device.clock.advance(300);
  expect(stages.slice(-2)).toEqual(['trying', 'inside']);
});

test('Whoever waits at the door knocks again after a cut', async () => {
  engine.server = 'waiting';
  await enter();
  engine.server = 'no gateway';
  engine.drop();
  await device.clock.advance(1000);
  engine.server = 'waiting';
  await device.clock.advance(4000);
  expect([stage(), engine.entries]).toEqual(['at the door', 3]);
  engine.letIn();
  expect(stage()).toBe('inside');
  expect(reconnectLines()).toBe(0);
});

test('Who is rejected at the door is told so at once', async () => {
  engine.server = 'waiting';
  await enter();
  keepOut({ why: 'refused', words: 'Not today' });
  expect([stage(), words()]).toEqual(['outside', 'Not today']);
});

test('Whom the door holds on the way back knocks again where nobody answers', async () => {
  await enter();
  engine.server = 'waiting';
  engine.drop();
  await device.clock.advance(1000);
  engine.drop();
  model.room.joinState = cutOff(INSIDE);
  await device.clock.advance(5000);
  expect(stage()).toBe('at the door');
  expect(engine.entries).toBe(3);
});

test('A door that holds who comes back ends the attempts; being let in ends the outage', async () => {
  await enter();
  engine.server = 'waiting';
  engine.drop();
  await device.clock.advance(5 * MINUTE);
  expect(stage()).toBe('at the door');
  expect(engine.entries).toBe(2);
  expect(reconnectLines()).toBe(0);
  engine.letIn();
  expect(stage()).toBe('inside');
  expect(reconnectLines()).toBe(1);
});

test('Who finds the room full on the way back reads so, and is in as soon as there is a place', async () => {
  await enter();
  engine.server = 'full';
  engine.drop();
  await device.clock.advance(300);
  expect([stage(), words()]).toEqual(['waiting', 'The room is full']);
  engine.server = 'joined';
  await device.clock.advance(16_000);
  expect([stage(), words()]).toEqual(['inside', '']);
});

test('Who is banned on the way back reads so, and nothing more is tried', async () => {
  await enter();
  engine.server = 'banned';
  engine.drop();
  await device.clock.advance(60 * MINUTE);
  expect(stage()).toBe('out');
  expect(words()).toBe('You are banned in this room');
  expect(engine.entries).toBe(2);
});

function writePrivately(text: string): void {
  write(peer('Sara', 8), { clientId: text, delivery: { state: 'waiting' } });
  sendPrivateMessage({ roomNo: '7', text, clientMsgId: text });
}
const deliveries = () =>
  model.room.privateLines.rows.map((line) => 'delivery' in line && line.delivery);

test('What is written in an outage waits for the user who goes on elsewhere', async () => {
  await enter();
  engine.server = 'no reply';
  engine.drop();
  writePrivately('before');
  keepOut({ why: 'elsewhere' });
  await device.clock.advance(MINUTE);
  expect(deliveries()).toEqual([{ state: 'waiting' }]);
});

test('What is written in an outage reads as not sent once nothing more is tried', async () => {
  await enter();
  engine.server = 'banned';
  engine.drop();
  writePrivately('before');
  expect(deliveries()).toEqual([{ state: 'waiting' }]);
  await device.clock.advance(MINUTE);
  writePrivately('after');
  const reason = 'You are banned in this room';
  expect(deliveries()).toEqual([
    { state: 'failed', reason },
    { state: 'failed', reason },
  ]);
});

test.each([
  ['nothing but a chosen room', async () => {}],
  [
    'a refused entry',
    async () => {
      engine.server = 'banned';
      await enter();
      expect(words()).toBe('You are banned in this room');
      engine.server = 'joined';
    },
  ],
  [
    'a kick',
    async () => {
      await enter();
      keepOut({ why: 'kicked' });
      engine.drop();
    },
  ],
  [
    'a newer session of the same name',
    async () => {
      await enter();
      keepOut({ why: 'elsewhere' });
    },
  ],
  [
    'another window that took over the name',
    async () => {
      await enter();
      device.instanceLocks.takeAll();
    },
  ],
  [
    'a cancelled entry',
    async () => {
      void connection.enter();
      void connection.cancelEntry();
    },
  ],
  [
    'leaving',
    async () => {
      await enter();
      void connection.cancelEntry();
    },
  ],
])('After %s nothing enters a room by itself', async (_, act) => {
  await act();
  await device.clock.advance(0);
  const { entries } = engine;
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
  ['loads the page anew', async () => connection.comeBack()],
  [
    'goes on after another page',
    async () => {
      await enter();
      device.instanceLocks.takeAll();
      await device.clock.advance(0);
      engine.server = 'no reply';
      void connection.comeBack();
    },
  ],
  [
    'tries again after a refusal',
    async () => {
      await enter();
      engine.server = 'banned';
      engine.drop();
      await device.clock.advance(300);
      engine.server = 'no reply';
      connection.retry();
    },
  ],
])('Who %s in a dead spot comes back as after a lost connection', async (_, comeBack) => {
  engine.server = 'no reply';
  void comeBack();
  await device.clock.advance(MINUTE);
  expect(stage()).toMatch(/trying|waiting/);
  engine.server = 'joined';
  await device.clock.advance(25_000);
  expect(stage()).toBe('inside');
});

test('Who is banned reads so when the page has been loaded anew', async () => {
  engine.server = 'banned';
  void connection.comeBack();
  await device.clock.advance(300);
  expect(stage()).toBe('out');
  expect(words()).toBe('You are banned in this room');
});

test('A forgotten page says that the room is open elsewhere only as long as it is', async () => {
  await enter();
  device.instanceLocks.takeAll();
  await device.clock.advance(MINUTE);
  expect(words()).toMatch(/another tab or window/);
  // Unseen, it lets the phone sleep.
  model.isAppInForeground = false;
  await device.clock.advance(MINUTE);
  expect(device.clock.pending).toBe(0);
  model.isAppInForeground = true;
  device.instanceLocks.elsewhere.clear();
  await device.clock.advance(10_000);
  expect([stage(), words()]).toEqual(['elsewhere', '']);
  connection.retry();
  await device.clock.advance(300);
  expect(stage()).toBe('inside');
});

test('A name is in one window at a time, and the user decides in which', async () => {
  device.instanceLocks.elsewhere.add('room of nour');
  await enter();
  expect([stage(), engine.entries]).toEqual(['elsewhere', 0]);
  expect(words()).toMatch(/another tab or window/);
  void connection.comeBack();
  await device.clock.advance(300);
  expect(stage()).toBe('inside');

  device.instanceLocks.takeAll();
  expect([stage(), engine.isConnected]).toEqual(['elsewhere', false]);
  void connection.comeBack();
  await device.clock.advance(300);
  expect(stages.slice(-3)).toEqual(['elsewhere', 'returning', 'inside']);

  // The user changes their mind, or loads the page anew, before it is back in the room.
  device.instanceLocks.takeAll();
  void connection.comeBack();
  await device.clock.advance(100);
  expect((await device.storage.openForTab('room')).keys).toEqual(['place']);
  device.instanceLocks.takeAll();
  await device.clock.advance(1000);
  expect([stage(), engine.isConnected]).toEqual(['elsewhere', false]);
  void connection.comeBack();
  await device.clock.advance(300);

  // A page that has slept hears the server first.
  model.room.ownTurn = lostTurn();
  keepOut({ why: 'elsewhere' });
  // Who goes on here later doesn't speak before they want to.
  expect(model.room.ownTurn).toBe(NO_TURN);
  expect(words()).toMatch(/another device/);
  device.instanceLocks.takeAll({ byForce: true });
  expect(words()).toMatch(/another tab or window/);
  void connection.comeBack();
  await device.clock.advance(300);
  void connection.leave('for good');
  await device.clock.advance(100);
  expect(device.instanceLocks.here.size).toBe(0);
});

test.each([
  [
    'another device has taken the name',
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
  ['another page has the stay', () => device.instanceLocks.takeAll(), 1],
  [
    'the phone has ended the page that had the stay',
    () => {
      device.instanceLocks.takeAll();
      device.instanceLocks.elsewhere.clear();
    },
    1,
  ],
])('Leaving when %s ends only what is lived here', async (_, loseStay, remaining) => {
  await enter();
  const { keys } = device.storage.secretBox('stays');
  expect(keys).toHaveLength(1);
  await notifications.show({ tag: 'mention', title: 'Sara', body: 'Nour!', data: {} });
  loseStay();
  await device.clock.advance(100);
  void connection.leave('for good');
  await device.clock.advance(100);
  expect(device.storage.secretBox('stays').keys).toHaveLength(remaining);
  expect(device.notifications.tray).toHaveLength(remaining);
});

test('Who is let in no more on the way back is not in the room', async () => {
  await enter();
  engine.server = 'banned';
  engine.drop();
  await device.clock.advance(1000);
  expect(stage()).toBe('out');
});

test('Cancelling closes at once, and the next entry is not closed by it', async () => {
  engine.leaveReplyMs = 12_000;
  engine.server = 'waiting';
  await enter();
  void connection.cancelEntry();
  expect([stage(), engine.count('leave 7')]).toEqual(['outside', 1]);
  engine.server = 'joined';
  await enter();
  await device.clock.advance(MINUTE);
  expect(stage()).toBe('inside');
  expect(model.room.number).toBe('7');
});

test('What ends with the stay says so before the user is out of the room', async () => {
  await enter();
  when(
    () => !model.room.isStaying,
    () => engine.calls.push('call ended'),
  );
  void connection.leave('for good');
  await device.clock.advance(100);
  expect(engine.calls).toEqual(['enter', 'call ended', 'leave 7']);
});

test('A slow goodbye ends only the stay that it was for', async () => {
  await enter();
  engine.leaveReplyMs = 4000;
  void connection.leave('for good');
  await device.clock.advance(1000);
  await enter();
  await device.clock.advance(MINUTE);
  expect(stage()).toBe('inside');
  expect(model.room.number).toBe('7');
});

test('Leaving while the connection is lost opens it again to say goodbye', async () => {
  await enter();
  engine.server = 'no reply';
  engine.drop();
  await device.clock.advance(10_000);
  engine.server = 'joined';
  void connection.leave('for good');
  await device.clock.advance(1000);
  expect(engine.count('leave 7')).toBe(1);
  expect(stage()).toBe('outside');
  expect(engine.isConnected).toBe(false);
  expect(model.room.number).toBe('');
});

test('Who gives up at the door on coming back is on the way out even if it opens now', async () => {
  await enter();
  engine.server = 'waiting';
  engine.drop();
  await device.clock.advance(1000);
  expect(stage()).toBe('at the door');
  engine.server = 'no reply';
  engine.drop();
  void connection.leave('for good');
  expect(stage()).toBe('leaving');
});

test('Nobody waits longer than 5 s to leave', async () => {
  await enter();
  engine.server = 'no reply';
  engine.drop();
  void connection.leave('for good');
  await device.clock.advance(5000);
  expect(stage()).toBe('outside');
});

test('Minutes in the background keep the connection; one that died there is back at once', async () => {
  await enter();
  model.isAppInForeground = false;
  await device.clock.advance(5 * MINUTE);
  expect(engine.calls).toEqual(['enter']);
  model.isAppInForeground = true;
  await device.clock.advance(0);
  expect(engine.calls).toEqual(['enter', 'presence']);

  model.isAppInForeground = false;
  engine.server = 'no reply';
  engine.drop();
  await device.clock.advance(10_000);
  expect(stage()).toBe('waiting');
  engine.server = 'joined';
  model.isAppInForeground = true;
  await device.clock.advance(300);
  expect(stage()).toBe('inside');
});

test('Another kind of network is no outage when the connection survives it', async () => {
  await enter();
  device.connectivity.change('mobile');
  await device.clock.advance(MINUTE);
  expect(stages).toEqual(['entering', 'inside']);
  expect(engine.count('presence')).toBe(1);
});

test('A connection that only looks open is not the way back', async () => {
  await enter();
  engine.isDead = true;
  engine.onConnectionLost?.();
  await device.clock.advance(300);
  expect([stage(), engine.entries]).toEqual(['inside', 2]);
});

test('Members are not asked for twice in a row, unless it must be', async () => {
  await enter();
  await connection.syncPresence();
  await device.clock.advance(1000);
  await connection.syncPresence();
  expect(engine.count('presence')).toBe(1);
  await connection.syncPresence(true);
  expect(engine.count('presence')).toBe(2);
});
