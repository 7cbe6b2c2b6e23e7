/*
 * Runs the service inside the test process next to a complete client engine for Omar, and breaks
 * the connection between them in different ways. Because both sides are in reach, a test can cut a
 * member off in the service's state and then watch the client's model recover. TestClient
 * instances play the other people, and their pushes show what really reached the service. Every
 * test gets a fresh service and engine. Changes that cross the connection arrive later, so they
 * are awaited with vi.waitFor or nextPush.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type RunningService, startService } from '../service/service';
import { TestClient } from '../service/test_client';
import { UNKNOWN_LOOK } from '../src/model/look';
import type { FakeConnectivity } from '../src/platform/fake/connectivity';
import { startEngine } from './engine';

const ROOM = '1003';
const ROOM_WITH_DOOR = '3001';

/**
 * Has no clientId, since that must match the id under which the outbox sends the message; the test
 * adds it.
 */
const OWN_MESSAGE = {
  sender: 'Omar',
  writtenSender: '',
  look: UNKNOWN_LOOK,
  textColor: '#000000',
  body: 'Hello',
  media: null,
  reply: null,
  messageId: 0,
  delivery: { state: 'waiting' },
} as const;

let service: RunningService;
let omar: Awaited<ReturnType<typeof startOmar>>;

// The engine is started with the service as its argument, so the service must be running first.
// afterEach goes the other way round: Omar leaves while the service can still answer.
beforeEach(async () => {
  service = await startService();
  omar = await startOmar();
});

afterEach(async () => {
  await omar.roomConnection.leave('for good');
  await service.close();
});

/**
 * Starts the engine before importing the session modules and MobX, then records each later change
 * of the join state. A MobX reaction doesn't run for the initial value, so joinStates begins with
 * the first change, such as 'entering'.
 */
async function startOmar() {
  const engine = await startEngine(service, 'Omar');
  const { roomConnection } = await import('../src/session/connection/room_connection');
  const { reaction, when } = await import('mobx');
  const joinState = () => engine.model.room.joinState.kind;
  const joinStates: string[] = [];
  reaction(joinState, (kind) => joinStates.push(kind));
  engine.model.room.number = ROOM;
  // Resolves at once if the state is already 'cut off', so it can be called after the disconnect
  // without missing it.
  const waitForDisconnect = () => when(() => joinState() === 'cut off');
  return { ...engine, roomConnection, joinState, joinStates, waitForDisconnect };
}

/**
 * Looks the member up anew on each call, so comparing two results shows whether the service still
 * holds the same object.
 */
const memberInService = () => service.state.findMember(omar.model.ownNameId);

test('reconnects immediately after a disconnect, and adds only one line about it to the chat', async () => {
  await omar.roomConnection.enter();
  // Cuts the connection from the service's side, without the client having asked for it.
  memberInService()!.disconnect!();
  // The exact list also proves that the return goes straight from 'cut off' to 'inside', with no
  // second 'entering' that the user would see.
  await vi.waitFor(() =>
    expect(omar.joinStates).toEqual(['entering', 'inside', 'cut off', 'inside']),
  );
  await vi.waitFor(() => expect(omar.members()).toEqual(['Omar']));
  expect(omar.lines().filter((line) => /reconnected/i.test(line))).toHaveLength(1);
});

test('sends nothing while the phone is offline, and continues on the same connection after that', async () => {
  const { roomConnection, publicMessages, outbox, conversations, model } = omar;
  await roomConnection.enter();
  const sara = await TestClient.enter(service, 'Sara', ROOM);
  const { platform } = await import('../src/platform/platform');
  const connectivity = platform.connectivity as FakeConnectivity;
  connectivity.change('none');
  const message = { text: 'Hello', roomNo: ROOM };
  // A public message is refused while offline and is not kept for later, unlike the private
  // message below, which stays 'waiting' and goes out once the network is back.
  expect(await publicMessages.sendChat(message)).toEqual({ status: 'notConnected' });

  const clientMsgId = outbox.newClientMessageId();
  const peer = { peerNameId: sara.nameId, peerNickname: 'Sara', avatarIcon: '0' };
  // The message must be in the conversation before it is sent, so that there is a row whose
  // delivery state can be checked.
  conversations.appendMessage(peer, { ...OWN_MESSAGE, clientId: clientMsgId });
  outbox.sendPrivateMessage({ ...message, clientMsgId });
  expect(model.room.privateLines.rows).toMatchObject([{ delivery: { state: 'waiting' } }]);

  // Kept for the identity check below: a new connection would put another member object in its
  // place.
  const member = memberInService();
  connectivity.change('wifi');
  expect((await sara.nextPush('DM_MSG')).data.text).toBe('Hello');
  await vi.waitFor(() => expect(omar.joinState()).toBe('inside'));
  expect(await publicMessages.sendChat(message)).toMatchObject({ status: 'done' });
  expect(memberInService()).toBe(member);
  // Takes the second chat message out of Sara's received ones. A remaining CHAT_MSG would mean
  // that the refused first one was sent after all.
  await sara.nextPush('CHAT_MSG');
  expect(sara.messages.filter(({ op }) => op === 'CHAT_MSG')).toEqual([]);
  await sara.disconnect();
});

