import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { personalSettings } from '../../settings/personal_settings';
import { alertUser } from '../alerts';
import { notifications } from '../notifications';

const TAG = 'mic';

/** Calls the user whose turn has begun while they don't look: they are muted until they open their microphone. */
export function callToMic(): void {
  void alertUser({
    sound: 'start',
    isMuted: personalSettings.muteVoiceNoti,
    notification: {
      tag: TAG,
      title: tr('you_are_on_mic'),
      body: tr('mic_self_muted_state'),
      data: { type: 'mic' },
    },
  });
}

/** The notification goes when the user comes back, or the turn ends. */
export function followUnseenTurn(): void {
  reaction(
    () => model.isAppInForeground || !model.room.isOnMic,
    (isOver) => {
      if (isOver) void notifications.cancel(TAG);
    },
  );
}
