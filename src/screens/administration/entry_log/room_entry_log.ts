import type { TranslationKey } from '../../../i18n/translations';
import type { Outcome } from '../../../remote/outcome';
import { banFromLog, clearLog } from '../../../session/administration/administration';
import { canBanFromLog, canClearLogs } from '../../../session/administration/staff_rights';
import type { ClearableLog, LogTexts } from '../paged_list/clear_button';
import type { EntrySource } from '../paged_list/entry_list';
import { failureDescriber, withFailureText } from '../room_failures';
import { roomSource } from '../room_source';
import { parseVisit, type Visit, visitSearchText } from './visit';

export interface EntryLogSource extends EntrySource<Visit>, ClearableLog {
  readonly texts: LogTexts & {
    readonly noneNote?: TranslationKey;
    readonly banned: TranslationKey;
    /** The question to confirm before a ban. Undefined if no confirmation is needed. */
    readonly banQuestion?: TranslationKey;
    /** Explains why a visitor can't be banned. Undefined if the list doesn't explain it. */
    readonly whyProtected?: TranslationKey;
    /** The label for the visitor's rank. Undefined if only the color of the name shows the rank. */
    readonly rank?: 'owner_rank';
  };
  canBan(visit: Visit, by: 'device' | 'address'): boolean;
  ban(visit: Visit, by: 'device' | 'address'): Promise<Outcome>;
}

/** The entry log of the current room. */
export const roomEntryLog: EntryLogSource = {
  ...roomSource({
    kind: 'logs',
    parse: parseVisit,
    searchText: visitSearchText,
    identity: ({ name, entered, ip, device }) => [name, entered, ip, device].join('\n'),
    isAffectedBy: (change) => ['logs', 'all', ''].includes(change),
  }),
  texts: {
    title: 'administration_entry_log',
    log: 'right_entryLog',
    none: 'no_visits',
    noneNote: 'no_visits_subtitle',
    clear: 'clear_entry_log',
    clearTitle: 'clear_entry_log',
    clearQuestion: 'clear_entry_log_question',
    cleared: 'log_cleared',
    banned: 'ban_carried_out',
  },
  canBan: ({ device, ip }, by) => canBanFromLog() && (by === 'device' ? device : ip) !== '',
  ban: (visit, by) => withFailureText(banFromLog(visit, by), failureDescriber('log_ban_failed')),
  canClear: canClearLogs,
  clear: () => withFailureText(clearLog('logs'), failureDescriber('log_clear_failed')),
};
