import { makeAutoObservable } from 'mobx';
import { networkName } from '../../i18n/room_names';
import { type TranslationKey, tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { failureText, type ReplyRules, resolveUnanswered } from '../../remote/outcome';
import {
  bitsOf,
  displayTextOf,
  entryOf,
  isJsonObject,
  type JsonObject,
  listOf,
  textOf,
} from '../../text/lenient_json';
import { plainNick } from '../../text/plain_text';
import { parseServerDate } from '../../text/server_date';
import { account } from '../account';
import { fetchOwnRooms } from './own_rooms';
import { fetchRows, OwnedList } from './owned_list';

/** A purchased rank in one of the account's rooms. */
export interface Root {
  readonly id: string;
  readonly name: string;
  readonly rank: string;
  readonly roomNumber: string;
  readonly networkId: string;
  /** The positions of the root's rights in the server's bit string. */
  readonly powers: readonly number[];
  /** When the root expires; null if the server doesn't send the date. */
  readonly endsAt: Date | null;
}

export class OwnRoots {
  readonly list = new OwnedList<Root>({ kind: 'roots', load: fetchRoots, read: readRoots });

  constructor() {
    makeAutoObservable(this, { list: false });
  }

  /** The numbers of the rooms whose roots the server didn't send. */
  get unavailableRooms(): readonly string[] {
    return this.list.rows.filter(({ roots }) => roots === null).map(({ number }) => textOf(number));
  }

  /** The roots that match the search. Those that expire first come first. */
  get visibleRoots(): readonly Root[] {
    const end = ({ endsAt }: Root) => endsAt?.getTime() ?? Number.POSITIVE_INFINITY;
    return this.list.filterAndSort(
      ({ name, roomNumber }) => `${name}\n${roomNumber}`,
      (a, b) => (end(a) === end(b) ? 0 : end(a) - end(b)),
    );
  }

  /** Changes a root. Resolves with an error message for the user, or with undefined on success. */
  async change({ id }: Root, change: JsonObject): Promise<string | undefined> {
    const path = `/roots/${encodeURIComponent(id)}`;
    const response = await account.send('patchJson', path, change, ROOT_CHANGE);
    if (response.status === 'done') this.list.write((rooms) => withChangedRoot(rooms, id, change));
    await this.list.refresh();
    const outcome = await resolveUnanswered(
      response,
      () => this.list.freshItems,
      (roots) => {
        const root: JsonObject = { ...roots.find((one) => one.id === id) };
        const comparable = (value: unknown) => plainNick(textOf(value));
        return Object.entries(change).every(
          ([key, to]) => comparable(root[key]) === comparable(to),
        );
      },
    );
    return outcome.status === 'done' ? undefined : failureText(outcome);
  }
}

/** Returns the rooms with the change applied to the root. The change may move the root to another room. */
function withChangedRoot(
  rooms: readonly JsonObject[],
  id: string,
  { password, roomNumber, ...change }: JsonObject,
) {
  const rootsOf = ({ roots }: JsonObject) => listOf(roots).filter(isJsonObject);
  const isTarget = (root: JsonObject) => textOf(root.id) === id;
  const from = rooms.find((room) => rootsOf(room).some(isTarget));
  if (!from) return rooms;
  const root = { ...rootsOf(from).find(isTarget), ...change };
  const to = textOf(roomNumber ?? from.number);
  return rooms.map((room) => {
    const isThere = textOf(room.number) === to;
    // Keep the root's position, so that the list equals the server's next reply.
    if (room === from) {
      return {
        ...room,
        roots: rootsOf(room).flatMap((one) => (isTarget(one) ? (isThere ? root : []) : one)),
      };
    }
    return isThere ? { ...room, roots: [...rootsOf(room), root] } : room;
  });
}

const ROOT_CHANGE: ReplyRules = {
  byCode: { ROOT_NAME_RESERVED_BY_GLOBAL_AUTHORITY: 'roots_name_reserved' },
  fallback: 'root_update_failed',
};

/** Fetches the account's rooms, each with its roots. `roots` is null if the server didn't send them. */
async function fetchRoots(): Promise<readonly JsonObject[] | null> {
  const rooms = await fetchOwnRooms();
  const numbered = rooms?.filter(({ number }) => textOf(number));
  if (!numbered) return null;
  const withRoots = await Promise.all(
    numbered.map(async ({ number, network_id }) => {
      const roots = await fetchRows(`/roots?roomNumber=${encodeURIComponent(textOf(number))}`);
      return { number, network_id, roots };
    }),
  );
  const isAnswered = withRoots.length === 0 || withRoots.some(({ roots }) => roots);
  return isAnswered ? withRoots : null;
}

function readRoots({ number, network_id, roots }: JsonObject): Root[] {
  const room = { roomNumber: textOf(number), networkId: textOf(network_id) };
  return listOf(roots)
    .filter(isJsonObject)
    .map((root) => readRoot(root, room));
}

const RIGHTS_COUNT = 15;

function readRoot(row: JsonObject, room: Pick<Root, 'roomNumber' | 'networkId'>): Root {
  const powers = [...bitsOf(row.sla7yat).slice(0, RIGHTS_COUNT)].flatMap((bit, position) =>
    bit === '1' ? [position] : [],
  );
  return {
    // Roots without an id are identified by their name, which is unique within a room.
    id: textOf(row.id) || `${room.roomNumber} ${textOf(row.name)}`,
    name: displayTextOf(row.name) || tr('role_general_root'),
    rank: rankName(textOf(row.type)),
    ...room,
    powers,
    endsAt: parseServerDate(textOf(row.date_end), { endOfDay: true }),
  };
}

const RANKS: Readonly<Partial<Record<string, TranslationKey>>> = {
  10: 'role_general_root',
  7: 'roots_rank_server',
  6: 'role_master',
  5: 'roots_rank_master_room',
  4: 'roots_rank_master_room',
  3: 'role_super_admin',
  2: 'role_admin',
  1: 'role_member',
};

function rankName(code: string): string {
  const rank = entryOf(RANKS, code);
  return rank ? tr(rank) : `${tr('roots_rank_other')} ${code}`;
}

export function networkText({ networkId }: Root): string {
  const network = model.directory.networks.find(({ id }) => id === networkId);
  if (!network) return networkId ? `${tr('roots_network')} ${networkId}` : '-';
  return networkName(network);
}
