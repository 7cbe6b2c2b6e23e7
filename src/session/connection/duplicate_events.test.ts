import { expect, test } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { Transport } from '../../remote/transport';
import { RoomSession } from '../room_session';
import { isDuplicateEvent } from './duplicate_events';

test.each([
  ['MIC_STATE', { seq: 4 }, { seq: 4, holders: [] }, true],
  ['MIC_STATE', { seq: 4 }, { seq: 5 }, false],
  ['MIC_STATE', {}, {}, false],
  ['MIC_STATE', { seq: 0 }, { seq: 0, holders: [] }, false],
  ['CHAT_MSG', { eventId: 'a' }, { eventId: 'a' }, false],
  ['ROOM_EVENT', { type: 'x', nameId: 1, ts: 1 }, { type: 'x', nameId: 1, ts: 1 }, true],
  ['ROOM_EVENT', { type: 'x', nameId: 1, ts: 1 }, { type: 'x', nameId: 1, ts: 2 }, false],
  ['USER_WARNING_EVENT', { eventId: 'a' }, { eventId: 'a' }, true],
  ['NEW_EVENT', { eventId: 'a' }, { eventId: 'a' }, true],
  ['DM_CONTROL_EVENT', { eventId: 'a' }, { eventId: 'a' }, false],
  // The member may have been unmuted in the meantime.
  ['ROOM_MOD_EVENT', { action: 'mute', nameId: 1 }, { action: 'mute', nameId: 1 }, false],
  ['CAMERA_WATCH_EVENT', { requestId: 1, type: 'x' }, { requestId: 1, type: 'x' }, true],
  // Without an event id, different ICE candidates of a call look the same.
  ['WEBRTC_SIGNAL_EVENT', { callId: 1, kind: 'ice' }, { callId: 1, kind: 'ice' }, false],
  ['CALL_EVENT', { callId: 1, seq: 2 }, { callId: 1, seq: 2 }, true],
])('the event %s %j, followed by %j, counts as a duplicate: %s', (op, first, second, repeated) => {
  setPlatform(fakePlatform());
  const session = new RoomSession(new Transport());
  expect(isDuplicateEvent(op, first, session)).toBe(false);
  expect(isDuplicateEvent(op, second, session)).toBe(repeated);
});
