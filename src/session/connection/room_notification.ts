/*
 * Mirrors the observable state of the current room into the notice handed to `keepAlive`. A MobX
 * reaction computes the notice from the room, the directory and the mic speakers, and passes it on
 * when its content changes, until the returned function is called.
 */
import { compareStructural, reaction } from 'mobx';
import { inReadersScript } from '../../i18n/direction';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { mediaAddresses } from '../../remote/endpoints';
import { plainTextWithSmiles } from '../../text/plain_text';
import { keepAlive, type RoomNotice } from '../keep_alive';
import { micSpeakers } from '../mic/mic_places';

/**
 * Keeps the phone's service running for the current room, with what its notification tells always
 * up to date. Returns the function that ends it.
 */
export function keepRoomAlive(): () => void {
  if (!platform.keepAlive.showsRoom) return () => {};
  // Each run builds a new object, so without the structural comparison an unchanged notice would
  // start the service again.
  const stopFollowing = reaction(roomNotice, (notice) => void keepAlive.start(notice), {
    fireImmediately: true,
    equals: compareStructural,
  });
  return () => {
    // Stopped first, so that no later change can start the service again.
    stopFollowing();
    void keepAlive.stop();
  };
}

/** What the notification tells of the current room. */
export function roomNotice(): RoomNotice {
  const roomNumber = model.room.number.trim();
  const image = model.directory.roomByNumber(roomNumber)?.imagePath ?? '';
  return {
    roomNumber,
    roomName: roomName(roomNumber),
    body: speakersLine(),
    roomImage: mediaAddresses(image)[0] ?? '',
  };
}

function roomName(roomNumber: string): string {
  const { nameAr, nameEn } = model.room.settings;
  return (
    inReadersScript(nameAr.trim(), nameEn.trim()) || `${tr('room_label_default')} ${roomNumber}`
  );
}

/**
 * No speaker gives the "available" text, one gives their name, and two or more give the shared
 * text.
 */
function speakersLine(): string {
  const [speaker, ...others] = speakers();
  if (!speaker) return tr('talk_available');
  if (others.length > 0) return tr('talk_shared');
  return tr('speaking_now_name', { name: speaker });
}

/**
 * Names that differ only in case count once, in the first spelling: "Sam" and "SAM" give just
 * "Sam".
 */
function speakers(): readonly string[] {
  const names = new Map<string, string>();
  for (const { nickname } of micSpeakers()) {
    const name = plainTextWithSmiles(nickname);
    const key = name.toLowerCase();
    if (name && !names.has(key)) names.set(key, name);
  }
  return [...names.values()];
}
