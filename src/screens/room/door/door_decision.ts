import { tr } from '../../../i18n/translations';
import type { DoorRequest } from '../../../model/door';
import { failureText } from '../../../remote/outcome';
import { answerDoorRequest } from '../../../session/room/door';
import { removeDoorRequest } from '../../../session/room/door_queue';
import { showFailure } from '../../../ui/snack_bars';

/**
 * Error codes for a door request that is no longer open, because another moderator has answered it
 * or the visitor has left.
 */
const REQUEST_OVER_CODES = /NOT_FOUND|NOT_ACTIVE|EXPIRED|ALREADY/;

/** Admits or rejects a visitor. Removes their request from the list once it is no longer open. */
export async function sendDoorDecision(request: DoorRequest, accept: boolean): Promise<void> {
  if (request.requestId === '') {
    showFailure(tr('error'), tr('door_request_expired'));
    return;
  }
  const outcome = await answerDoorRequest(request, accept);
  const isRequestOver = outcome.status === 'refused' && REQUEST_OVER_CODES.test(outcome.code);
  if (outcome.status === 'done' || isRequestOver) removeDoorRequest(request);
  if (outcome.status !== 'done') showFailure(tr('error'), failureText(outcome));
}
