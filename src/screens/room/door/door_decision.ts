import { tr } from '../../../i18n/translations';
import type { DoorRequest } from '../../../model/door';
import { failureText } from '../../../remote/outcome';
import { answerDoorRequest } from '../../../session/room/door';
import { removeDoorRequest } from '../../../session/room/door_queue';
import { showFailure } from '../../../ui/snack_bars';

/** Another moderator was faster, or the visitor has given up. */
const REQUEST_OVER_CODES = /NOT_FOUND|NOT_ACTIVE|EXPIRED|ALREADY/;

/** Lets somebody in or sends them away. They leave the list once they no longer wait. */
export async function sendDoorDecision(request: DoorRequest, accept: boolean): Promise<void> {
  if (request.requestId === '') {
    showFailure(tr('error'), tr('door_request_expired'));
    return;
  }
  const outcome = await answerDoorRequest(request.requestId, accept);
  const isRequestOver = outcome.status === 'refused' && REQUEST_OVER_CODES.test(outcome.code);
  if (outcome.status === 'done' || isRequestOver) removeDoorRequest(request);
  if (outcome.status !== 'done') showFailure(tr('error'), failureText(outcome));
}
