/*
 * Checks that readPeerSignal always yields a usable signal: case and outer spaces are ignored,
 * unknown words become the first known value, numeric text becomes a number, and negative ids or
 * line indexes are replaced by 0 or undefined.
 */
import { expect, test } from 'vitest';
import { readPeerSignal } from './peer_signal';

test.each([
  [{}, { scope: 'call', kind: 'offer', media: 'audio', fromNameId: 0 }],
  [
    { scope: 'room_mic', kind: ' BYE ', media: ' Video' },
    { kind: 'bye', media: 'video' },
  ],
  [{ kind: 'constructor' }, { kind: 'offer' }],
  [
    { fromNameId: '17', callId: 4, roomNo: '  ' },
    { fromNameId: 17, callId: '4' },
  ],
  [{ fromNameId: '-3' }, { fromNameId: 0 }],
  [{ sdpMLineIndex: '0' }, { sdpMLineIndex: 0 }],
  [{ sdpMLineIndex: -1 }, { sdpMLineIndex: undefined }],
])(
  'missing and invalid fields of a signal get default values: %j is read as %j',
  (data, signal) => {
    expect(readPeerSignal(data)).toMatchObject(signal);
  },
);
