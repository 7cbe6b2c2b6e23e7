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
  /** Returns null if the data isn't a valid entry. */
  readonly parse: (data: JsonObject) => Entry | null;
  readonly searchText: (entry: Entry) => string;
  /** Returns a unique key for the entry. Undefined if entries have none. */
  readonly identity?: (entry: Entry) => string;
  /** Whether a change of this kind may affect the entries. By default, only changes to the list itself do. */
  readonly isAffectedBy?: (change: string) => boolean;
}

/** A list stored on the current room's server. */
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
