/*
 * Runs two complete clients against the service's request handling in one process and cuts their
 * connections again and again while they write to each other. Bytes pass between a
 * `FakeConnection` and an `UnstableConnection`, which delays them and drops what is still under
 * way at a cut. One fake clock drives both clients and the delays, so this time moves only when a
 * test step advances it. After a quiet final minute, both conversations must show exactly the
 * texts that were sent, in order.
 */
import { EventEmitter } from 'node:events';
import type { Socket } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { seed } from '../service/example/seed';
import { Connection } from '../service/protocol/connection';
import { leaveRoomOrDoor } from '../service/requests/entry';
import { handleRequest } from '../service/requests/operations';
import { Session } from '../service/requests/session';
import { ServiceState } from '../service/state/service_state';
import { VoiceRelay } from '../service/voice/voice_relay';
import { FakeClock } from '../src/platform/fake/clock';
import { fakePlatform } from '../src/platform/fake/fake_platform';
import { type FakeConnection, FakeNetwork, FakeUdpPeer, reply } from '../src/platform/fake/network';

const ROOM = '1003';
const CUTS = 240;
const SEED = 20_261_225;

let clock: FakeClock;
let random: () => number;
let voice: VoiceRelay;
let state: ServiceState;

beforeEach(async () => {
  clock = new FakeClock();
  random = randomFrom(SEED);
  voice = await VoiceRelay.open('127.0.0.1', 0);
  state = new ServiceState(seed, voice, () => {});
  state.rateLimits.isEnforced = false;
});

afterEach(() => voice.close());

/** A random number generator from 0 to 1, with the same sequence in every run. */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    // `Math.imul` keeps the low 32 bits of the product, and `>>> 0` makes the sum unsigned, so the
    // result is at least 0 and less than 1. From a state of 0, the next one is 1_013_904_223,
    // which gives about 0.236.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}

/**
 * The service's end of an unstable connection. Data is delayed, and lost
 * if the connection is cut before it arrives.
 */
class UnstableConnection extends EventEmitter {
  readonly remoteAddress = '127.0.0.1';
  readonly writableLength = 0;
  writable = true;
  private deliveredAt = 0;

  constructor(private readonly phone: FakeConnection) {
    super();
    // The callbacks refer to `connection` and `session`, which are assigned only after this call
    // has started, so neither callback may run before both are set.
    const connection = new Connection(
      this as unknown as Socket,
      (request) => connection.send(handleRequest({ state, session }, request, () => {})),
      () => leaveRoomOrDoor(session),
    );
    const session = new Session(connection);
    phone.onData = (bytes) => this.deliverLater(() => this.emit('data', Buffer.from(bytes)));
  }

  setNoDelay(): void {}

  write(bytes: Buffer): void {
    this.deliverLater(() => this.phone.send(bytes));
  }

  end(lastMessage: Buffer): void {
    this.write(lastMessage);
    this.destroy();
  }

  destroy(): void {
    if (!this.writable) return;
    this.writable = false;
    this.emit('close');
  }

  cut(): void {
    this.phone.fail();
    this.destroy();
  }

  private deliverLater(deliver: () => void): void {
    // Each chunk takes 20 to 420 ms but can't be due before an earlier one. If one is due at 400
    // and the next would be due at 150, the next also waits until 400. Both directions share this
    // time.
    this.deliveredAt = Math.max(this.deliveredAt, clock.now() + 20 + 400 * random());
    clock.after(this.deliveredAt - clock.now(), () => {
      // Checked on arrival, not on sending, so a cut loses everything under way in both
      // directions.
      if (this.writable) deliver();
    });
  }
}

/** Starts the app for one user. Each user gets their own instances of the modules, which hold the app's state. */
async function startPhone(nickname: string) {
  vi.resetModules();
  await import('../src/i18n/testing');
  const { setPlatform } = await import('../src/platform/platform');
  const { model } = await import('../src/model/model');
  const { roomConnection } = await import('../src/session/connection/room_connection');
  const { conversations } = await import('../src/session/chat/conversations');
  const { Composer } = await import('../src/screens/room/composer');
  const { openRoomScreen } = await import('../src/session/room_screen');
  const { runVoiceWorkersInline } = await import('../src/media/testing');
  const network = new FakeNetwork(clock);
  let connection: UnstableConnection | undefined;
  network.onHttp = () => reply({ data: {} });
  network.onConnect = (phoneSide) => {
    // Each reconnect replaces the last connection, so `cut` hits the current one.
    connection = new UnstableConnection(phoneSide);
  };
  setPlatform({ ...fakePlatform(), clock, network });
  runVoiceWorkersInline(async () => new FakeUdpPeer().socket);
  openRoomScreen();
  model.ownNickname = nickname;
  model.installId = `phone of ${nickname}`;
  model.room.number = ROOM;
  const composer = new Composer();
  const sentTexts: string[] = [];
  // Not awaited, because the answers only arrive while the clock advances below.
  void roomConnection.enter();
  await clock.advance(10_000);
  return {
    sentTexts,
    peer: { peerNameId: model.ownNameId, peerNickname: nickname, avatarIcon: '0' },
    open: conversations.open,
    cut: () => connection?.cut(),
    write() {
      // Numbering makes each text unique, so a lost, repeated or swapped message shows up in the
      // comparison.
      const text = `${nickname} ${sentTexts.length + 1}`;
      sentTexts.push(text);
      composer.text = text;
      composer.send();
    },
    leave: () => roomConnection.leave('for good'),
    /** The messages of one of the two users, as the conversation shows them, with their delivery state. */
    messagesFrom: (sender: string) =>
      model.room.privateLines.rows.flatMap((line) =>
        line.kind === 'message' && line.sender === sender ? [line] : [],
      ),
  };
}

test('despite frequent disconnects, no private message between two users is lost or delivered twice', async () => {
  const sara = await startPhone('Sara');
  const omar = await startPhone('Omar');
  sara.open(omar.peer);
  omar.open(sara.peer);
  for (let cut = 0; cut < CUTS; cut++) {
    // Five messages are written before each cut, with less than 2.4 seconds after each, so cuts
    // are under 12 seconds apart.
    for (let i = 0; i < 5; i++) {
      (random() < 0.5 ? sara : omar).write();
      await clock.advance(2400 * random());
    }
    (random() < 0.5 ? sara : omar).cut();
    state.tick(Date.now());
  }
  await clock.advance(60_000);

  for (const [writer, reader, name] of [
    [sara, omar, 'Sara'],
    [omar, sara, 'Omar'],
  ] as const) {
    const texts = (phone: typeof sara) =>
      phone.messagesFrom(name).map(({ body }) => body.replace(/<[^>]*>/g, ''));
    // Each user writes about 600 of the 1200 texts, so this only guards against a comparison of
    // nearly empty lists.
    expect(writer.sentTexts.length).toBeGreaterThan(CUTS);
    expect(texts(writer)).toEqual(writer.sentTexts);
    expect(texts(reader)).toEqual(writer.sentTexts);
    const states = new Set(writer.messagesFrom(name).map(({ delivery }) => delivery?.state));
    for (const pendingState of ['waiting', 'sending', 'unanswered', 'failed'])
      expect(states).not.toContain(pendingState);
  }
  const left = Promise.all([sara.leave(), omar.leave()]);
  await clock.advance(10_000);
  await left;
}, 120_000);
