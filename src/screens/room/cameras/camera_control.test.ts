/*
 * Tests the camera control against a simulated room whose server answers and media device can be
 * replaced. Each test first marks the user as inside the room and connects, then drives the
 * control as the buttons would. The tests about watching also start the control's observer, which
 * closes finished watches by itself, and end its scope afterwards. Those about the own camera need
 * no observer, because its state is derived on reading.
 */
import { autorun } from 'mobx';
import { expect, test, vi } from 'vitest';
import { INSIDE } from '../../../model/join_state';
import { model } from '../../../model/model';
import { watchOf } from '../../../session/cameras/own_watches';
import { Scope } from '../../../session/scope';
import { addMember, TestRoom } from '../../../session/testing';
import { CameraControl } from './camera_control';

test('after a refusal, the user can ask to watch the camera again', async () => {
  const room = new TestRoom();
  model.room.joinState = INSIDE;
  await room.connect();
  const sara = addMember(8, 'Sara', { isCameraOn: true });
  const cameras = new CameraControl();
  const scope = new Scope();
  cameras.startObserving(scope);
  room.server.answers.CAMERA_WATCH = () => ['ERR', { code: 'CAMERA_NOT_ACTIVE' }];
  await cameras.watch(sara);
  // The refusal leaves an ended watch with its flag set, which keeps the observer from closing the
  // window.
  expect(watchOf(8)).toMatchObject({ status: 'ended', wasRefused: true });
  room.server.answers.CAMERA_WATCH = () => ['CAMERA_WATCH_OK', { requestId: 'w1' }];
  await cameras.watch(sara);
  expect([cameras.watchedMember, watchOf(8)]).toEqual([sara, { status: 'asking' }]);
  // Sends no second request while the first one is waiting for a response.
  await cameras.watch(sara);
  // Three calls give two requests: the refused one and the repeat. The third call returns early
  // because Sara is already the requested member and her watch is asking, not ended.
  expect(room.server.dataOf('CAMERA_WATCH')).toHaveLength(2);
  scope.end();
});

test('asking to watch a camera that has just been switched off opens its window, but sends no request', async () => {
  const room = new TestRoom();
  model.room.joinState = INSIDE;
  await room.connect();
  const sara = addMember(8, 'Sara');
  const cameras = new CameraControl();
  const scope = new Scope();
  cameras.startObserving(scope);
  await cameras.watch(sara);
  // The observer is running, so Sara remains here only if the watch doesn't count as over once the
  // call has settled.
  expect(cameras.watchedMember).toBe(sara);
  expect(room.server.dataOf('CAMERA_WATCH')).toEqual([]);
  cameras.endWatch();
  expect(cameras.watchedMember).toBe(null);
  scope.end();
});

test("the window with the user's own camera stays open while the phone switches to its other camera", async () => {
  const room = new TestRoom();
  model.room.joinState = INSIDE;
  await room.connect();
  room.server.answers.ROOM_SELF_STATE = () => ['ROOM_SELF_STATE_OK'];
  room.device.liveMedia.countCameras = async () => 2;
  const cameras = new CameraControl();
  await cameras.toggleCamera();
  const seen: boolean[] = [];
  // The autorun records a value on each change, so even a brief false during the flip would show
  // up as an extra entry.
  const stop = autorun(() => seen.push(cameras.isOwnCameraOn));
  await cameras.flip();
  expect(seen).toEqual([true]);
  await cameras.toggleCamera();
  expect(seen).toEqual([true, false]);
  stop();
});

test('the camera stays on if the user switched it off and on again during the permission prompt', async () => {
  const room = new TestRoom();
  model.room.joinState = INSIDE;
  await room.connect();
  room.server.answers.ROOM_SELF_STATE = () => ['ROOM_SELF_STATE_OK'];
  const { liveMedia } = room.device;
  const open = liveMedia.open.bind(liveMedia);
  const allow: (() => void)[] = [];
  liveMedia.open = async (request) => {
    // Each opening waits for its own resolver, so the test decides when each permission prompt is
    // answered.
    await new Promise<void>((resolve) => allow.push(resolve));
    return open(request);
  };
  const cameras = new CameraControl();
  const first = cameras.toggleCamera();
  await vi.waitFor(() => expect(allow).toHaveLength(1));
  // This switches the camera off while the first prompt is still open, and must finish without
  // waiting for it.
  await cameras.toggleCamera();
  const second = cameras.toggleCamera();
  await vi.waitFor(() => expect(allow).toHaveLength(2));
  // The first start now finishes late. It finds the second start's promise in place of its own and
  // returns without clearing it, so the camera still counts as on.
  allow[0]?.();
  await first;
  expect(cameras.isOwnCameraOn).toBe(true);
  allow[1]?.();
  await second;
  expect(cameras.isOwnCameraOn).toBe(true);
  await cameras.toggleCamera();
});
