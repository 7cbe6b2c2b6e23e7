/*
 * Checks the rules for showing the user's own camera to other members and for watching theirs. The
 * user is Nour, and a test room plays both the server and the phone: a test feeds in server
 * events, calls the camera functions, then compares the messages sent, the open devices and the
 * camera state. Setup provides a connected room and a server that agrees to requests, and single
 * tests replace or delete its answers. The order of events, replies and clock steps decides the
 * outcome. The model and the personal settings are shared objects, so setup writes them again
 * before a test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import { cutOff, INSIDE, OUTSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import { DEFAULT_ROOM_SETTINGS } from '../../model/room_settings';
import { personalSettings } from '../../settings/personal_settings';
import { warnIfChatHidden } from '../hidden_chat_warning';
import { toggleIgnored } from '../members/ignoring';
import { addMember, TestRoom } from '../testing';
import {
  flipCamera,
  isOwnCameraLive,
  startCamera,
  stopCamera,
  syncCameraAfterReconnect,
} from './own_camera';
import { requestCameraView, resumeWatching, stopWatching, watchOf } from './own_watches';
import { roomCameras } from './room_cameras';
import { acceptedViewers, answerWatchRequest, removeViewer, watchRequests } from './viewers';

// Vitest hoists this call above the imports and replaces the module's functions with mocks, so
// tests can count notifications through the calls to warnIfChatHidden.
vi.mock('../hidden_chat_warning');

/**
 * Nour is the user: events about id 5 concern the user's own camera. Both ids belong to registered
 * members, while the tests for guests use ids above 1,900,000,000.
 */
const NOUR = { nameId: 5, nickname: 'Nour' };
const SARA = { nameId: 8, nickname: 'Sara' };

let room: TestRoom;

// Restoring comes first so that spies of an earlier test are gone before the new room is built.
// The members are added after connecting, and Sara's camera is on so that the user can ask to
// watch it.
beforeEach(async () => {
  vi.restoreAllMocks();
  vi.clearAllMocks();
  room = new TestRoom();
  model.room.joinState = INSIDE;
  personalSettings.autoAcceptCameraWatch = false;
  await room.connect();
  addMember(5, 'Nour');
  addMember(8, 'Sara', { isCameraOn: true });
  room.server.answers.ROOM_SELF_STATE = () => ['ROOM_SELF_STATE_OK'];
  // Grants any camera request under the id w1, which is also the default id in receiveWatchEvent.
  // An event without an explicit id therefore belongs to the request the user has just sent.
  room.server.answers.CAMERA_WATCH = () => ['CAMERA_WATCH_OK', { requestId: 'w1' }];
});

/**
 * Simulates an event about a camera request: with "viewer", Sara watches the user's camera; with
 * "owner", the user watches hers.
 */
const receiveWatchEvent = (type: string, sides: 'viewer' | 'owner', requestId = 'w1') =>
  room.receive('CAMERA_WATCH_EVENT', {
    type,
    requestId,
    roomNo: '7',
    viewer: sides === 'viewer' ? SARA : NOUR,
    owner: sides === 'viewer' ? NOUR : SARA,
  });
/**
 * Data of the camera messages the app has sent, oldest first. An empty list proves that the server
 * was told nothing.
 */
const watched = () => room.server.dataOf('CAMERA_WATCH');
const live = () => room.device.liveMedia.live;

/** Connects the phones directly to each other, whatever happens to the server. */
async function connectPhones(): Promise<void> {
  // The media code is loaded on demand, so it has to be loaded before its methods can be replaced.
  // Making apply do nothing keeps the tests from building real connections, and isConnectedTo then
  // claims a link to whichever id is asked about.
  const media = await roomCameras.load();
  vi.spyOn(media, 'apply').mockReturnValue();
  vi.spyOn(media, 'isConnectedTo').mockReturnValue(true);
}

/** Makes the phone ask for permission before it opens a device; returns the function that grants it. */
function askBeforeOpening(): () => void {
  const { liveMedia } = room.device;
  // The original method is bound because it is called later without its object, after the property
  // has been overwritten.
  const open = liveMedia.open.bind(liveMedia);
  let allow = () => {};
  liveMedia.open = async (constraints) => {
    // The promise stays pending until the test grants permission. Until open has been called,
    // allow is still the empty function, so a test has to let the app get this far before
    // granting.
    await new Promise<void>((resolve) => {
      allow = resolve;
    });
    return open(constraints);
  };
  // Returns a wrapper and not allow itself, because allow is assigned again when the device is
  // opened. Returning it directly would hand out the empty function.
  return () => allow();
}

