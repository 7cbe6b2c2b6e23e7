import { reaction } from 'mobx';
import { model } from '../../model/model';
import {
  type AdministrationList,
  administrationChanges,
  readAdministration,
} from '../../session/administration/administration';
import { currentSession } from '../../session/room_session';
import { integerOf, isJsonObject, type JsonObject, listOf } from '../../text/lenient_json';
import type { EntrySource } from './paged_list/entry_list';
import { notDone } from './room_failures';

interface RoomSourceOptions<Entry> {
  readonly kind: AdministrationList;
  readonly pageSize?: number;
  /** null for what is no entry. */
  readonly parse: (data: JsonObject) => Entry | null;
  readonly searchText: (entry: Entry) => string;
  /** Where something tells an entry from all others. */
  readonly identity?: (entry: Entry) => string;
  /** Whether the entries follow a change of that kind; by default those of their own list. */
  readonly follows?: (change: string) => boolean;
}

/** The entries that the server of the current room keeps. */
export function roomSource<Entry>(options: RoomSourceOptions<Entry>): EntrySource<Entry> {
  const {
    kind,
    pageSize = 100,
    parse,
    searchText,
    identity,
    follows = (change) => change === kind,
  } = options;
  return {
    kind,
    roomNumber: () => model.room.number,
    connection: currentSession,
    searchText,
    ...(identity && { identity }),
    async read(page) {
      const outcome = await readAdministration(kind, page, pageSize);
      if (outcome.status !== 'done') return { failure: notDone(`${kind}_not_read`)(outcome) };
      const { items, hasNext, pages } = outcome.reply;
      const entries = listOf(items)
        .filter(isJsonObject)
        .map(parse)
        .filter((entry) => entry !== null);
      return { entries, hasNext: hasNext === true || page < integerOf(pages) };
    },
    onChange: (listener) =>
      reaction(
        () => administrationChanges.revision,
        () => follows(administrationChanges.lastChange) && listener(),
      ),
  };
}
