import { banFromLog, clearLog } from '../../../session/administration/administration';
import { canBanFromLog, canClearLogs } from '../../../session/administration/staff_rights';
import type { Outcome } from '../../../session/requests';
import type { EntrySource } from '../entry_list/entry_list';
import { failingWith, notDone } from '../room_failures';
import { roomSource } from '../room_source';
import { parseVisit, type Visit } from './visit';

export interface EntryLogSource extends EntrySource<Visit> {
  canBan(): boolean;
  ban(visit: Visit, by: 'device' | 'address'): Promise<Outcome>;
  canClear(): boolean;
  clear(): Promise<Outcome>;
}

/** Who came into the current room and left it. */
export const roomEntryLog: EntryLogSource = {
  ...roomSource({
    kind: 'logs',
    parse: parseVisit,
    searchText: (visit) =>
      [
        visit.name,
        visit.country,
        visit.ip,
        visit.shownIp,
        visit.device,
        visit.duration,
        visit.entered,
        visit.left,
      ].join('\n'),
    follows: (change) => ['logs', 'all', ''].includes(change),
  }),
  canBan: canBanFromLog,
  ban: (visit, by) => failingWith(banFromLog(visit, by), notDone('log_ban_failed')),
  canClear: canClearLogs,
  clear: () => failingWith(clearLog('logs'), notDone('log_clear_failed')),
};