test('only members whom the user accepts become viewers', async () => {
  // The camera is still off, so the first request is rejected with the reason camera_off. The
  // second one, w0, adds no further message.
  await receiveWatchEvent('request', 'viewer');
  // Repeated requests don't each get a reply.
  await receiveWatchEvent('request', 'viewer', 'w0');
  expect(watched()).toEqual([
    { roomNo: '7', action: 'reject', requestId: 'w1', reason: 'camera_off' },
  ]);
  expect([watchRequests(), live()]).toEqual([[], []]);

  expect(await startCamera()).toBe('on');
  // No request w2 was ever received, so an event that claims it was accepted must not create a
  // viewer.
  await receiveWatchEvent('accepted', 'viewer', 'w2');
  expect(acceptedViewers()).toEqual([]);
  await receiveWatchEvent('request', 'viewer', 'w3');
  // If the server refuses the answer, the request stays open and Sara is not yet a viewer. That is
  // what allows the same request, w3, to be accepted again below.
  room.server.answers.CAMERA_WATCH = () => ['ERR', { code: 'NOT_IN_ROOM' }];
  expect(await answerWatchRequest('w3', true)).toMatchObject({ status: 'refused' });
  expect([watchRequests().length, acceptedViewers().length]).toEqual([1, 0]);
  room.server.answers.CAMERA_WATCH = () => ['CAMERA_WATCH_OK'];
  expect(await answerWatchRequest('w3', true)).toMatchObject({ status: 'done' });
  expect(acceptedViewers()).toEqual([{ ...SARA, isConnected: false }]);
  removeViewer(8);
  expect(acceptedViewers()).toEqual([]);
});

test('camera requests from people whom the user has removed or ignored are not accepted automatically', async () => {
  personalSettings.autoAcceptCameraWatch = true;
  await startCamera();
  await receiveWatchEvent('request', 'viewer');
  expect(acceptedViewers()).toHaveLength(1);
  toggleIgnored('Sara');
  expect(acceptedViewers()).toEqual([]);
  expect(watched().at(-1)).toMatchObject({ action: 'close', reason: 'owner_kicked' });
  // With w2 Sara is ignored, so her request waits for an answer. The toggle then stops ignoring
  // her, but w3 still waits, because she was removed as a viewer earlier. The count stays at 1
  // since her newer request takes the place of the older one, and the second toggle leaves her
  // ignored again.
  for (const request of ['w2', 'w3']) {
    await receiveWatchEvent('request', 'viewer', request);
    expect([acceptedViewers().length, watchRequests().length]).toEqual([0, 1]);
    toggleIgnored('Sara');
  }
  // The user can still accept somebody whom they ignore.
  expect(model.ignoredNicknames).toHaveLength(1);
  await answerWatchRequest('w3', true);
  // A change to the ignored names must not remove viewers it doesn't concern. Sara is ignored at
  // this point, yet she was accepted by hand and stays.
  toggleIgnored('Somebody else');
  expect(acceptedViewers()).toHaveLength(1);
});

// The columns are the id, the number of viewers expected to remain and the messages expected after
// the first accept. Id 8 is registered and keeps its place, while the guest id is disconnected
// with a close.
test.each([
  ['a registered member can continue to watch', 8, 1, []],
  [
    'a guest has to ask again, since somebody else may have their id by now',
    1_900_000_001,
    0,
    ['close'],
  ],
])(
  'after a viewer has briefly lost both the server and the link to the camera, %s',
  async (_, nameId, count, expectedActions) => {
    const viewer = { nameId, nickname: 'Viewer' };
    addMember(nameId, 'Viewer');
    await startCamera();
    const retry = vi.spyOn(await roomCameras.load(), 'retry');
    const askFor = (requestId: string) =>
      room.receive('CAMERA_WATCH_EVENT', { type: 'request', requestId, viewer, owner: NOUR });
    await askFor('w1');
    await answerWatchRequest('w1', true);
    // The viewer asks once more while already accepted. This open request must be gone after the
    // departure in both cases, even for the registered member, who is expected to ask again.
    await askFor('w2');
    await room.device.clock.advance(60);
    model.room.members.remove(nameId);
    // Nine seconds is within the time a registered member has to return. The guest is dropped
    // without that wait, since there is neither a link nor a list entry to prove who they are.
    await room.device.clock.advance(9000);
    expect([acceptedViewers().length, watchRequests()]).toEqual([count, []]);
    addMember(nameId, 'Viewer');
    await room.device.clock.advance(60);
    // The count serves twice: a viewer who was kept gets exactly one retry of the link upon
    // returning, and one who was dropped gets none.
    expect([acceptedViewers().length, retry.mock.calls.length]).toEqual([count, count]);
    expect(watched().map((data) => data?.action)).toEqual(['accept', ...expectedActions]);
  },
);

test('if the owner of a watched camera reconnects but the link stays lost, the app requests the camera again', async () => {
  await requestCameraView(8);
  await receiveWatchEvent('accepted', 'owner');
  // Simulates a link that does not recover by itself, which is the condition for asking again
  // after the owner's return.
  vi.spyOn(await roomCameras.load(), 'hasNoLinkTo').mockReturnValue(true);
  await room.device.clock.advance(60);
  model.room.members.remove(8);
  await room.device.clock.advance(9000);
  // While Sara is away the watch is kept as connecting and nothing is sent, so the one message is
  // still the first request. Her return starts the wait after which the second request goes out.
  expect([watchOf(8), watched().length]).toEqual([{ status: 'connecting' }, 1]);
  addMember(8, 'Sara', { isCameraOn: true });
  await room.device.clock.advance(3000);
  expect([watchOf(8), watched().length]).toEqual([{ status: 'asking' }, 2]);
});

