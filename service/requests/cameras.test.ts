import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';

let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

const setCamera = (client: TestClient, on: boolean) =>
  client.request('ROOM_SELF_STATE', { action: on ? 'camera_on' : 'camera_off', value: on });
const requestWatch = (viewer: TestClient, owner: TestClient) =>
  viewer.request('CAMERA_WATCH', { action: 'request', targetNameId: owner.nameId });
const event = (client: TestClient, wanted: string) =>
  client.nextPush('CAMERA_WATCH_EVENT', ({ type }) => type === wanted);

test('the owner of a camera decides who may watch it, and both sides are notified of each step', async () => {
  const [owner, viewer, stranger] = await Promise.all([
    TestClient.enter(service, 'Owner', '1003'),
    TestClient.enter(service, 'Viewer', '1003'),
    TestClient.enter(service, 'Stranger', '1003'),
  ]);
  expect((await requestWatch(viewer, owner)).data.code).toBe('CAMERA_NOT_ACTIVE');
  await setCamera(owner, true);
  const { requestId } = (await requestWatch(viewer, owner)).data;
  expect((await event(owner, 'request')).data).toMatchObject({
    requestId,
    roomNo: '1003',
    viewer: { nameId: viewer.nameId, nickname: 'Viewer' },
    owner: { nameId: owner.nameId, nickname: 'Owner' },
  });

  const acceptedBy = (client: TestClient) =>
    client.request('CAMERA_WATCH', { action: 'accept', requestId });
  expect((await acceptedBy(viewer)).op).toBe('ERR');
  expect((await acceptedBy(owner)).op).toBe('CAMERA_WATCH_OK');
  await Promise.all([event(owner, 'accepted'), event(viewer, 'accepted')]);

  await stranger.request('CAMERA_WATCH', {
    action: 'close',
    targetNameId: owner.nameId,
    requestId,
  });
  const second = (await requestWatch(stranger, owner)).data.requestId;
  await owner.request('CAMERA_WATCH', { action: 'reject', requestId: second });
  await event(stranger, 'rejected');
  await requestWatch(stranger, owner);
  service.state.tick(Date.now() + 61_000);
  await event(stranger, 'expired');

  await setCamera(owner, false);
  expect((await event(viewer, 'closed')).data.requestId).toBe(requestId);
  expect(stranger.messages.some(({ data }) => data.requestId === requestId)).toBe(false);
  await Promise.all([owner, viewer, stranger].map((client) => client.disconnect()));
});

test('watching a camera continues if the viewer or the owner reconnects soon', async () => {
  let viewer = await TestClient.enter(service, 'Viewer', '1003');
  const enterWithCamera = async () => {
    const owner = await TestClient.enter(service, 'Owner', '1003');
    await setCamera(owner, true);
    return owner;
  };
  const waitUntilOwnerLeft = () =>
    viewer.nextPush('ROOM_EVENT', ({ type, nickname }) => type === 'leave' && nickname === 'Owner');
  const owner = await enterWithCamera();
  const { requestId } = (await requestWatch(viewer, owner)).data;
  await owner.request('CAMERA_WATCH', { action: 'accept', requestId });
  await event(viewer, 'accepted');
  await viewer.disconnect();
  await owner.nextPush(
    'ROOM_EVENT',
    ({ type, nickname }) => type === 'leave' && nickname === 'Viewer',
  );
  viewer = await TestClient.enter(service, 'Viewer', '1003');
  service.state.tick(Date.now() + 31_000);
  const before = viewer.messages.length;
  // The server hasn't noticed yet that the old connection is lost.
  const back = await enterWithCamera();
  await waitUntilOwnerLeft();
  expect((await event(back, 'accepted')).data).toMatchObject({ requestId });
  await back.disconnect();
  await waitUntilOwnerLeft();
  service.state.tick(Date.now() + 29_000);
  const again = await enterWithCamera();
  await event(again, 'accepted');
  service.state.tick(Date.now() + 61_000);
  const received = viewer.messages.slice(before).filter(({ op }) => op === 'CAMERA_WATCH_EVENT');
  expect(received.map(({ data }) => data.type)).toEqual(['accepted', 'accepted']);

  await again.disconnect();
  await waitUntilOwnerLeft();
  service.state.tick(Date.now() + 31_000);
  await event(viewer, 'closed');
  await viewer.disconnect();
});

test('the settings of the room decide who may show a camera and who may watch', async () => {
  const room = '2003';
  const boss = await TestClient.enterAs('owner', service, room);
  const guest = await TestClient.enter(service, 'Guest', room);
  const set = (patch: object) =>
    boss.request('ROOM_SETTINGS_UPDATE', { kind: 'webcam', patch, roomNo: room });
  await setCamera(boss, true);
  const refusals = [
    [{ cam_set2: '1' }, 'CAMERA_MEMBERS_ONLY'],
    [{ cam_set2: '2' }, 'CAMERA_MODS_ONLY'],
    [{ cam_set2: '3' }, 'CAMERA_DISABLED'],
  ] as const;
  for (const [patch, code] of refusals) {
    await set(patch);
    expect((await requestWatch(guest, boss)).data.code, code).toBe(code);
  }
  // A member who may not use a camera may still ask to watch another member's.
  await set({ cam_set1: '2', cam_set2: '0' });
  expect((await requestWatch(guest, boss)).op).toBe('CAMERA_WATCH_OK');
  expect((await setCamera(guest, true)).data.code).toBe('CAMERA_MODS_ONLY');
  await set({ cam_set1: '3' });
  await guest.nextPush('ROOM_SELF_STATE_EVENT', ({ action }) => action === 'camera_off');
  expect((await setCamera(guest, true)).data.code).toBe('CAMERA_DISABLED');
  expect((await setCamera(boss, true)).op).toBe('ROOM_SELF_STATE_OK');
  await Promise.all([boss, guest].map((client) => client.disconnect()));
});
