import { tr } from '../../i18n/translations';
import type { Conversation } from '../../model/conversations';
import { model } from '../../model/model';
import { asNickname } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { escapeHtml } from '../../text/html_tokenizer';
import type { Person } from '../member_reader';
import { peerOf, reachableIdOf } from '../members/peers';
import { isComing } from '../members/presence_lists';
import { doubtUnheard, isGivenUp, isUnsent } from './delivery';
import { privateLocalLine } from './private_lines';

/**
 * Whoever is writing now. In another room somebody can bear the name of a guest who is in this one: then they are
 * called by it with words around it, as nobody here is, and stand apart wherever people are known by their names.
 */
export function writerOf(person: Person): Person {
  const { nameId, nickname } = person;
  const namesake = reachableIdOf(peerOf(person));
  const isSomebodyElse = nameId > 0 && namesake > 0 && namesake !== nameId && !isComing(nameId);
  const name = tr('guest_of_same_name', { name: nickname });
  return isSomebodyElse ? { nameId, nickname: asNickname(name) } : person;
}

/**
 * The peer has this id now. With another one than before a guest has come in anew, or somebody else has under
 * their name. That is said once, however often they come, until something else is; and above what the user has
 * written and may not want to send any more.
 */
export function updatePeerId(conversation: Conversation, nameId: number): void {
  const { conversations, privateLines } = model.room;
  const { id, peerNameId: previousId, peerNickname: name } = conversation;
  if (nameId === 0 || nameId === previousId) return;
  conversations.change(conversation, { peerNameId: nameId });
  if (previousId === 0) return;
  doubtUnheard(id);
  const line = privateLocalLine(id, escapeHtml(tr('guest_came_anew', { name })));
  const lines = privateLines.rows.filter(({ conversationId }) => conversationId === id);
  const lastSettled = lines.findLastIndex((one) => !isUnsent(one) && !isGivenUp(one));
  if (lines[lastSettled]?.body === line.body) return;
  const notice = { ...line, time: platform.clock.now() };
  const pending = lines[lastSettled + 1];
  if (pending) privateLines.insertBefore(pending, notice);
  else privateLines.append(notice);
}