test('watching ends if the other phone closes the link, but after an outage the camera is requested again', async () => {
  await requestCameraView(8);
  await receiveWatchEvent('accepted', 'owner');
  const hasNoLink = vi.spyOn(await roomCameras.load(), 'hasNoLinkTo').mockReturnValue(true);
  const actions = () => watched().map((data) => data?.action);
  // A closed link does not end the watch at once. The server connection is lost one second later,
  // and from then on the closing counts as part of an outage, so the watch survives the next three
  // seconds.
  roomCameras.onClosedByPeer(8);
  await room.device.clock.advance(1000);
  room.disconnect();
  roomCameras.onClosedByPeer(8);
  await room.device.clock.advance(3000);
  expect(watchOf(8)).toEqual({ status: 'connecting' });
  await room.connect();
  // Watching has to be resumed after the connection is back. As there is still no link, the camera
  // is requested a second time and the status returns to asking.
  resumeWatching();
  await room.device.clock.advance(3000);
  expect([watchOf(8), actions()]).toEqual([{ status: 'asking' }, ['request', 'request']]);

  await receiveWatchEvent('accepted', 'owner');
  // The report of a closed link is now contradicted by a link that exists, so the watch goes on.
  // Only when the link is really missing, with the server connected, does the same report end the
  // watch and send a close.
  hasNoLink.mockReturnValue(false);
  roomCameras.onClosedByPeer(8);
  await room.device.clock.advance(3000);
  expect(watchOf(8)).toEqual({ status: 'connecting' });
  hasNoLink.mockReturnValue(true);
  roomCameras.onClosedByPeer(8);
  await room.device.clock.advance(3000);
  expect(watchOf(8)).toMatchObject({ status: 'ended', wasRefused: false });
  expect(actions()).toEqual(['request', 'request', 'close']);
});

test.each([
  ['who is not in the member list yet', { nameId: 9, nickname: 'Hana' }, 9],
  ['whom the server names only by nickname', { nickname: 'Sara' }, 8],
])('a member %s can ask to see the camera and be accepted', async (_who, viewer, nameId) => {
  await startCamera();
  const request = { type: 'request', requestId: 'w1', viewer, owner: NOUR };
  await room.receive('CAMERA_WATCH_EVENT', request);
  // The request is kept as the server described the viewer. Hana counts as present although the
  // member list lacks her, because not having arrived yet differs from having left.
  expect(watchRequests()).toMatchObject([{ viewer }]);
  expect(await answerWatchRequest('w1', true)).toMatchObject({ status: 'done' });
  // A viewer known only by nickname has to be matched to an id: Sara becomes 8. Without the id,
  // her later departure could not be noticed.
  expect(acceptedViewers()).toMatchObject([{ nameId }]);
  addMember(9, 'Hana');
  await room.device.clock.advance(60);
  model.room.members.remove(nameId);
  // Once a viewer has been in the list and is then missing for 30 seconds, they lose access,
  // whichever way they were first identified.
  await room.device.clock.advance(30_000);
  expect(acceptedViewers()).toEqual([]);
});

test('after three camera requests from strangers, further requests are silent until the user accepts one', async () => {
  await startCamera();
  const ask = async (...ids: number[]) => {
    for (const id of ids) {
      const viewer = { nameId: 1_900_000_000 + id, nickname: `Guest ${id}` };
      const request = { type: 'request', requestId: `w${id}`, viewer, owner: NOUR };
      await room.receive('CAMERA_WATCH_EVENT', request);
    }
  };
  // Viewers who are accepted automatically don't count as requests.
  personalSettings.autoAcceptCameraWatch = true;
  // Four strangers are accepted automatically here. If they counted, the limit of three would be
  // used up before the first real request arrives.
  await ask(11, 12, 13, 14);
  personalSettings.autoAcceptCameraWatch = false;
  await ask(1, 2, 3, 4, 5);
  // Lists the requests that are not silent. Of w1 to w5, the first three are shown, and w4 and w5
  // are kept but quiet.
  const shown = () => watchRequests().flatMap((one) => (one.isQuiet ? [] : [one.requestId]));
  // Rejecting w1 leaves four requests and does not make the quiet ones visible. Accepting w2 does,
  // so w3, w4 and w5 are then shown together.
  await answerWatchRequest('w1', false);
  expect([shown(), watchRequests().length]).toEqual([['w2', 'w3'], 4]);
  await answerWatchRequest('w2', true);
  expect(shown()).toEqual(['w3', 'w4', 'w5']);
});

