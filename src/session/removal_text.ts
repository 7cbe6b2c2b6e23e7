import { type TranslationKey, tr } from '../i18n/translations';
import { type ExclusionReason, endsStay, type Removal } from '../model/join_state';
import { model } from '../model/model';

const TEXTS: Readonly<Record<Removal, TranslationKey>> = {
  kicked: 'err_room_kicked',
  banned: 'err_room_banned',
  removed: 'removed_otherwise',
};

/** Why the user isn't in the room; "" if another page had taken over the stay but has been closed since. */
export function reasonText(reason: ExclusionReason): string {
  if (reason.why === 'refused') return reason.message;
  if (reason.why !== 'elsewhere') return reason.message || tr(TEXTS[reason.why]);
  const { activePage } = model.room;
  if (activePage === 'nobody') return '';
  // A page that was suspended may notice another page on this device only after the server's message. Until
  // then, the text names another device.
  return tr(activePage === 'this page' ? 'err_session_replaced' : 'room_open_elsewhere');
}

/** Why the user's actions in the room are no longer sent to the server; "" if they still are. */
export function removalText(): string {
  const { joinState } = model.room;
  return joinState.kind === 'out' && endsStay(joinState.reason) ? reasonText(joinState.reason) : '';
}
