import logout from '@material-symbols/svg-400/rounded/logout.svg';
import { makeAutoObservable, reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { DirectoryController } from '../../../directory/directory_controller';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { platform } from '../../../platform/platform';
import { conversations } from '../../../session/chat/conversations';
import { isUnsent } from '../../../session/chat/delivery';
import { type LeaveDuration, roomConnection } from '../../../session/connection/room_connection';
import { leaveMic } from '../../../session/mic/mic_requests';
import type { Scope } from '../../../session/scope';
import { hasNewestLines } from '../../../session/visible_conversation';
import { showDialog } from '../../../ui/dialogs';
import { navigation } from '../../../ui/navigation';
import { NoticeCard } from '../../../ui/notice_card';
import { showFailure } from '../../../ui/snack_bars';

/** Handles every way out of the room: the app's buttons, the lock screen, and giving up on a lost connection. */
export class RoomExit {
  /** Whether the user is leaving the room. The server may take a moment to respond. */
  isLeaving = false;

  constructor() {
    makeAutoObservable(this);
  }

  /** Leaves automatically if the app gives up reconnecting while the user is on the room's screen. */
  startObserving(scope: Scope): void {
    scope.addCleanup(
      reaction(
        () => {
          const { joinState } = model.room;
          return joinState.kind === 'cut off' && joinState.phase === 'given up';
        },
        (hasGivenUp) => {
          if (hasGivenUp && navigation.currentRoute === '/RoomChatScr') {
            void this.leaveRoomAndGoHome().then(() =>
              showFailure(tr('room_connection_lost_title'), tr('room_reconnect_over')),
            );
          }
        },
      ),
    );
  }

  /**
   * Leaves the room after asking for confirmation. A user who is already out of the room is asked
   * only if messages would be lost. The default mode is determined before asking, because the
   * connection may be lost or restored while the user reads the warnings.
   */
  async confirmAndLeaveRoom(mode = defaultLeaveMode()): Promise<void> {
    const isOut = model.room.joinState.kind === 'out';
    if ((isOut && !wouldLoseMessages()) || (await confirmRoomExit(mode))) {
      await this.leaveRoomAndGoHome(mode);
    }
  }

  /**
   * Stops reconnecting and leaves, but keeps the user's conversations and other data in the room
   * until they return. If they are already out of the room, does the same as
   * `confirmAndLeaveRoom()`.
   */
  async giveUpConnection(): Promise<void> {
    await (model.room.isJoining ? this.leaveRoomAndGoHome() : this.confirmAndLeaveRoom());
  }

  async leaveRoomAndGoHome(mode = defaultLeaveMode()): Promise<void> {
    if (this.isLeaving) return;
    this.isLeaving = true;
    // Doesn't wait for the reply, because the user's turn at the mic ends with the connection anyway.
    void leaveMic(model.room.number);
    try {
      await roomConnection.leave(mode);
    } finally {
      this.isLeaving = false;
    }
    navigation.replaceAll('/HomeScr');
    void DirectoryController.current.refreshAll();
  }
}

/** Shared, because leaving can also start outside the room's screen. */
export const roomExit = new RoomExit();

/** If the user leaves while entering or reconnecting, their data in the room is kept until they return. */
function defaultLeaveMode(): LeaveDuration {
  return model.room.isJoining ? 'for now' : 'for good';
}

/** Whether this page has unread or unsent messages. */
function wouldLoseMessages(): boolean {
  const { privateLines } = model.room;
  return hasNewestLines() && (conversations.unreadCount() > 0 || privateLines.rows.some(isUnsent));
}

/** Warns the user about what they would lose by leaving the room. */
const ExitWarnings = observer(() => {
  const unread = conversations.unreadCount();
  return (
    <>
      {conversations.all.length > 0 && (
        <p>
          {tr('confirm_exit_private')}{' '}
          {unread > 0 && <b>{tr('confirm_exit_unread', { count: unread })}</b>}
        </p>
      )}
      <p>
        <small>{tr('confirm_exit_unsent')}</small>
      </p>
    </>
  );
});

async function confirmRoomExit(mode: LeaveDuration): Promise<boolean> {
  platform.phone.selectionClick();
  const title = tr('confirm_exit_title');
  const answer = await showDialog<boolean>({
    label: title,
    content: (close) => (
      <NoticeCard
        actions={[
          { label: tr('stay_in_room'), run: () => close(false) },
          { label: tr('leave_room'), run: () => close(true) },
        ]}
        icon={logout}
        title={title}
      >
        <p>{tr('confirm_exit_message')}</p>
        {mode === 'for good' && <ExitWarnings />}
      </NoticeCard>
    ),
  });
  return answer === true;
}