test('a camera request succeeds if an event confirms it, even without a reply', async () => {
  // Without these entries the server sends no reply, so the promises below can only be fulfilled
  // by the events.
  delete room.server.answers.CAMERA_WATCH;
  delete room.server.answers.ROOM_SELF_STATE;
  const watching = requestCameraView(8);
  // Lets the request go out before the event that confirms it arrives.
  await room.device.clock.advance(0);
  await receiveWatchEvent('accepted', 'owner');
  expect(await watching).toBe(true);
  expect(watchOf(8)).toEqual({ status: 'connecting' });

  const starting = startCamera();
  // The camera has to be opened before the server is told, so the test waits for the message
  // itself. An event sent earlier would have nothing to confirm.
  await vi.waitFor(() => expect(room.server.dataOf('ROOM_SELF_STATE')).toHaveLength(1));
  await room.receive('ROOM_SELF_STATE_EVENT', { nameId: 5, action: 'camera_on', value: true });
  expect(await starting).toBe('on');

  await receiveWatchEvent('request', 'viewer', 'w2');
  const answering = answerWatchRequest('w2', true);
  await receiveWatchEvent('accepted', 'viewer', 'w2');
  expect(await answering).toMatchObject({ status: 'done' });
  expect(acceptedViewers()).toHaveLength(1);
});

test('if a camera request is accepted late, watching starts only if the user still wants to watch', async () => {
  delete room.server.answers.CAMERA_WATCH;
  const watching = requestCameraView(8);
  // The user gives up before any answer arrives. The late acceptance must therefore be answered
  // with a close that names w1, or the owner would go on counting the user as a viewer.
  stopWatching(8);
  await room.device.clock.advance(30_000);
  expect(await watching).toBe(false);
  await receiveWatchEvent('accepted', 'owner');
  expect(watched().at(-1)).toMatchObject({ action: 'close', targetNameId: 8, requestId: 'w1' });

  await startCamera();
  await receiveWatchEvent('request', 'viewer', 'w2');
  const answering = answerWatchRequest('w2', true);
  await room.device.clock.advance(30_000);
  // An unanswered acceptance is not a refusal. The user's decision still stands, so the late event
  // turns the request into a viewer.
  expect(await answering).toMatchObject({ status: 'unanswered' });
  await receiveWatchEvent('accepted', 'viewer', 'w2');
  expect([watchRequests().length, acceptedViewers().length]).toEqual([0, 1]);
});

test('a member who withdraws a camera request while the user accepts it does not become a viewer', async () => {
  await startCamera();
  await receiveWatchEvent('request', 'viewer', 'w2');
  delete room.server.answers.CAMERA_WATCH;
  const answering = answerWatchRequest('w2', true);
  // The withdrawal arrives while the acceptance is waiting for its reply. It has to win, so that
  // finishing the answer does not bring back a request that no longer exists.
  await receiveWatchEvent('cancelled', 'viewer', 'w2');
  await answering;
  expect([watchRequests(), acceptedViewers()]).toEqual([[], []]);
});

test('the camera closes immediately, even without a connection, and the server is told later', async () => {
  await startCamera();
  room.disconnect();
  // Closing the device must not depend on the server. The camera_off message is sent by the sync
  // after the reconnect, which is why it still appears exactly once.
  await stopCamera();
  expect([live(), isOwnCameraLive()]).toEqual([[], false]);
  await room.connect();
  await syncCameraAfterReconnect();
  const actions = room.server.dataOf('ROOM_SELF_STATE').map((data) => data?.action);
  expect(actions).toEqual(['camera_on', 'camera_off']);
});

test('after a reload the server is told that the camera is off', async () => {
  await room.beginStay();
  await startCamera();
  await room.device.clock.advance(1000);
  room.endPage();
  await room.startPage();
  await room.connect();
  // The new page has no open camera, but the server was last told camera_on. The sync has to
  // correct that although nothing was switched off on this page.
  await syncCameraAfterReconnect();
  const actions = room.server.dataOf('ROOM_SELF_STATE').map((data) => data?.action);
  expect(actions).toEqual(['camera_on', 'camera_off']);
});

test('if the reply to switching on the camera is lost, the camera closes and the server is told that it is off', async () => {
  delete room.server.answers.ROOM_SELF_STATE;
  const starting = startCamera();
  // Advances in steps of a second so that promises can settle between timers, because one timeout
  // may lead to a further message with its own wait.
  for (let second = 0; second < 30; second++) await room.device.clock.advance(1000);
  expect([await starting, live()]).toEqual(['failed', []]);
  const actions = room.server.dataOf('ROOM_SELF_STATE').map((data) => data?.action);
  // The set drops repeated messages and keeps the order of their first appearance, so the test
  // does not depend on how often a message is sent.
  expect([...new Set(actions)]).toEqual(['camera_on', 'camera_off']);
});

