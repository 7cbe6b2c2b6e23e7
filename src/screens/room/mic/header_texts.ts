import { spelledOut, tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { canRequestMic } from '../../../session/members/rights';
import type { MicControl } from './mic_control';

/** A line of text, or the time that counts down to an end. */
type HeaderText = string | { readonly endsAt: number };

/** Who speaks, or how it stands with the mic. */
export function roomMicHeaderPrimary(mic: MicControl): string {
  const { speakers, queue } = mic;
  const { talkPolicy } = model.room.settings;
  const [speaker] = speakers;
  if (mic.hasFourSeats) {
    const mics = spelledOut({ ar: '4 مايكات', en: '4 mics', fr: '4 micros' });
    return `${mics} • ${speakers.length}/4`;
  }
  if (talkPolicy === 'nobody') {
    return spelledOut({ ar: 'التحدث مغلق', en: 'Talk disabled', fr: 'Micro fermé' });
  }
  if (mic.ownState === 'waiting') {
    return spelledOut({
      ar: 'في انتظار المايك',
      en: 'Waiting for mic',
      fr: 'En attente du micro',
    });
  }
  if (!speaker && queue.length > 0) {
    return spelledOut({
      ar: 'طابور المايك بانتظار الدور',
      en: 'Mic queue waiting',
      fr: 'File micro en attente',
    });
  }
  if (!speaker) return tr(canRequestMic() ? 'mic_available_label' : 'mic_unavailable');
  if (speakers.length === 1) return speaker.nickname;
  return spelledOut({ ar: 'تحدث مشترك', en: 'Shared talk', fr: 'Parole partagée' });
}

/** For how long, where in the queue, or what to do; "" when there is nothing to add. */
export function roomMicHeaderSecondary(mic: MicControl): HeaderText {
  const { speakers, queuePosition } = mic;
  const { talkPolicy } = model.room.settings;
  if (mic.hasFourSeats) {
    if (mic.isOnMic) return tr('you_are_on_mic');
    return speakers.length > 3
      ? spelledOut({
          ar: 'جميع المقاعد مشغولة',
          en: 'All seats are occupied',
          fr: 'Toutes les places sont occupées',
        })
      : spelledOut({
          ar: 'اختر مقعداً فارغاً',
          en: 'Choose an empty seat',
          fr: 'Choisissez une place libre',
        });
  }
  if (talkPolicy === 'nobody') return '';
  if (queuePosition > 0) {
    return spelledOut({
      ar: `دورك ${queuePosition} في الطابور`,
      en: `Position ${queuePosition} in queue`,
      fr: `Position ${queuePosition} dans la file`,
    });
  }
  if (speakers.length === 0) {
    if (canRequestMic()) return '';
    return tr(talkPolicy === 'members' ? 'mic_members_and_admins' : 'mic_admins_only');
  }
  const ends = speakers.map(({ endsAt }) => endsAt ?? Number.POSITIVE_INFINITY);
  const endsAt = Math.max(...ends);
  return Number.isFinite(endsAt) ? { endsAt } : tr('room_talk_open_short');
}
