import type { Nickname } from '../../model/nicknames';
import {
  displayTextOf,
  firstOf,
  integerOf,
  type JsonObject,
  textOf,
} from '../../text/lenient_json';
import { readNickname } from '../../text/read_nickname';
import { parseServerDate } from '../../text/server_date';

/** A protected name of the account, as the control panel tells it. */
export interface OwnName {
  readonly id: string;
  readonly nickname: Nickname;
  readonly uses: number;
  /** Null when the server doesn't say. */
  readonly createdAt: Date | null;
  /** Null for a name without an end. */
  readonly endsAt: Date | null;
  /** Below 0 for none of its own. */
  readonly avatar: number;
}

/** For requests that make a name the user's: they may be the one who is chatting under it. */
export const NAME_MESSAGES = { NAME_ACTIVE_ELSEWHERE: 'name_in_a_room' } as const;

/** Nothing for what is no name. */
export function readName(row: JsonObject): OwnName[] {
  const [id, nickname] = [textOf(row.id), readNickname(displayTextOf(row.nickname ?? row.name))];
  if (!id || !nickname) return [];
  const date = (...keys: string[]) => textOf(firstOf(row, ...keys));
  return [
    {
      id,
      nickname,
      uses: Math.max(integerOf(firstOf(row, 'uses', 'stor', 'like_int')), 0),
      createdAt: parseServerDate(date('date_begin', 'created_at')),
      endsAt: parseServerDate(date('date_end', 'expires_at'), { endOfDay: true }),
      avatar: integerOf(row.image),
    },
  ];
}