// Each row gives the last wish of the user and the steps that lead to it. The calls marked void
// are left running on purpose, so that the next switch overlaps with them.
test.each([
  [
    'on, then off before the server has replied',
    'camera_off',
    async () => {
      delete room.server.answers.ROOM_SELF_STATE;
      void startCamera();
      await vi.waitFor(() => expect(room.server.dataOf('ROOM_SELF_STATE')).toHaveLength(1));
      room.server.answers.ROOM_SELF_STATE = () => ['ROOM_SELF_STATE_OK'];
      void stopCamera();
      // The confirmation of the first switch arrives after the user has changed their mind. It
      // must not turn the camera on again in the model.
      await room.receive('ROOM_SELF_STATE_EVENT', { nameId: 5, action: 'camera_on', value: true });
    },
  ],
  [
    'on, then off before the server is ready',
    'camera_off',
    async () => {
      room.server.answers.ROOM_SELF_STATE = () => ['ERR', { code: 'NOT_IN_ROOM' }];
      void startCamera();
      await vi.waitFor(() => expect(room.server.dataOf('ROOM_SELF_STATE')).toHaveLength(1));
      room.server.answers.ROOM_SELF_STATE = () => ['ROOM_SELF_STATE_OK'];
      void stopCamera();
    },
  ],
  [
    'off, then on before the server has replied',
    'camera_on',
    async () => {
      await startCamera();
      room.server.answers.ROOM_SELF_STATE = () => ['ERR', { code: 'NOT_IN_ROOM' }];
      void stopCamera();
      // Lets camera_off reach the server and be refused before the answer is changed. Otherwise
      // the refusal would not be part of the overlap.
      await room.device.clock.advance(0);
      room.server.answers.ROOM_SELF_STATE = () => ['ROOM_SELF_STATE_OK'];
      await startCamera();
    },
  ],
])(
  'only the last request to switch the camera on or off takes effect: %s',
  async (_, last, change) => {
    await change();
    // Ten seconds leave room for delayed messages. After that the last message, the user's wish
    // and the announced state all have to agree.
    for (let second = 0; second < 10; second++) await room.device.clock.advance(1000);
    const isOn = last === 'camera_on';
    expect(room.server.dataOf('ROOM_SELF_STATE').at(-1)?.action).toBe(last);
    expect([model.room.isOwnCameraOn, model.room.isCameraAnnounced]).toEqual([isOn, isOn]);
  },
);

test('the camera stays closed if permission is granted only after the user has left the room', async () => {
  const allow = askBeforeOpening();
  const starting = startCamera();
  await room.device.clock.advance(0);
  // The user leaves and is back before permission is granted, so the room looks the same as at the
  // start. A check of the current state alone would miss this; the departure itself has to cancel
  // the start.
  model.room.joinState = OUTSIDE;
  model.room.joinState = INSIDE;
  allow();
  expect(await starting).toBe('failed');
  expect([live(), room.server.dataOf('ROOM_SELF_STATE')]).toEqual([[], []]);
});

test('a camera that is switched off while its code is loading stays off', async () => {
  const starting = startCamera();
  // The start is still waiting when the camera is switched off. It has to notice this when it
  // continues, and report failed instead of opening the device.
  await stopCamera();
  expect(await starting).toBe('failed');
  expect(live()).toEqual([]);
});

test('the camera stays off if the user switches it off while the phone changes to its other camera', async () => {
  await startCamera();
  // Reports a second camera, so that there is one to change to.
  room.device.liveMedia.countCameras = async () => 2;
  const turning = flipCamera();
  await stopCamera();
  expect(await turning).toBe(false);
  expect(live()).toEqual([]);
});

test('a camera request is kept if it arrives while the phone changes to its other camera', async () => {
  await startCamera();
  room.device.liveMedia.countCameras = async () => 2;
  const allow = askBeforeOpening();
  const turning = flipCamera();
  await room.device.clock.advance(0);
  // The first camera is closed before the second is opened, so for a moment no device is live.
  // Judging by the open devices alone, a request arriving now would be rejected as if the camera
  // were off.
  expect(live()).toEqual([]);
  await receiveWatchEvent('request', 'viewer');
  // This request is for Sara's camera, not the user's. It is neither listed nor answered, so the
  // count stays at 1 and nothing is sent.
  await room.receive('CAMERA_WATCH_EVENT', {
    type: 'request',
    requestId: 'w2',
    viewer: { nameId: 11, nickname: 'Ann' },
    owner: SARA,
  });
  expect([watchRequests().length, watched()]).toEqual([1, []]);
  allow();
  expect(await turning).toBe(true);
  expect(await answerWatchRequest('w1', true)).toMatchObject({ status: 'done' });
  expect(acceptedViewers()).toHaveLength(1);
});

