import { tr } from '../../../i18n/translations';
import type { DoorRequest } from '../../../model/door';
import { model } from '../../../model/model';
import { lifecycle } from '../../../session/connection/lifecycle';
import { answerDoorRequest } from '../../../session/room/door';
import { removeDoorRequest } from '../../../session/room/door_queue';
import { showFailure } from '../../../ui/snack_bars';

/** Lets somebody in or sends them away. They leave the list once the server has done it. */
export async function sendDoorDecision(request: DoorRequest, accept: boolean): Promise<void> {
  if (request.requestId === '' || !lifecycle.isConnected) {
    showFailure(tr('error'), tr('door_request_expired'));
  } else if (await answerDoorRequest(accept, request.requestId, model.room.number)) {
    removeDoorRequest(request);
  } else {
    showFailure(tr('error'), tr('action_failed'));
  }
}
