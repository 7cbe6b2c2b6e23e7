/*
 * Loads the roots in the account's rooms, turns the server's rows into `Root` objects and sends
 * changes to them. Loading first asks for the rooms, then for the roots of each room, and adds the
 * room's number and network to each row before `readRoot` sees it. After a change the whole list
 * is loaded again, so what is shown comes from the server and not from the change that was sent.
 */
import { makeAutoObservable } from 'mobx';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { type Data, textOf, wordsOf } from '../../../text/lenient';
import { parseServerDate } from '../../../text/server_date';
import { account } from '../../account/account';
import { isAccepted } from '../../account/replies';
import { networkName } from '../../shared/names';
import { OwnedList, rowsAt } from '../owned_list';
import { askOwnRooms } from '../rooms/own_room';

/** A bought rank in one of the account's rooms. */
export interface Root {
  readonly id: string;
  readonly name: string;
  readonly rank: string;
  readonly roomNumber: string;
  readonly networkId: string;
  /** Positions of the rights that it has. */
  readonly powers: readonly number[];
  /** Null when the server doesn't say. */
  readonly endsAt: Date | null;
}

export class RootsPage {
  readonly list = new OwnedList<Root>({ kind: 'roots', ask: askRoots, read: readRoot });

  constructor() {
    makeAutoObservable(this, { list: false });
  }

  /** Those that end first are due first. */
  get shown(): readonly Root[] {
    // Roots without an end date count as ending infinitely late and come last. Two of them must be
    // compared for equality first, because infinity minus infinity is NaN, which is no valid
    // order.
    const end = ({ endsAt }: Root) => endsAt?.getTime() ?? Number.POSITIVE_INFINITY;
    return this.list.shown(
      ({ name, roomNumber }) => `${name}\n${roomNumber}`,
      (a, b) => (end(a) === end(b) ? 0 : end(a) - end(b)),
    );
  }

  /** Resolves with what went wrong, in words for the user, or with nothing. */
  async change({ id }: Root, change: Data): Promise<string | undefined> {
    // The answer is judged before the refresh, but returned after it, so the list is already up to
    // date when the caller shows the outcome.
    const reply = await account.send('patchJson', `/roots/${encodeURIComponent(id)}`, change);
    const refusal = textOf(reply?.error);
    const isDone = isAccepted(reply);
    // Without an answer it may have been done all the same.
    await this.list.refresh();
    if (isDone) return undefined;
    // A missing reply gives the text for no answer. A refusal gives its own text if its code is in
    // `REFUSALS`, and a general one otherwise.
    return tr(reply ? (REFUSALS[refusal] ?? 'root_update_failed') : 'account_no_answer');
  }
}

const REFUSALS: Readonly<Partial<Record<string, TranslationKey>>> = {
  ROOT_PERIOD_OUTSIDE_ROOM: 'root_period_outside_room',
  ROOT_ALREADY_EXISTS: 'root_already_exists',
  ROOT_NAME_RESERVED_BY_GLOBAL_AUTHORITY: 'roots_name_reserved',
};

/** The server has them room by room. */
async function askRoots(): Promise<readonly Data[] | null> {
  const rooms = await askOwnRooms();
  if (!rooms) return null;
  // A room without a number can't be asked about, so it is skipped and doesn't make the whole load
  // fail.
  const numbered = rooms.filter(({ number }) => textOf(number));
  // The requests run side by side, and `Promise.all` keeps the results in the order of the rooms.
  const roots = await Promise.all(
    numbered.map(async ({ number, network_id }) => {
      const rows = await rowsAt(`/roots?roomNumber=${encodeURIComponent(textOf(number))}`);
      return rows?.map((row) => ({ ...row, roomNumber: number, network_id })) ?? null;
    }),
  );
  // One failed room makes the whole result null, since a partial list would look as if the other
  // roots were gone. The fallback to an empty array is there for the type checker; no null gets
  // that far.
  return roots.includes(null) ? null : roots.flatMap((rows) => rows ?? []);
}

const POWER_COUNT = 15;

/**
 * Returns an array so that a row without an id can be left out by returning an empty one.
 */
function readRoot(row: Data): Root[] {
  const id = textOf(row.id);
  if (!id) return [];
  // Each character is one right, and '1' means that it is granted: '1010' becomes positions 0 and
  // 2. Characters after the first 15 are ignored.
  const powers = [...textOf(row.sla7yat).slice(0, POWER_COUNT)].flatMap((bit, position) =>
    bit === '1' ? [position] : [],
  );
  return [
    {
      id,
      name: wordsOf(row.name) || 'Root',
      rank: rankName(textOf(row.type)),
      roomNumber: textOf(row.roomNumber),
      networkId: textOf(row.network_id),
      powers,
      endsAt: parseServerDate(textOf(row.date_end), { endOfDay: true }),
    },
  ];
}

const RANKS: Readonly<Partial<Record<string, string>>> = {
  10: 'Root',
  7: 'Server Root',
  6: 'Master',
  5: 'Master Room',
  4: 'Master Room',
  3: 'Super Admin',
  2: 'Admin',
  1: 'Member',
};

/**
 * Codes outside the table stay visible to the user: '8' becomes 'Role 8'.
 */
const rankName = (code: string) => RANKS[code] ?? `Role ${code}`;

/**
 * Gives the network's name if the directory has it, 'Net 7' for an unknown id of 7, and a dash
 * when the room came without a network.
 */
export function networkOf({ networkId }: Root): string {
  const network = model.directory.regularNetworks.find(({ id }) => id === networkId);
  if (!network) return networkId ? `Net ${networkId}` : '-';
  return networkName(network);
}