test('after a reconnect the server is told that the camera is on, and viewers can continue to watch', async () => {
  await startCamera();
  await receiveWatchEvent('request', 'viewer');
  await answerWatchRequest('w1', true);
  await receiveWatchEvent('request', 'viewer', 'w2');
  model.room.joinState = cutOff(INSIDE);
  await room.connect();
  model.room.joinState = INSIDE;
  // The server reports that the camera went off with the lost connection.
  await room.receive('ROOM_SELF_STATE_EVENT', { action: 'camera_off', nameId: 5 });
  resumeWatching();
  await syncCameraAfterReconnect();
  // The server sends a member list that is older than its knowledge of the camera.
  await room.receive('PRESENCE_STATE', { members: [{ ...NOUR, cameraOn: false }, SARA] });
  // The user's own phone knows best whether its camera is on, so the older list with cameraOn set
  // to false does not win. The two messages are the first announcement and the one after the
  // reconnect.
  expect([live(), model.room.members.find(5)?.isCameraOn]).toEqual([['video'], true]);
  expect(room.server.dataOf('ROOM_SELF_STATE')).toHaveLength(2);
  expect([acceptedViewers(), watchRequests()]).toEqual([[{ ...SARA, isConnected: false }], []]);
});

test("after a server restart, a guest who got a viewer's id or name cannot see the camera", async () => {
  const [mona, sami] = [1_900_000_001, 1_900_000_002];
  await room.receiveMembers([mona, 'Mona'], [sami, 'Sami']);
  await startCamera();
  // The viewer is given by id alone, so the nickname has to come from the member list. It is
  // needed later to notice that the id has changed hands.
  const request = { type: 'request', requestId: 'w1', viewer: { nameId: mona }, owner: NOUR };
  await room.receive('CAMERA_WATCH_EVENT', request);
  await answerWatchRequest('w1', true);
  expect(acceptedViewers()).toMatchObject([{ nameId: mona, nickname: 'Mona' }]);
  await connectPhones();

  await room.connect();
  await syncCameraAfterReconnect();
  expect(acceptedViewers()).toHaveLength(1);
  // The two guests have swapped ids. Comparing only the id or only the name would still find a
  // match for Mona, so both must belong together. The simulated link does not help either, since
  // it proves nothing once the id is listed again.
  await room.receiveMembers([mona, 'Sami'], [sami, 'Mona']);
  await room.device.clock.advance(60);
  expect(acceptedViewers()).toEqual([]);
});

test("watching a camera continues after a reconnect, but ends if somebody else has got the owner's id", async () => {
  const [mona, sami] = [1_900_000_001, 1_900_000_002];
  addMember(mona, 'Mona', { isCameraOn: true });
  await requestCameraView(mona);
  await room.receive('CAMERA_WATCH_EVENT', {
    type: 'accepted',
    requestId: 'w1',
    viewer: NOUR,
    owner: { nameId: mona, nickname: 'Mona' },
  });
  // Sara has not answered this request, unlike Mona. After the reconnect the accepted watch goes
  // on, while this one is dropped and its status becomes null.
  await requestCameraView(8);
  await room.connect();
  resumeWatching();
  // The server no longer knows the request that nobody has answered yet.
  expect([watchOf(mona), watchOf(8)]).toEqual([{ status: 'connecting' }, null]);
  await room.receiveMembers([mona, 'Sami'], [sami, 'Mona']);
  await room.device.clock.advance(60);
  expect(watchOf(mona)).toMatchObject({ status: 'ended', wasRefused: false });
  expect(room.texts.at(-1)).toBe(en.camera_watch_ended);
});

test('when somebody stops watching a camera, the phones also tell each other directly', async () => {
  await startCamera();
  await receiveWatchEvent('request', 'viewer', 'w2');
  await answerWatchRequest('w2', true);
  await requestCameraView(8);
  await receiveWatchEvent('accepted', 'owner');
  // Sara is both a viewer and an owner here, so her id does not tell which link she means. The
  // request id does: w2 ends her view of the user's camera, and w1 ends the user's view of hers.
  const bye = (requestId: string) => ({
    scope: 'room_camera',
    kind: 'bye',
    roomNo: '7',
    fromNameId: 8,
    payload: { requestId },
  });
  await room.receive('WEBRTC_SIGNAL_EVENT', bye('w2'));
  expect([acceptedViewers(), watchOf(8)]).toEqual([[], { status: 'connecting' }]);
  await room.receive('WEBRTC_SIGNAL_EVENT', bye('w1'));
  expect(watchOf(8)).toMatchObject({ status: 'ended', wasRefused: false });

  await receiveWatchEvent('request', 'viewer', 'w3');
  await answerWatchRequest('w3', true);
  removeViewer(8);
  // The same holds in the other direction: removing a viewer sends a direct signal with the id of
  // the request that let them in.
  expect(room.server.dataOf('WEBRTC_SIGNAL').at(-1)).toMatchObject({
    kind: 'bye',
    toNameId: 8,
    payload: { requestId: 'w3' },
  });
});

test('the user is notified once when the room switches off their camera', async () => {
  const turnOff = async () => {
    await room.receive('ROOM_MOD_EVENT', { action: 'camera_disable', targetNameId: 5 });
    await room.receive('ROOM_SELF_STATE_EVENT', { action: 'camera_off', nameId: 5 });
  };
  // The camera is off, so there is nothing to report. Once it is on, the two events of turnOff
  // describe the same closing and must lead to one notification.
  await turnOff();
  expect(warnIfChatHidden).not.toHaveBeenCalled();
  await startCamera();
  await turnOff();
  expect(vi.mocked(warnIfChatHidden).mock.calls).toEqual([['Camera off']]);
});

