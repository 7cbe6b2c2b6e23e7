/*
 * Plays a room's life between Dalia, who has a name password, and Omar, who has none. The tests
 * rest on that difference: her mute is carried out and his is refused, and she walks straight into
 * the room where he has to wait at the door. Refusals come back as a status, not as an exception.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type RunningService, startService } from '../service/service';
import { UNKNOWN_LOOK } from '../src/model/look';
import { startEngine } from './engine';

type Engine = Awaited<ReturnType<typeof startEngine>>;

const OPEN_ROOM = '1003';
const ROOM_WITH_DOOR = '3001';

let service: RunningService;
let dalia: Engine;
let omar: Engine;

beforeEach(async () => {
  service = await startService();
  omar = await startEngine(service, 'Omar');
  dalia = await startEngine(service, 'Dalia');
  dalia.model.namePassword = 'master';
});

afterEach(async () => {
  await Promise.all([dalia.roomEngine.close(), omar.roomEngine.close()]);
  await service.close();
});

test('two users send public and private messages, and one warns and mutes the other', async () => {
  expect(await dalia.enter(OPEN_ROOM)).toBe('inside');
  expect(await omar.enter(OPEN_ROOM)).toBe('inside');
  await vi.waitFor(() => expect(dalia.members()).toEqual(['Dalia', 'Omar']));

  omar.typing.sendTyping();
  const omarId = omar.model.ownNameId;
  await vi.waitFor(() => expect(dalia.typing.isTypingInRoom(omarId)).toBe(true));
  // The text holds markup typed by the user, while bold is asked for in the style. Both clients
  // must show `<b>` escaped and only the style's own tag as real markup.
  const hello = { text: 'مرحبا <b>', roomNo: OPEN_ROOM, extra: { style: { bold: true } } };
  expect(await omar.publicMessages.sendChat(hello)).toMatchObject({ status: 'done' });
  await vi.waitFor(() => {
    for (const { lines } of [dalia, omar]) {
      expect(lines().join()).toContain('<B>مرحبا &lt;b&gt;</B>');
    }
  });

  // The same id goes into Omar's own row and into the message he sends, which lets the test follow
  // that row from 'waiting' to 'delivered'.
  const clientId = omar.outbox.newClientMessageId();
  const daliaId = dalia.model.ownNameId;
  const peer = { peerNameId: daliaId, peerNickname: 'Dalia' };
  omar.conversations.appendMessage(peer, {
    clientId,
    sender: 'Omar',
    writtenSender: '',
    look: UNKNOWN_LOOK,
    textColor: '#000000',
    body: 'psst',
    media: null,
    reply: null,
    messageId: 0,
    delivery: { state: 'waiting' },
  });
  const privateMessage = {
    text: 'psst',
    roomNo: OPEN_ROOM,
    clientMsgId: clientId,
    toNameId: daliaId,
  };
  omar.outbox.sendPrivateMessage(privateMessage);
  await vi.waitFor(() => {
    expect(dalia.model.room.conversations.rows[1]?.peerNickname).toBe('Omar');
    // Matching against an array also compares its length, so a message that arrived twice would
    // fail here.
    expect(dalia.model.room.privateLines.rows).toMatchObject([{ sender: 'Omar', body: 'psst' }]);
    expect(omar.model.room.privateLines.rows).toMatchObject([
      { clientId, delivery: { state: 'delivered' } },
    ]);
  });

  const member = { nameId: omarId, nickname: 'Omar' };
  expect(await dalia.warnings.warnMember(member, 'Quiet!')).toMatchObject({ status: 'done' });
  await vi.waitFor(() => expect(omar.lines()).toContain('Warning from Dalia: Quiet!'));
  const mute = { action: 'mute' } as const;
  expect(await dalia.moderation.moderate(member, mute)).toMatchObject({ status: 'done' });
  // This same message was accepted before the warning and the mute.
  expect(await omar.publicMessages.sendChat(hello)).toMatchObject({ status: 'refused' });
  const target = { nameId: daliaId, nickname: 'Dalia' };
  expect(await omar.moderation.moderate(target, mute)).toMatchObject({ status: 'refused' });
});

test('a moderator admits a guest who has knocked', async () => {
  expect(await dalia.enter(ROOM_WITH_DOOR)).toBe('inside');
  // `enter` settles while Omar is still outside, so his later admission has to be read from the
  // model.
  expect(await omar.enter(ROOM_WITH_DOOR)).toBe('at the door');
  await vi.waitFor(() => expect(dalia.model.room.doorRequests).toHaveLength(1));
  // The wait above has ensured that there is exactly one request, so index 0 exists.
  const request = dalia.model.room.doorRequests[0]!;
  expect(dalia.lines()).toContain(`Omar wants to enter the room • ${request.requestId}`);

  const decision = await dalia.door.answerDoorRequest(request, true);
  expect(decision).toMatchObject({ status: 'done' });
  await vi.waitFor(() => {
    expect(omar.model.room.joinState.kind).toBe('inside');
    expect(omar.members()).toContain('Dalia');
    expect(dalia.lines()).toContain('Omar was let in');
  });
});
