import { model } from '../model/model';
import type { PeerSignal } from '../remote/peer_signal';
import { isDone } from './requests';

/** Tells another member's device something through the server; false when it didn't get there. */
export function sendSignal(signal: PeerSignal): Promise<boolean> {
  return isDone((transport) => transport.webrtcSignal({ ...signal, roomNo: model.room.number }));
}
