import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { canRequestMic } from '../../../session/members/rights';
import { ownAudibility } from '../../../session/mic/audibility';
import type { MicControl } from './mic_control';

/** A line of text, or the end time of a countdown. */
type HeaderText = string | { readonly endsAt: number };

/** The first line of the header: who is speaking, or the state of the mic. */
export function micHeaderTitle(mic: MicControl): string {
  const { speakers, queue } = mic;
  const { talkPolicy } = model.room.settings;
  const [speaker] = speakers;
  if (mic.hasFourSeats) {
    const mics = tr('room_four_mics_short');
    return `${mics} • ${speakers.length}/4`;
  }
  // There may still be a speaker, since the room's owner can always speak.
  if (talkPolicy === 'nobody' && !speaker) {
    return tr('talk_disabled');
  }
  if (mic.ownState === 'waiting') {
    return tr('mic_waiting_own');
  }
  if (!speaker && queue.length > 0) {
    return tr('mic_queue_waiting');
  }
  if (!speaker) return tr(canRequestMic() ? 'mic_available_label' : 'mic_unavailable');
  if (speakers.length === 1) return speaker.nickname;
  return tr('talk_shared');
}

/** The second line of the header: the remaining time, the user's position in the queue, or a hint; "" for none. */
export function micHeaderDetails(mic: MicControl): HeaderText {
  const { speakers, queuePosition } = mic;
  const { talkPolicy } = model.room.settings;
  const audibility = ownAudibility();
  // While the mic controls are closed, nothing else tells the user that they can't be heard.
  if (audibility?.state === 'unheard' && !mic.isExpanded) return tr(audibility.textKey);
  if (mic.hasFourSeats) {
    if (audibility) return tr(audibility.textKey);
    return speakers.length > 3 ? tr('seats_occupied') : tr('seat_choose_empty');
  }
  if (talkPolicy === 'nobody' && speakers.length === 0) return '';
  if (queuePosition > 0) {
    return tr('mic_queue_position', { position: queuePosition });
  }
  if (speakers.length === 0) {
    if (canRequestMic()) return '';
    return tr(talkPolicy === 'members' ? 'mic_members_and_admins' : 'mic_admins_only');
  }
  const endTimes = speakers.map(({ endsAt }) => endsAt ?? Number.POSITIVE_INFINITY);
  const endsAt = Math.max(...endTimes);
  return Number.isFinite(endsAt) ? { endsAt } : tr('room_talk_open_short');
}