test('a viewer who is missing from the room for 20 s can continue to watch, but not after 30 s', async () => {
  await connectPhones();
  await startCamera();
  await receiveWatchEvent('request', 'viewer');
  await answerWatchRequest('w1', true);
  await room.device.clock.advance(60);
  model.room.members.remove(8);
  // The simulated link does not extend the time an absent viewer has. Sara is still accepted after
  // 20 seconds, so she can return.
  await room.device.clock.advance(20_000);
  expect(acceptedViewers()).toHaveLength(1);
  addMember(8, 'Sara');
  // The timer started by the first absence runs out during these 30 seconds. Sara is back by then,
  // so it must check again who is absent and leave her alone. The later absence gets a full wait
  // of its own.
  await room.device.clock.advance(30_000);
  expect(acceptedViewers()).toHaveLength(1);
  model.room.members.remove(8);
  await room.device.clock.advance(30_000);
  expect(acceptedViewers()).toEqual([]);
});

// Each row names a cause, the event that triggers it and the one text expected. The third row
// shows that the action camera_off decides, even if the value beside it is true.
test.each([
  [
    'a moderator',
    () => room.receive('ROOM_MOD_EVENT', { action: 'camera_disable', targetNameId: 5 }),
    'Camera off',
  ],
  [
    'the server',
    () => room.receive('ROOM_SELF_STATE_EVENT', { action: 'camera_off', value: false, nameId: 5 }),
    'Camera off',
  ],
  [
    'a server that sends the value true',
    () => room.receive('ROOM_SELF_STATE_EVENT', { action: 'camera_off', value: true, nameId: 5 }),
    'Camera off',
  ],
  [
    'a room event',
    () => room.receive('ROOM_EVENT', { type: 'camera_policy_disabled', message: '' }),
    en.room_cameras_stopped,
  ],
  [
    'a change of the room settings',
    () => room.receive('ROOM_SETTINGS_UPDATED', { room: { roomNo: '7', cam_set1: '3' } }),
    en.room_cameras_stopped,
  ],
  [
    'a removal from the room',
    () => room.receive('ROOM_LEAVE', { reason: 'kicked' }),
    'You were removed from the room',
  ],
])(
  "the user's camera can be closed by %s, and they are notified once",
  async (_, happen, message) => {
    await startCamera();
    // Makes sure that the camera was really open, since an empty list afterwards would otherwise
    // prove nothing.
    expect(live()).toEqual(['video']);
    await happen();
    expect(live()).toEqual([]);
    expect(vi.mocked(warnIfChatHidden).mock.calls).toEqual([[message]]);
  },
);

test('removing a user from the room disconnects the viewers of their camera', async () => {
  await startCamera();
  await receiveWatchEvent('request', 'viewer');
  await answerWatchRequest('w1', true);
  await room.receive('ROOM_LEAVE', { reason: 'kicked' });
  // The viewers have to be told even though the user is no longer in the room. The close names the
  // viewer and gives the owner's camera as the reason.
  expect(watched().at(-1)).toMatchObject({
    action: 'close',
    targetNameId: 8,
    reason: 'owner_camera_off',
  });
});

test('the user stops watching cameras when the room forbids them', async () => {
  await requestCameraView(8);
  await room.receive('ROOM_EVENT', { type: 'camera_policy_disabled' });
  expect(watchOf(8)).toMatchObject({ status: 'ended', wasRefused: false });
  expect(room.texts).toContain(en.room_cameras_stopped);
  // Tags are removed from the server's text, but entities such as &amp; stay as they are. Without
  // a message, the app's own text is shown.
  const message = '<b>No cameras</b> after 9 &amp; before 5';
  await room.receive('ROOM_EVENT', { type: 'camera_policy_disabled', message });
  expect(room.texts.at(-1)).toBe('No cameras after 9 &amp; before 5');
  // The event stops the cameras but does not rewrite the room's settings, which still allow
  // everybody.
  expect(model.room.settings.cameraPolicy).toBe('everybody');
});

test("if the server rejects the user's camera, it stays closed and the user is told why", async () => {
  room.server.answers.ROOM_SELF_STATE = () => ['ERR', { code: 'CAMERA_MEMBERS_ONLY' }];
  expect(await startCamera()).toBe('refused');
  expect(room.texts).toEqual(['The camera is for members only']);
  // A code without a text of its own leads to the general refusal. An error that has only a
  // message shows that message without its tags.
  room.server.answers.ROOM_SELF_STATE = () => ['ERR', { code: 'CAMERA_ASLEEP' }];
  await startCamera();
  expect(room.texts.at(-1)).toBe(en.camera_refused);
  room.server.answers.ROOM_SELF_STATE = () => ['ERR', { message: '<b>Not now</b>' }];
  await startCamera();
  expect(room.texts.at(-1)).toBe('Not now');
  // A phone that denies access is told apart from a refusal: the result is an Error. A room policy
  // of nobody gives refused again.
  room.device.liveMedia.allowed.clear();
  expect(await startCamera()).toBeInstanceOf(Error);
  model.room.settings = { ...DEFAULT_ROOM_SETTINGS, cameraPolicy: 'nobody' };
  expect(await startCamera()).toBe('refused');
  expect(live()).toEqual([]);
});

