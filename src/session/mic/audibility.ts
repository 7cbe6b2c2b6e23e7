import type { TranslationKey } from '../../i18n/translations';
import { doorOf } from '../../model/join_state';
import type { MicMute } from '../../model/mic';
import { model } from '../../model/model';
import { isMicConnected } from './own_turn';
import { type RoomVoice, roomVoice } from './room_voice';

/** Whether the others hear the user on the mic, and the text that explains this to the user. */
export interface Audibility {
  /** 'unheard' if nobody hears the user, who might not be aware of it. */
  readonly state: 'heard' | 'muted' | 'unheard';
  readonly textKey: TranslationKey;
}

type UnheardReason = NonNullable<RoomVoice['unheard']> | 'at the door';

/** The status and its text for each reason why the user is muted or can't be heard. */
const AUDIBILITIES: Readonly<Record<'heard' | MicMute | UnheardReason, Audibility>> = {
  heard: { state: 'heard', textKey: 'you_are_on_mic' },
  'by the user': { state: 'muted', textKey: 'mic_self_muted_state' },
  'in a call': { state: 'muted', textKey: 'mic_muted_in_call' },
  'at first': { state: 'muted', textKey: 'mic_muted_at_first' },
  'at the door': { state: 'unheard', textKey: 'waiting_approval_title' },
  'no route': { state: 'unheard', textKey: 'mic_cut_off' },
  'no sound': { state: 'unheard', textKey: 'mic_silent' },
};

/**
 * Whether the room hears the user; null if they aren't on the mic. Everything that shows the user's mic
 * uses this.
 */
export function ownAudibility(): Audibility | null {
  const { calledMember, isOnMic, ownTurn, joinState } = model.room;
  const { muted } = ownTurn;
  if (!isOnMic) return null;
  // The other person in the call hears the user even if the connection to the room is lost.
  if (muted === 'in a call' && calledMember !== 0) return AUDIBILITIES[muted];
  const { unheard } = roomVoice();
  // A lost connection is shown rather than a mute, since unmuting wouldn't help.
  if (!isMicConnected() || unheard === 'no route')
    return AUDIBILITIES[doorOf(joinState) ? 'at the door' : 'no route'];
  if (muted) return AUDIBILITIES[muted === 'in a call' ? 'by the user' : muted];
  return AUDIBILITIES[unheard ?? 'heard'];
}
