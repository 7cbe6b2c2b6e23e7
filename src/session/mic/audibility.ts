import type { TranslationKey } from '../../i18n/translations';
import { doorOf } from '../../model/join_state';
import type { MicMute } from '../../model/mic';
import { model } from '../../model/model';
import { isMicConnected } from './own_turn';
import { type RoomVoice, roomVoice } from './room_voice';

/** Whether the room hears the user who is on the mic, and what tells them so. */
export interface Audibility {
  /** Unheard is who may not know it. */
  readonly state: 'heard' | 'muted' | 'unheard';
  readonly words: TranslationKey;
}

type UnheardReason = NonNullable<RoomVoice['unheard']> | 'at the door';

/** By what has muted them, or else keeps the room from hearing them. */
const AUDIBILITIES: Readonly<Record<'heard' | MicMute | UnheardReason, Audibility>> = {
  heard: { state: 'heard', words: 'you_are_on_mic' },
  'by the user': { state: 'muted', words: 'mic_self_muted_state' },
  'in a call': { state: 'muted', words: 'mic_muted_in_call' },
  'at first': { state: 'muted', words: 'mic_muted_at_first' },
  'at the door': { state: 'unheard', words: 'waiting_approval_title' },
  'no way': { state: 'unheard', words: 'mic_cut_off' },
  'no sound': { state: 'unheard', words: 'mic_silent' },
};

/** Null for who isn't on the mic. Whatever shows the user's mic draws this. */
export function ownAudibility(): Audibility | null {
  const { calledMember, isOnMic, ownTurn, joinState } = model.room;
  const { muted } = ownTurn;
  if (!isOnMic) return null;
  // The other side of the call hears them, whatever the connection to the room does.
  if (muted === 'in a call' && calledMember !== 0) return AUDIBILITIES[muted];
  const { unheard } = roomVoice();
  // To open a muted microphone would not help them.
  if (!isMicConnected() || unheard === 'no way')
    return AUDIBILITIES[doorOf(joinState) ? 'at the door' : 'no way'];
  if (muted) return AUDIBILITIES[muted === 'in a call' ? 'by the user' : muted];
  return AUDIBILITIES[unheard ?? 'heard'];
}
