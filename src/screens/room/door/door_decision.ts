import type { DoorRequestEntry } from '../../../model/door';
import { model } from '../../../model/model';
import { removeDoorRequest } from '../../../session/door_queue';
import { KestroV2RoomBridge } from '../../../session/kestro_v2_room_bridge';
import { integerOf } from '../../../text/lenient';
import { CustomSnackBar } from '../../../ui/custom_snack_bar';

export function canModerateDoorRequests(): boolean {
  const rank = integerOf(model.room.MyRank);
  return rank >= 2 && rank <= 10;
}

/** Lets somebody in or sends them away. They leave the list once the server has done it. */
export async function sendDoorDecision(entry: DoorRequestEntry, accept: boolean): Promise<void> {
  const { RoomNo: roomNo } = model.room;
  if (entry.requestId === '' || !KestroV2RoomBridge.isConnected) {
    CustomSnackBar.customSnackBarError('door_request_expired');
  } else if (await KestroV2RoomBridge.roomGateDecide(accept, entry.requestId, roomNo)) {
    removeDoorRequest(entry);
  } else {
    CustomSnackBar.customSnackBarError('action_failed');
  }
}
