import { tr } from '../../i18n/translations';
import type { Conversation } from '../../model/conversations';
import { model } from '../../model/model';
import { asNickname } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { escapeHtml } from '../../text/html_tokenizer';
import type { Person } from '../member_reader';
import { peerOf, reachableIdOf } from '../members/peers';
import { hasJoinEvent } from '../members/presence_lists';
import { isGivenUp, isUnsent, markUnconfirmedUnanswered } from './delivery';
import { privateLocalLine } from './private_lines';

/**
 * Returns the sender of a new message, renamed if necessary. The message may come from another room,
 * where somebody has the same name as a guest in this room. Their name is then extended, so that the
 * two stay separate wherever people are identified by name.
 */
export function distinguishNamesake(person: Person): Person {
  const { nameId, nickname } = person;
  const namesake = reachableIdOf(peerOf(person));
  const isSomebodyElse = nameId > 0 && namesake > 0 && namesake !== nameId && !hasJoinEvent(nameId);
  const name = tr('guest_of_same_name', { name: nickname });
  return isSomebodyElse ? { nameId, nickname: asNickname(name) } : person;
}

/**
 * Stores the peer's current id. If the id has changed, a guest has reconnected, or somebody else has
 * taken their name. A line in the conversation says so. It appears above unsent messages, since the
 * user may no longer want to send them, and isn't repeated while it is the last line.
 */
export function updatePeerId(conversation: Conversation, nameId: number): void {
  const { conversations, privateLines } = model.room;
  const { id, peerNameId: previousId, peerNickname: name } = conversation;
  if (nameId === 0 || nameId === previousId) return;
  conversations.change(conversation, { peerNameId: nameId });
  if (previousId === 0) return;
  markUnconfirmedUnanswered(id);
  const line = privateLocalLine(id, escapeHtml(tr('guest_came_anew', { name })));
  const lines = privateLines.rows.filter(({ conversationId }) => conversationId === id);
  const lastSettled = lines.findLastIndex((one) => !isUnsent(one) && !isGivenUp(one));
  if (lines[lastSettled]?.body === line.body) return;
  const datedLine = { ...line, time: platform.clock.now() };
  const pending = lines[lastSettled + 1];
  if (pending) privateLines.insertBefore(pending, datedLine);
  else privateLines.append(datedLine);
}
