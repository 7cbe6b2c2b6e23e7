import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { memory } from '../memory';
import { RecentKeys } from '../recent_keys';

/** People do call three times in a row. */
const TRIES = [1, 2, 3];
const WINDOW_MS = 5 * 60_000;

/** What covers the screen until the user has answered. */
type Question = 'call' | 'game';

const asked = memory<RoomState, RecentKeys<string>>(() => new RecentKeys());

const keyOf = (question: Question, nickname: string, tried: number) =>
  `${question} ${tried} ${normNick(nickname)}`;

/** Whether somebody asks once more who got no yes several times of late: the user is left alone. */
export function isInsistent(question: Question, nickname: string): boolean {
  const isRepeated = (tried: number) =>
    asked(model.room).isRepeated(keyOf(question, nickname, tried), WINDOW_MS);
  return nickname !== '' && TRIES.every(isRepeated);
}

/** The user wants to have to do with them. */
export function welcome(question: Question, nickname: string): void {
  for (const tried of TRIES) asked(model.room).forget(keyOf(question, nickname, tried));
}
