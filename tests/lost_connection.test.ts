import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type RunningService, startService } from '../service/service';
import { TestClient } from '../service/test_client';
import { startEngine } from './engine';

const ROOM = '1003';
const ROOM_WITH_DOOR = '3001';

let service: RunningService;
let omar: Awaited<ReturnType<typeof startOmar>>;

beforeEach(async () => {
  service = await startService();
  omar = await startOmar();
});

afterEach(async () => {
  await omar.SocketService.leaveRoomSession(true);
  await service.close();
});

async function startOmar() {
  const engine = await startEngine(service, 'Omar');
  const { SocketService, SocketServiceV2 } = await import('../src/session/socket_service');
  const { reaction } = await import('mobx');
  const stages: string[] = [];
  reaction(
    () => SocketServiceV2.connectionStage,
    (stage) => stages.push(stage),
  );
  engine.model.room.RoomNo = ROOM;
  return { ...engine, SocketService, SocketServiceV2, stages };
}

const inService = () => service.state.find(Number(omar.model.MyNameId));

test('a cut connection is back at once, and the room says so once', async () => {
  await omar.SocketService.loginAuto();
  inService()!.disconnect!();
  await vi.waitFor(() =>
    expect(omar.stages).toEqual(['connecting_v2', 'ready', 'reconnecting_v2', 'ready']),
  );
  await vi.waitFor(() => expect(omar.members()).toEqual(['Omar']));
  expect(omar.lines().filter((line) => /reconnected/i.test(line))).toHaveLength(1);
});

test('a kicked member stays outside', async () => {
  await omar.SocketService.loginAuto();
  const room = service.state.room(ROOM);
  room.remove(inService()!, 'kicked');
  await vi.waitFor(() => expect(omar.model.room.entry).toBe('removed'));
  await omar.SocketServiceV2.syncRoomPresence(true);
  await omar.SocketService.leaveRoomSession(true);
  expect(room.members.size).toBe(0);
  expect(omar.SocketServiceV2.connectionStage).toBe('idle');
});

test('one who cancels at the door can knock again at once; a rejected one is told so', async () => {
  const admin = await TestClient.enter(service, 'Karim', ROOM_WITH_DOOR, {
    namePassword: 'admin',
  });
  omar.model.room.RoomNo = ROOM_WITH_DOOR;
  await omar.SocketService.loginAuto();
  expect(omar.SocketServiceV2.connectionStage).toBe('waiting_approval');
  void omar.SocketService.leaveRoomSession(false);
  expect(omar.SocketServiceV2.connectionStage).toBe('idle');

  await omar.SocketService.loginAuto();
  expect(omar.SocketServiceV2.connectionStage).toBe('waiting_approval');
  await admin.push('ROOM_GATE_REQUEST');
  const { requestId } = (await admin.push('ROOM_GATE_REQUEST')).data;
  await admin.request('ROOM_GATE_DECIDE', { requestId, action: 'reject' });
  await vi.waitFor(() => expect(omar.SocketServiceV2.connectionStage).toBe('error'));
  expect(omar.SocketServiceV2.lastError).toBe('Your room entry request was rejected');
  await admin.end();
});
