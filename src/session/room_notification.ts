/*
 * Derives a notice from the room model, the directory and the language, and passes it to the
 * phone's service whenever it changes. `keepRoomAlive` observes `roomNotice`, which builds its
 * texts from the room's names and the list of speakers.
 */
import { compareStructural, reaction } from 'mobx';
import { type LanguageCode, translations } from '../i18n/translations';
import { model } from '../model/model';
import { AppEndpoints } from '../remote/app_endpoints';
import { Functions } from '../text/functions';
import { textOf } from '../text/lenient';
import { AndroidRoomKeepAliveService, type RoomNotice } from './keep_alive';

/**
 * Keeps the phone's service running for the current room, with what its notification tells always
 * up to date. Returns the function that ends it.
 */
export function keepRoomAlive(): () => void {
  // `roomNotice` returns a new object each time, so only a structural comparison can tell that
  // nothing has changed. The first notice goes out at once and starts the service.
  const stopFollowing = reaction(
    roomNotice,
    (notice) => void AndroidRoomKeepAliveService.start(notice),
    { fireImmediately: true, equals: compareStructural },
  );
  return () => {
    // Following stops first; otherwise a later change could start the service again.
    stopFollowing();
    void AndroidRoomKeepAliveService.stop();
  };
}

/** What the notification tells of the current room. */
export function roomNotice(): RoomNotice {
  const roomNo = model.room.RoomNo.trim();
  const image = model.directory.roomByNumber(roomNo)?.All_image ?? '';
  return {
    roomNo,
    roomName: roomName(roomNo),
    body: speakersLine(),
    roomImage: AppEndpoints.resolveMediaCandidates(image)[0] ?? '',
  };
}

/** These texts are not among the translations, since only the phone's service shows them. */
function text(texts: Readonly<Record<LanguageCode, string>>): string {
  return texts[translations.language];
}

function roomName(roomNo: string): string {
  const arabic = model.room.Room_name_ar.trim();
  const english = model.room.Room_name_en.trim();
  // The other language fills in for a missing name: with only an Arabic name, English and French
  // users see that one.
  const name = translations.language === 'ar' ? arabic || english : english || arabic;
  return name || `${text({ ar: 'غرفة', en: 'Room', fr: 'Salon' })} ${roomNo}`;
}

function speakersLine(): string {
  const [speaker, ...others] = speakers();
  if (!speaker) {
    return text({
      ar: 'التحدث متاح',
      en: 'Talk available',
      fr: 'Prise de parole disponible',
    });
  }
  if (others.length > 0)
    return text({ ar: 'تحدث مشترك', en: 'Shared talk', fr: 'Parole partagée' });
  return text({ ar: 'المتحدث الآن: ', en: 'Speaking now: ', fr: 'En direct : ' }) + speaker;
}

/**
 * Names are compared without their markup and in lower case, in the order of the holders.
 * `USERMICR` counts only if no holder has a usable name.
 */
function speakers(): readonly string[] {
  const names = new Map<string, string>();
  for (const holder of model.room.RoomMicHolders) {
    const name = Functions.removeHtmlKeepingClassicEmojis(textOf(holder.nickname));
    const key = name.toLowerCase();
    if (name && textOf(holder.empty) !== 'true' && !names.has(key)) names.set(key, name);
  }
  if (names.size > 0) return [...names.values()];
  const speaker = model.room.USERMICR.trim();
  // These values mean that nobody is named, which leads to the "Talk available" text.
  return ['', 'X', 'T'].includes(speaker) ? [] : [speaker];
}
