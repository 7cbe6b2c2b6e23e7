import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type RunningService, startService } from '../service/service';
import { startEngine } from './engine';

type Engine = Awaited<ReturnType<typeof startEngine>>;

const ROOM = '1003';

let service: RunningService;
let sara: Engine;
let omar: Engine;

beforeEach(async () => {
  service = await startService();
  sara = await startEngine(service, 'Sara');
  omar = await startEngine(service, 'Omar');
  expect(await sara.enter(ROOM)).toBe(true);
  await vi.waitFor(() => expect(sara.members()).toEqual(['Sara']));
});

afterEach(async () => {
  await Promise.all([sara.bridge.close(), omar.bridge.close()]);
  await service.close();
});

test('two people see each other come, take the mic and leave', async () => {
  expect(await omar.enter(ROOM)).toBe(true);
  await vi.waitFor(() => {
    expect(sara.members()).toEqual(['Omar', 'Sara']);
    expect(omar.members()).toEqual(['Omar', 'Sara']);
    expect(sara.lines()).toContain('Omar انضم للغرفة');
  });

  expect(await omar.bridge.micRequest(ROOM)).toBe(true);
  expect(await sara.bridge.micRequest(ROOM)).toBe(true);
  await vi.waitFor(() => {
    for (const { model } of [sara, omar]) {
      expect(model.room.USERMICR).toBe('Omar');
      expect(model.room.members.findByNickname('Sara')?.USmic).toBe('2');
    }
  });
  await omar.bridge.micLeave(ROOM);
  await vi.waitFor(() => expect(omar.model.room.USERMICR).toBe('Sara'));

  expect(await omar.bridge.leaveRoom(ROOM)).toBe(true);
  await vi.waitFor(() => {
    expect(sara.members()).toEqual(['Sara']);
    expect(sara.lines()).toContain('Omar غادر الغرفة');
  });
});

test('who loses the connection comes back to the room as it is by then', async () => {
  await omar.enter(ROOM);
  const lost = vi.fn();
  omar.bridge.onTransportError = lost;
  service.state.find(Number(omar.model.MyNameId))?.disconnect?.();
  await vi.waitFor(() => {
    expect(lost).toHaveBeenCalledOnce();
    expect(sara.members()).toEqual(['Sara']);
  });
  expect(omar.bridge.isConnected).toBe(false);
  expect(omar.model.room.entry).toBe('joined');
  await sara.bridge.micRequest(ROOM);

  expect(await omar.enter(ROOM)).toBe(true);
  await vi.waitFor(() => {
    expect(omar.members()).toEqual(['Omar', 'Sara']);
    expect(omar.model.room.USERMICR).toBe('Sara');
    expect(sara.members()).toEqual(['Omar', 'Sara']);
  });
});
