import { compareStructural, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { normNick, shownNick } from '../../model/nicknames';
import type { ShownRoom } from '../../platform/lock_screen_controls';
import { platform } from '../../platform/platform';
import { pictureUrls } from '../../remote/endpoints';
import { ownAudibility } from '../mic/audibility';
import { micSpeakers } from '../mic/mic_places';
import { currentRoomName } from '../room_name';

/** Shows the current room on the lock screen and keeps it up to date. Returns the function that removes it. */
export function showOnLockScreen(): () => void {
  const { lockScreenControls } = platform;
  if (!lockScreenControls) return () => {};
  const stopFollowing = reaction(lockScreenRoom, (room) => lockScreenControls.show(room), {
    fireImmediately: true,
    equals: compareStructural,
  });
  return () => {
    stopFollowing();
    lockScreenControls.end();
  };
}

export function lockScreenRoom(): ShownRoom {
  const image = model.directory.roomByNumber(model.room.number.trim())?.imagePath ?? '';
  return {
    name: currentRoomName(),
    text: statusText(),
    image: pictureUrls(image)[0] ?? '',
  };
}

/**
 * Says who is speaking, or that nobody hears the user on the mic. With the screen off, nothing else can
 * tell them.
 */
function statusText(): string {
  const audibility = ownAudibility();
  if (audibility && audibility.state !== 'heard') return tr(audibility.textKey);
  const [speaker, ...others] = speakers();
  if (!speaker) return tr('talk_available');
  if (others.length > 0) return tr('talk_shared');
  return tr('speaking_now_name', { name: speaker });
}

function speakers(): readonly string[] {
  const names = new Map<string, string>();
  for (const { nickname } of micSpeakers()) {
    const name = shownNick(nickname);
    const key = normNick(nickname);
    if (name && !names.has(key)) names.set(key, name);
  }
  return [...names.values()];
}
