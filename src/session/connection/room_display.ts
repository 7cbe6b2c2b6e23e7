/*
 * Keeps a display of the current room outside the app in step with the model. A reaction rebuilds
 * the room's name, speaker line and image address when the observed model data they use changes,
 * and hands them to the platform. Platforms without such a display get a function that does
 * nothing.
 */
import { compareStructural, reaction } from 'mobx';
import { inReadersScript } from '../../i18n/direction';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import type { ShownRoom } from '../../platform/room_display';
import { mediaAddresses } from '../../remote/endpoints';
import { plainTextWithSmiles } from '../../text/plain_text';
import { micSpeakers } from '../mic/mic_places';

/** Shows the current room outside the app, as it is now. Returns the function that ends it. */
export function displayRoom(): () => void {
  const { roomDisplay } = platform;
  if (!roomDisplay) return () => {};
  // `shownRoom` builds a new object on each run, so only a structural comparison can suppress
  // updates with the same content.
  const stopFollowing = reaction(shownRoom, (room) => roomDisplay.show(room), {
    fireImmediately: true,
    equals: compareStructural,
  });
  return () => {
    stopFollowing();
    roomDisplay.end();
  };
}

export function shownRoom(): ShownRoom {
  const roomNumber = model.room.number.trim();
  const image = model.directory.roomByNumber(roomNumber)?.imagePath ?? '';
  return {
    name: roomName(roomNumber),
    text: speakersLine(),
    image: mediaAddresses(image)[0] ?? '',
  };
}

function roomName(roomNumber: string): string {
  const { nameAr, nameEn } = model.room.settings;
  return (
    inReadersScript(nameAr.trim(), nameEn.trim()) || `${tr('room_label_default')} ${roomNumber}`
  );
}

function speakersLine(): string {
  const [speaker, ...others] = speakers();
  if (!speaker) return tr('talk_available');
  if (others.length > 0) return tr('talk_shared');
  return tr('speaking_now_name', { name: speaker });
}

function speakers(): readonly string[] {
  // Names that differ only in case count as one speaker: "Sara" and "sara" give "Sara" by name,
  // not the text for several speakers.
  const names = new Map<string, string>();
  for (const { nickname } of micSpeakers()) {
    const name = plainTextWithSmiles(nickname);
    const key = name.toLowerCase();
    if (name && !names.has(key)) names.set(key, name);
  }
  return [...names.values()];
}
