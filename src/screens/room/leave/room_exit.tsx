import logout from '@material-symbols/svg-400/rounded/logout.svg';
import { makeAutoObservable, reaction } from 'mobx';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { platform } from '../../../platform/platform';
import { KestroV2RoomBridge } from '../../../session/kestro_v2_room_bridge';
import type { Scope } from '../../../session/scope';
import { SocketService, SocketServiceV2 } from '../../../session/socket_service';
import { showDialog } from '../../../ui/dialogs';
import { navigation } from '../../../ui/navigation';
import { NoticeCard } from '../../../ui/notice_card';
import { RoomsCtrl } from '../../home/rooms/rooms_ctrl';

/** The way out of the room: always the same, whoever begins it. */
export class RoomExit {
  /** The user is on the way out; the server may take a moment. */
  leaving = false;

  constructor() {
    makeAutoObservable(this);
  }

  /** Leaves by itself when the connection doesn't come back while the user is here. */
  open(scope: Scope): void {
    scope.own(
      reaction(
        () => SocketServiceV2.connectionStage === 'reconnect_exhausted',
        (exhausted) => {
          if (exhausted && navigation.currentRoute === '/RoomChatScr') {
            void this.leaveRoomAndGoHome();
          }
        },
      ),
    );
  }

  async confirmAndLeaveRoom(): Promise<void> {
    if (await confirmRoomExit()) await this.leaveRoomAndGoHome();
  }

  async leaveRoomAndGoHome(): Promise<void> {
    if (this.leaving) return;
    this.leaving = true;
    // On the mic nobody waits for the server's answer: with the connection it ends anyway.
    void KestroV2RoomBridge.micLeave(model.room.RoomNo);
    try {
      await SocketService.leaveRoomSession(true);
    } finally {
      this.leaving = false;
    }
    navigation.replaceAll('/HomeScr');
    void RoomsCtrl.current.refreshAll();
  }
}

async function confirmRoomExit(): Promise<boolean> {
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
        <p>
          <small>{tr('confirm_exit_unsent')}</small>
        </p>
      </NoticeCard>
    ),
  });
  return answer === true;
}