test('a separate room setting decides who can watch cameras', async () => {
  // The policy for showing a camera does not limit watching, so this request is sent. The view
  // policy stops the next one before it reaches the server, which leaves one message in total.
  model.room.settings = { ...DEFAULT_ROOM_SETTINGS, cameraPolicy: 'admins' };
  expect(await requestCameraView(8)).toBe(true);
  model.room.settings = { ...DEFAULT_ROOM_SETTINGS, cameraViewPolicy: 'members' };
  expect(await requestCameraView(8)).toBe(false);
  expect(watched()).toHaveLength(1);
  expect(room.texts).toEqual([en.camera_watch_members_only]);
});

test('watching ends when the owner switches off the camera', async () => {
  await requestCameraView(8);
  const off = { action: 'camera_off', value: false };
  // Somebody else's camera goes off first. The watch of Sara must not react to an event with id 9.
  await room.receive('ROOM_SELF_STATE_EVENT', { ...off, nameId: 9 });
  expect(watchOf(8)).toEqual({ status: 'asking' });
  await room.receive('ROOM_SELF_STATE_EVENT', { ...off, nameId: 8 });
  expect(watchOf(8)).toMatchObject({ status: 'ended', wasRefused: false });
});

test.each(['closed', 'expired', 'cancelled'])(
  'a late event that an earlier camera request was %s does not end the new request',
  async (end) => {
    await requestCameraView(8);
    await receiveWatchEvent('accepted', 'owner');
    stopWatching(8);
    // The new request has no id from the server yet, so the late event with w1 cannot be compared
    // with it. It has to be recognized as part of the watch that was stopped.
    room.server.answers.CAMERA_WATCH = () => null;
    void requestCameraView(8);
    await receiveWatchEvent(end, 'owner');
    expect(watchOf(8)).toEqual({ status: 'asking' });
  },
);

// An id in the reply shows that the request exists, even beside ok set to false, so the first row
// keeps asking. The other two end at first, but an acceptance that arrives afterwards still starts
// the connection.
test.each([
  ['CAMERA_WATCH_OK', { ok: false, requestId: 'w1' }, 'asking'],
  ['CAMERA_WATCH_OK', { ok: false }, 'ended'],
  ['ERR', { code: 'SERVER_BUSY' }, 'ended'],
])(
  'a camera request can still be accepted after the server has replied with %s %j',
  async (op, answer, status) => {
    room.server.answers.CAMERA_WATCH = () => [op, answer];
    expect(await requestCameraView(8)).toBe(status === 'asking');
    expect(watchOf(8)).toMatchObject({ status });
    await receiveWatchEvent('accepted', 'owner');
    expect(watchOf(8)).toEqual({ status: 'connecting' });
  },
);

test('a camera request can expire even if the server has sent no id for it', async () => {
  room.server.answers.CAMERA_WATCH = () => ['CAMERA_WATCH_OK'];
  await requestCameraView(8);
  // No earlier request used w1, so an event with this unknown id is taken to mean the current
  // request and ends it.
  await receiveWatchEvent('expired', 'owner');
  expect(watchOf(8)).toMatchObject({ status: 'ended' });
});

test('the user sees whether a camera request was accepted or rejected, and why', async () => {
  const asking = requestCameraView(8);
  expect(watchOf(8)).toEqual({ status: 'asking' });
  expect(await asking).toBe(true);
  await receiveWatchEvent('accepted', 'owner');
  expect(watchOf(8)).toEqual({ status: 'connecting' });
  await receiveWatchEvent('closed', 'owner');
  expect(watchOf(8)).toMatchObject({ status: 'ended', wasRefused: false });
  // The watch has already ended, so stopping it clears the status and sends nothing. The count
  // stays at the one request.
  stopWatching(8);
  expect([watchOf(8), watched().length]).toEqual([null, 1]);

  await requestCameraView(8);
  // A rejection sets wasRefused, unlike the closing above. An error code from the server counts as
  // a refusal too, and its text is kept as the reason.
  await room.receive('CAMERA_WATCH_EVENT', { type: 'rejected', requestId: 'w1', viewer: NOUR });
  expect(watchOf(8)).toMatchObject({ status: 'ended', wasRefused: true });
  room.server.answers.CAMERA_WATCH = () => ['ERR', { code: 'CAMERA_NOT_ACTIVE' }];
  expect(await requestCameraView(8)).toBe(false);
  expect(watchOf(8)).toMatchObject({ wasRefused: true, reason: 'This member’s camera is off' });
});
