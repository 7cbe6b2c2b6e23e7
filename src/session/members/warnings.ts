/*
 * Receives moderators' warnings addressed to the user, and sends the user's own warnings and
 * reports about other members. An incoming warning takes two paths: a highlighted line in the
 * conversation and a snack bar. Outgoing calls read the room number from the model when they are
 * made and resolve to an `Outcome`.
 */
import { tr, withColon } from '../../i18n/translations';
import { model } from '../../model/model';
import { localRefusal, type Outcome } from '../../remote/outcome';
import { bidiIsolate } from '../../text/bidi';
import { integerOf, textOf } from '../../text/lenient_json';
import { plainTextWithSmiles } from '../../text/plain_text';
import { toOutgoingText, truncateText } from '../../text/smiles';
import { showWarning } from '../../ui/snack_bars';
import { type Person, readActor } from '../member_reader';
import { appendHighlightedLine } from '../non_message_lines';
import { sendRequest } from '../requests';
import type { MessageHandlers } from '../room_session';
import { seesRoomLines } from '../visible_conversation';
import { requestAboutMember } from './member_request';

/** The longest warning that a moderator can write. Longer ones from other clients are cut off. */
export const MAX_WARNING_LENGTH = 500;

/** Shows warnings that moderators send to the user. */
export const warningHandlers: MessageHandlers = {
  USER_WARNING_EVENT(data) {
    // Ids of 0 or less count as unknown. The event is dropped only when both ids are known and
    // differ: target 8 is ignored by user 5, but target 0 is shown.
    const [target, ownNameId] = [integerOf(data.targetNameId), model.ownNameId];
    if (target > 0 && ownNameId > 0 && target !== ownNameId) return;
    // Cutting comes after the conversion, so the limit applies to the text as shown.
    const message = truncateText(plainTextWithSmiles(textOf(data.message)), MAX_WARNING_LENGTH);
    if (message === '') return;
    // `||` also replaces an empty name, not just a missing one.
    const sender = readActor(data) || tr('administration');
    appendHighlightedLine({
      kind: 'warning',
      text: `${withColon(tr('warning_from_label', { name: sender }))} ${bidiIsolate(message)}`,
    });
    showWarning(message, tr('warning_message'), seesRoomLines());
  },
};

export function warnMember(member: Person, message: string): Promise<Outcome> {
  const roomNo = model.room.number;
  return requestAboutMember(member, (transport, { nameId: targetNameId }) =>
    transport.userWarning({
      message: toOutgoingText(message),
      roomNo,
      targetNameId,
    }),
  );
}

export async function reportMember(report: {
  readonly category: string;
  readonly detail: string;
  readonly targetNameId: number;
  readonly targetNickname: string;
}): Promise<Outcome> {
  // Without a usable id the report is refused here, and no request is sent.
  if (report.targetNameId <= 0) return localRefusal(tr('user_not_available'));
  const roomNo = model.room.number;
  return sendRequest((transport) => transport.userReport({ ...report, roomNo }));
}
