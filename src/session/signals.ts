/*
 * Sends call, room microphone and room camera signals through the server, each with a fixed
 * payload chosen by its scope and kind.
 */
import { model } from '../model/model';
import type { PeerSignal } from '../remote/peer_signal';
import type { JsonObject } from '../text/lenient_json';
import { notifyServer } from './requests';

/**
 * Every scope must have an entry, but a kind may be missing from it; its payload is then
 * undefined.
 */
type Payloads = Readonly<
  Record<PeerSignal['scope'], Partial<Record<PeerSignal['kind'], JsonObject>>>
>;

const PAYLOADS: Payloads = {
  call: {
    offer: { role: 'private_call_caller' },
    answer: { role: 'private_call_callee' },
    renegotiate: { role: 'private_call_callee', reason: 'transport_reconnected' },
  },
  room_mic: {
    offer: { role: 'room_mic_sender' },
    answer: { role: 'room_mic_listener' },
    renegotiate: { reason: 'listener_sync' },
  },
  room_camera: {
    offer: { role: 'room_camera_sender' },
    answer: { role: 'room_camera_viewer' },
    renegotiate: { role: 'room_camera_viewer_request' },
  },
};

/**
 * Sends a signal to another member's device through the server. Resolves with false if the server
 * didn't accept it.
 */
export function sendSignal(signal: PeerSignal): Promise<boolean> {
  const payload = PAYLOADS[signal.scope][signal.kind];
  const { number: roomNo } = model.room;
  // The order of the spread matters: a field of the signal replaces the default before it, while
  // the current room's number replaces one in the signal.
  return notifyServer((transport) => transport.webrtcSignal({ payload, ...signal, roomNo }));
}
