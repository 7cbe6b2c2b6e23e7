import logout from '@material-symbols/svg-400/rounded/logout.svg';
import { makeAutoObservable, reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { DirectoryController } from '../../../directory/directory_controller';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { platform } from '../../../platform/platform';
import { conversations } from '../../../session/chat/conversations';
import { isUnsent } from '../../../session/chat/delivery';
import { type Leaving, roomConnection } from '../../../session/connection/room_connection';
import { leaveMic } from '../../../session/mic/mic_requests';
import type { Scope } from '../../../session/scope';
import { hasNewestLines } from '../../../session/visible_conversation';
import { showDialog } from '../../../ui/dialogs';
import { navigation } from '../../../ui/navigation';
import { NoticeCard } from '../../../ui/notice_card';
import { showFailure } from '../../../ui/snack_bars';

/** The way out of the room: always the same, whoever begins it. */
export class RoomExit {
  /** The user is on the way out; the server may take a moment. */
  leaving = false;

  constructor() {
    makeAutoObservable(this);
  }

  /** Leaves by itself when the connection doesn't come back while the user is here. */
  open(scope: Scope): void {
    scope.addCleanup(
      reaction(
        () => {
          const { joinState } = model.room;
          return joinState.kind === 'cut off' && joinState.now === 'given up';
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

  /** Asks first whether the user means it. Who is out of the room has no place to lose, but maybe messages. */
  async confirmAndLeaveRoom(): Promise<void> {
    // The connection may come back, or go, while the user reads what would be lost.
    const leaving = defaultLeaving();
    const isOut = model.room.joinState.kind === 'out';
    if ((isOut && !wouldLoseMessages()) || (await confirmRoomExit(leaving))) {
      await this.leaveRoomAndGoHome(leaving);
    }
  }

  /** Waits no longer for the way back into the room: what the user has there waits for them. */
  async giveUpConnection(): Promise<void> {
    await (model.room.isJoining ? this.leaveRoomAndGoHome() : this.confirmAndLeaveRoom());
  }

  async leaveRoomAndGoHome(leaving = defaultLeaving()): Promise<void> {
    if (this.leaving) return;
    this.leaving = true;
    // On the mic nobody waits for the server's answer: with the connection it ends anyway.
    void leaveMic(model.room.number);
    try {
      await roomConnection.leave(leaving);
    } finally {
      this.leaving = false;
    }
    navigation.replaceAll('/HomeScr');
    void DirectoryController.current.refreshAll();
  }
}

/** Who is on the way into a room can still come back to what they have there. */
function defaultLeaving(): Leaving {
  return model.room.isJoining ? 'for now' : 'for good';
}

/** Whether this page has what the user hasn't read, or what hasn't gone out. */
function wouldLoseMessages(): boolean {
  const { privateLines } = model.room;
  return hasNewestLines() && (conversations.unreadCount() > 0 || privateLines.rows.some(isUnsent));
}

/** What ends with the stay in the room. */
const ExitWarnings = observer(() => {
  const unread = conversations.unreadCount();
  return (
    <>
      {conversations.observed().length > 0 && (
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

async function confirmRoomExit(leaving: Leaving): Promise<boolean> {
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
        {leaving === 'for good' && <ExitWarnings />}
      </NoticeCard>
    ),
  });
  return answer === true;
}
