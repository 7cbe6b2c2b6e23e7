import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type RunningService, startService } from '../service/service';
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
  dalia.model.PassName = 'master';
});

afterEach(async () => {
  await Promise.all([dalia.bridge.close(), omar.bridge.close()]);
  await service.close();
});

test('they write to the room and to each other, and one warns and mutes the other', async () => {
  expect(await dalia.enter(OPEN_ROOM)).toBe(true);
  expect(await omar.enter(OPEN_ROOM)).toBe(true);
  await vi.waitFor(() => expect(dalia.members()).toEqual(['Dalia', 'Omar']));

  omar.bridge.notifyTyping();
  const omarId = dalia.bridge.nameIdForNick('Omar');
  await vi.waitFor(() => expect(dalia.bridge.roomTypingForNameId(omarId)).toBe(true));
  const hello = { text: 'مرحبا <b>', roomNo: OPEN_ROOM, extra: { style: { bold: true } } };
  expect(await omar.bridge.sendChat(hello)).toMatchObject({ status: 'done' });
  await vi.waitFor(() => {
    for (const { lines } of [dalia, omar]) {
      expect(lines().join()).toContain('<B>مرحبا &lt;b&gt;</B>');
    }
  });

  const clientMsgId = omar.bridge.nextPrivateClientMsgId();
  omar.screen.written.set(clientMsgId, 0);
  const whisper = { text: 'psst', roomNo: OPEN_ROOM, clientMsgId };
  const toNameId = omar.bridge.nameIdForNick('Dalia');
  await omar.bridge.sendPrivateMessage({ ...whisper, toNameId });
  await vi.waitFor(() => {
    expect(dalia.screen.privateLines).toMatchObject([{ peerNickname: 'Omar', body: 'psst' }]);
    expect(omar.screen.statuses).toEqual([['delivered', [omar.screen.written.get(clientMsgId)]]]);
  });
  expect(omar.screen.privateLines).toEqual([]);

  expect(await dalia.bridge.sendUserWarning('Quiet!', OPEN_ROOM, omarId)).toBe(true);
  await vi.waitFor(() => expect(omar.lines()).toContain('Warning from Dalia: Quiet!'));
  const mute = { action: 'mute', targetNameId: omarId, roomNo: OPEN_ROOM };
  expect(await dalia.bridge.roomModForMember(mute)).toBe(true);
  expect(await omar.bridge.sendChat(hello)).toMatchObject({ status: 'refused' });
  expect(await omar.bridge.roomModForMember({ ...mute, targetNameId: toNameId })).toBe(false);
});

test('one knocks, and the other opens the door', async () => {
  expect(await dalia.enter(ROOM_WITH_DOOR)).toBe(true);
  expect(await omar.enter(ROOM_WITH_DOOR)).toBe(true);
  expect(omar.model.room.entry).toBe('waiting');
  await vi.waitFor(() => expect(dalia.model.room.doorRequests).toHaveLength(1));
  const requestId = dalia.model.room.doorRequests[0]!.requestId;
  expect(dalia.lines()).toContain(`Omar يطلب الدخول للغرفة • ${requestId}`);

  expect(await dalia.bridge.roomGateDecide(true, requestId, ROOM_WITH_DOOR)).toBe(true);
  await vi.waitFor(() => {
    expect(omar.model.room.entry).toBe('joined');
    expect(omar.members()).toContain('Dalia');
    expect(dalia.lines()).toContain('تم قبول دخول Omar');
  });
});
