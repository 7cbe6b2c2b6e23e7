/*
 * Runs two clients against one service and checks that what one user does shows up in the other's
 * model. Sara is already inside the room when a test begins and Omar is not, so his entry is the
 * first change she sees. A call answers only its caller; the other model catches up later, which
 * is why the checks poll with `vi.waitFor`.
 */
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
  expect(await sara.enter(ROOM)).toBe('inside');
  await vi.waitFor(() => expect(sara.members()).toEqual(['Sara']));
});

afterEach(async () => {
  await Promise.all([sara.roomEngine.close(), omar.roomEngine.close()]);
  await service.close();
});

/** The member's place at the mic, as shown by Omar's client. */
const micPlaceOf = (nickname: string) => omar.model.room.members.findByNickname(nickname)?.micPlace;

test('two users see each other arrive, take the mic and leave', async () => {
  expect(await omar.enter(ROOM)).toBe('inside');
  await vi.waitFor(() => {
    expect(sara.members()).toEqual(['Omar', 'Sara']);
    expect(omar.members()).toEqual(['Omar', 'Sara']);
    expect(sara.lines()).toContain('Omar: arrival');
  });

  // Awaiting the requests one after the other fixes the order of places: Omar gets 1 and Sara 2.
  expect(await omar.mic.requestMic(ROOM)).toMatchObject({ status: 'done' });
  expect(await sara.mic.requestMic(ROOM)).toMatchObject({ status: 'done' });
  await vi.waitFor(() => {
    for (const { model } of [sara, omar]) {
      expect(model.room.members.findByNickname('Omar')?.micPlace).toBe(1);
      expect(model.room.members.findByNickname('Sara')?.micPlace).toBe(2);
    }
  });
  await omar.mic.leaveMic(ROOM);
  await vi.waitFor(() => expect(micPlaceOf('Sara')).toBe(1));

  expect(await omar.roomEngine.leaveRoom(ROOM)).toBe(true);
  await vi.waitFor(() => {
    expect(sara.members()).toEqual(['Sara']);
    expect(sara.lines()).toContain('Omar: departure');
  });
});

test('a user who reconnects gets the current state of the room', async () => {
  await omar.enter(ROOM);
  const lost = vi.fn();
  omar.roomEngine.onConnectionLost = lost;
  // Cuts Omar's connection from the service's side. If he were not found, `?.` would do nothing
  // and the wait below would time out.
  service.state.findMember(omar.model.ownNameId)?.disconnect?.();
  await vi.waitFor(() => {
    expect(lost).toHaveBeenCalledOnce();
    expect(sara.members()).toEqual(['Sara']);
  });
  expect(omar.roomEngine.isConnected).toBe(false);
  // The join state outlives the connection, so 'inside' alone doesn't prove that a client is
  // connected.
  expect(omar.model.room.joinState.kind).toBe('inside');
  // Sara takes the mic while Omar is disconnected, so he can learn her place only after he
  // returns.
  await sara.mic.requestMic(ROOM);

  expect(await omar.enter(ROOM)).toBe('inside');
  await vi.waitFor(() => {
    expect(omar.members()).toEqual(['Omar', 'Sara']);
    expect(micPlaceOf('Sara')).toBe(1);
    expect(sara.members()).toEqual(['Omar', 'Sara']);
  });
});
