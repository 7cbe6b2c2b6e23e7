import { compareShallow, reaction } from 'mobx';
import { type TranslationKey, tr } from '../../i18n/translations';
import { hasPlace, NO_TURN, type OwnTurn, TURN_FLAGS } from '../../model/mic';
import { model } from '../../model/model';
import { timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import { announceToScreenReader } from '../../ui/screen_reader';
import { playSound } from '../../ui/sounds';
import { alertUser } from '../alerts';
import { warnIfChatHidden } from '../hidden_chat_warning';
import { notifications } from '../notifications';
import { changeOwnMember, ownMember } from '../own_member';
import { sendOwnState } from '../own_state';
import { currentSession } from '../room_session';
import { type Audibility, ownAudibility } from './audibility';
import { updateMicPlace } from './mic_state';
import { changeTurn, isFromLastConnection, isMicConnected } from './own_turn';
import { roomVoice } from './room_voice';

const MIN_SOUND_GAP_MS = 650;
const NOTIFICATION_TAG = 'mic';
/** Gives the server time to send the reason for the end of a turn, which then appears in the chat. */
const ANNOUNCEMENT_DELAY_MS = 1000;

/** Reacts to the user's turn: opens, mutes and closes their microphone, and notifies them. */
export function followOwnTurn(): void {
  reaction(
    () => model.room.isStaying,
    (isStaying) => {
      if (!isStaying) changeTurn({ type: 'stay over' });
    },
  );

  reaction(
    () => {
      const { isOnMic, isOwnMicMuted, number } = model.room;
      return [isMicConnected(), !isOnMic || isOwnMicMuted, number, currentSession()] as const;
    },
    ([isOpen, isMuted, number]) => {
      const voice = roomVoice();
      voice.setInputMuted(isMuted);
      // Not awaited, since this can take a long time on a bad network. The user can already mute the
      // microphone or leave.
      if (isOpen) void voice.start(number);
      else if (voice.capturing) void voice.stop();
    },
    { equals: compareShallow },
  );

  reaction(
    () => [isMicConnected(), model.room.isOwnMicMuted] as const,
    ([isConnected, micSelfMuted]) => {
      changeOwnMember({ micSelfMuted });
      // The server may still list the user as muted from an earlier turn.
      if (isConnected) void sendOwnState('mic_self_mute');
    },
    { equals: compareShallow },
  );

  reaction(
    () => model.room.ownTurn,
    (turn, before) => {
      const member = ownMember();
      if (member) updateMicPlace(member);
      // Not at the end of the stay, which is announced elsewhere.
      if (turn !== NO_TURN) notifyUser(turn, before);
    },
  );

  reaction(ownMicText, (textKey) => {
    if (textKey) announceToScreenReader(tr(textKey));
  });

  // Removes the notification when the user returns to the app or their turn ends.
  reaction(
    () => model.isAppInForeground || !model.room.isOnMic,
    (isOver) => {
      if (isOver) void notifications.cancel(NOTIFICATION_TAG);
    },
  );
}

/** The text about the user's mic; undefined if they neither have the mic nor wait for it. */
function ownMicText(): TranslationKey | undefined {
  const isWaiting = model.room.ownTurn.stage === 'waiting';
  return isWaiting ? 'mic_waiting_own' : ownAudibility()?.textKey;
}

let lastSoundAt = Number.NEGATIVE_INFINITY;

function notifyUser(turn: OwnTurn, before: OwnTurn): void {
  const audibility = ownAudibility();
  const wasOnMic = TURN_FLAGS[before.stage].isOnMic;
  if (audibility) {
    const isUnseen = !wasOnMic && audibility.state !== 'heard' && !model.isAppInForeground;
    if (isUnseen) alertMutedTurn(audibility);
    // The second case is a restored connection, over which the room hears the user again.
    else if (!wasOnMic || (isFromLastConnection(before) && isMicConnected()))
      playTurnSound('start');
  } else if (wasOnMic) playTurnSound('stop');
  // The rest is only for turns that the server has ended. A user who has left the mic needs no notification.
  const { isWanted, isLeaving } = TURN_FLAGS[turn.stage];
  if (!hasPlace(before) || isWanted || isLeaving) return;
  const text = tr('mic_lowered');
  const isWarned = warnIfChatHidden(text);
  // If the server has sent the reason, the chat shows it. In this case `doubtfulUntil` is set.
  if (isWarned || !wasOnMic || turn.doubtfulUntil > 0) return;
  platform.clock.after(ANNOUNCEMENT_DELAY_MS, () => {
    if (model.room.ownTurn === turn) announceToScreenReader(text);
  });
}

function playTurnSound(sound: 'start' | 'stop'): void {
  if (timeSince(platform.clock, lastSoundAt) < MIN_SOUND_GAP_MS) return;
  lastSoundAt = platform.clock.now();
  if (!personalSettings.muteVoiceNoti) void playSound(sound);
}

/**
 * Alerts a user whose turn has begun in the background, since they are muted until they open their
 * microphone.
 */
function alertMutedTurn({ textKey }: Audibility): void {
  void alertUser({
    sound: 'start',
    isMuted: personalSettings.muteVoiceNoti,
    notification: {
      tag: NOTIFICATION_TAG,
      title: tr('you_are_on_mic'),
      body: tr(textKey),
      data: { type: 'mic' },
    },
  });
}
