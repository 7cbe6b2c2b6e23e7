import { reaction } from 'mobx';
import { model } from '../../model/model';
import {
  type AdministrationList,
  administrationChanges,
  fetchAdministrationPage,
} from '../../session/administration/administration';
import { currentSession } from '../../session/room_session';
import { integerOf, isJsonObject, type JsonObject, listOf } from '../../text/lenient_json';
import type { EntrySource } from './paged_list/entry_list';
import { failureDescriber } from './room_failures';

interface RoomSourceOptions<Entry> {
  readonly kind: AdministrationList;
  readonly pageSize?: number;
  /** Null for data that isn't an entry. */
  readonly parse: (data: JsonObject) => Entry | null;
  readonly searchText: (entry: Entry) => string;
  /** A unique key, if the entries have one. */
  readonly identity?: (entry: Entry) => string;
  /** Whether a change of that kind may affect the entries. By default, only changes of their own list do. */
  readonly isAffectedBy?: (change: string) => boolean;
}

/** A list that the current room's server keeps. */
export function roomSource<Entry>(options: RoomSourceOptions<Entry>): EntrySource<Entry> {
  const {
    kind,
    pageSize = 100,
    parse,
    searchText,
    identity,
    isAffectedBy = (change) => change === kind,
  } = options;
  return {
    kind,
    roomNumber: () => model.room.number,
    connection: currentSession,
    searchText,
    ...(identity && { identity }),
    async read(page) {
      const outcome = await fetchAdministrationPage(kind, page, pageSize);
      if (outcome.status !== 'done')
        return { failure: failureDescriber(`${kind}_not_read`)(outcome) };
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
        () => isAffectedBy(administrationChanges.lastChange) && listener(),
      ),
  };
}
