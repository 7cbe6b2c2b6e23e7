import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { personalSettings } from '../../settings/personal_settings';
import { plainWords } from '../../text/smiles';
import { memory } from '../memory';
import { ownMember } from '../own_member';
import { RecentKeys } from '../recent_keys';
import { ask } from '../requests';

/** In a busy room one welcome stands for many. */
const PAUSE_MS = 60_000;

const welcomedLately = memory<RoomState, RecentKeys<string>>(() => new RecentKeys(1));

/** Writes the user's own welcome to the room after somebody came in, where they want that. */
export function welcomeNewcomer(nickname: string): void {
  const text = personalSettings.welcomeText.trim();
  const own = ownMember();
  const mayWrite = own && !own.textMuted && !own.writingBlocked;
  if (!personalSettings.autoWelcome || text === '' || !mayWrite) return;
  if (welcomedLately(model.room).isRepeated('', PAUSE_MS)) return;
  const welcome = { text: plainWords(`${text} ${nickname}`), roomNo: model.room.number };
  void ask((transport) => transport.chatSend(welcome));
}
