import { reaction, when } from 'mobx';
import { account, sessionEndedText } from '../../../account/account';
import { appLock } from '../../../account/lock/app_lock';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { timeSince } from '../../../platform/clock';
import { platform } from '../../../platform/platform';
import { unprovenReturns } from '../../../session/connection/name_proof';
import { persistedStay } from '../../../session/persistence/persisted_stay';
import { closeDialogs } from '../../../ui/dialogs';
import { showWarning } from '../../../ui/snack_bars';
import { roomExit } from './room_exit';

/**
 * While servers restart, they reject valid sessions, too, and a check would soon sign the user out. So the
 * session is checked only if it has been rejected for this long, without an outage in between.
 */
const UNCHECKED_MS = 40_000;

// Closes a room that the user has entered through their account when they sign out. If the session ends by
// itself, the room closes only once the server no longer lets them in.

account.signOuts.listen(() => {
  const { kind } = model.room.joinState;
  const isOpen = kind !== 'outside' && kind !== 'leaving';
  if (isOpen && model.usesAccountName) void closeRoom(tr('logged_out'));
});

/** Since when each attempt to reconnect has been rejected; null if the latest one wasn't. */
let rejectedSince: number | null = null;
reaction(
  () => {
    const { joinState } = model.room;
    return joinState.kind === 'cut off' && joinState.message !== '';
  },
  (isRejected) => {
    if (!isRejected) rejectedSince = null;
  },
);

unprovenReturns.listen(async (proof) => {
  const { room } = model;
  // The room's server also rejects the user while the account service is down.
  if (proof.status !== 'refused') rejectedSince = null;
  rejectedSince ??= platform.clock.now();
  const isUnchecked = timeSince(platform.clock, rejectedSince) < UNCHECKED_MS;
  // The end of the session also removes the PIN.
  const { hasPin } = await appLock.state();
  if (await persistedStay.isOwnerSignedIn()) {
    if (isUnchecked) return;
    await account.confirmSession();
    if (await persistedStay.isOwnerSignedIn()) return;
  }
  const isReconnecting = model.room === room && room.joinState.kind === 'cut off';
  if (isReconnecting) await closeRoom(sessionEndedText(hasPin));
});

/** Leaves the room, but keeps the user's conversations and drafts on the device until they sign in again. */
async function closeRoom(reason: string): Promise<void> {
  closeDialogs(({ outlivesAccount }) => !outlivesAccount);
  await roomExit.leaveRoomAndGoHome('for now');
  // The user may be looking at the tab in which they have signed out.
  await when(() => model.isAppInForeground);
  showWarning(reason, tr('info'));
}