test('updates the status of a member who has left and returned while the user was disconnected', async () => {
  const { roomConnection, model } = omar;
  await roomConnection.enter();
  const sara = await TestClient.enter(service, 'Sara', ROOM);
  const findSara = () => model.room.members.find(sara.nameId);
  // Both values differ from the defaults, 0 and false, so the reset after Sara's return can be
  // seen.
  await sara.request('ROOM_SELF_STATE', { action: 'state', value: '3' });
  await sara.request('ROOM_SELF_STATE', { action: 'mic_self_mute', value: true });
  await vi.waitFor(() => expect(findSara()).toMatchObject({ statusIcon: 3, micSelfMuted: true }));

  const { platform } = await import('../src/platform/platform');
  const connectivity = platform.connectivity as FakeConnectivity;
  // Going offline before the disconnect keeps the client from reconnecting at once, so Sara can
  // leave and return unnoticed.
  connectivity.change('none');
  memberInService()!.disconnect!();
  await vi.waitFor(() => expect(omar.joinState()).toBe('cut off'));
  await sara.request('ROOM_LEAVE');
  await sara.request('ROOM_JOIN', { roomNo: ROOM });
  connectivity.change('wifi');
  await vi.waitFor(() => expect(omar.joinState()).toBe('inside'));
  // Omar missed the pushes about Sara's return, so these values can only come from the state he
  // gets on reconnecting.
  await vi.waitFor(() => expect(findSara()).toMatchObject({ statusIcon: 0, micSelfMuted: false }));
  await sara.disconnect();
});

test('leaving while disconnected does not fetch pending private messages', async () => {
  await omar.roomConnection.enter();
  const member = memberInService()!;
  const sara = await TestClient.enter(service, 'Sara', ROOM);
  const { privateMessages } = service.state;
  member.disconnect!();
  // Sent after the disconnect, so the message has to wait in the service for Omar.
  privateMessages.send(service.state.findMember(sara.nameId)!, member, { text: 'Wait!' });
  await omar.waitForDisconnect();
  // The spy starts only after the disconnect, so fetches from the first entry don't count.
  const pullSpy = vi.spyOn(privateMessages, 'waitingFor');
  await omar.roomConnection.leave('for good');
  // Waiting for the last of these events ensures that the service has dealt with the departure
  // before the spy is checked. Only the type is compared, not whose event it is.
  for (const type of ['leave', 'join', 'leave']) {
    await sara.nextPush('ROOM_EVENT', (data) => data.type === type);
  }
  expect(pullSpy).not.toHaveBeenCalled();
  await sara.disconnect();
});

test('a kicked member does not return automatically', async () => {
  await omar.roomConnection.enter();
  const room = service.state.room(ROOM);
  room.remove(memberInService()!, 'kicked');
  await vi.waitFor(() => expect(omar.model.room.isRemoved).toBe(true));
  // Syncing is a chance for the client to rejoin; the empty room below shows that it didn't take
  // it.
  await omar.roomConnection.syncPresence(true);
  await omar.roomConnection.leave('for good');
  expect(room.members.size).toBe(0);
  expect(omar.joinState()).toBe('outside');
});

test('a guest can knock again right after canceling, and is notified of a rejection', async () => {
  const admin = await TestClient.enter(service, 'Karim', ROOM_WITH_DOOR, {
    namePassword: 'admin',
  });
  omar.model.room.number = ROOM_WITH_DOOR;
  await omar.roomConnection.enter();
  expect(omar.joinState()).toBe('at the door');
  // Not awaited on purpose: the state must be 'outside' immediately, and the next knock must work
  // while the cancellation may still be under way.
  void omar.roomConnection.cancelEntry();
  expect(omar.joinState()).toBe('outside');

  await omar.roomConnection.enter();
  expect(omar.joinState()).toBe('at the door');
  // Each knock sends the admin a request. The first one belongs to the canceled entry, so it is
  // skipped and the id of the second is used.
  await admin.nextPush('ROOM_GATE_REQUEST');
  const { requestId } = (await admin.nextPush('ROOM_GATE_REQUEST')).data;
  await admin.request('ROOM_GATE_DECIDE', { requestId, action: 'reject' });
  const reason = { why: 'refused', message: 'Your room entry request was rejected' };
  await vi.waitFor(() => expect(omar.model.room.joinState).toEqual({ kind: 'outside', reason }));
  await admin.disconnect();
});
