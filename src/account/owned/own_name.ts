import type { Nickname } from '../../model/nicknames';
import { decodeNickname } from '../../text/decode_nickname';
import {
  displayTextOf,
  firstOf,
  integerOf,
  type JsonObject,
  textOf,
} from '../../text/lenient_json';
import { parseServerDate } from '../../text/server_date';

/** One of the account's protected names, as sent by the control panel. */
export interface OwnName {
  readonly id: string;
  readonly nickname: Nickname;
  readonly uses: number;
  /** When the name was created; null if the server doesn't send the date. */
  readonly createdAt: Date | null;
  /** When the name expires; null if it doesn't expire. */
  readonly endsAt: Date | null;
  /** The index of the name's avatar; negative if it doesn't have one. */
  readonly avatar: number;
}

/**
 * Error messages for requests that claim a name. Somebody may be chatting under that name, maybe the
 * user themselves.
 */
export const NAME_MESSAGES = { NAME_ACTIVE_ELSEWHERE: 'name_in_a_room' } as const;

/** Reads a name. Returns an empty list if the row has no id or nickname. */
export function readName(row: JsonObject): OwnName[] {
  const [id, nickname] = [textOf(row.id), decodeNickname(displayTextOf(row.nickname ?? row.name))];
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
