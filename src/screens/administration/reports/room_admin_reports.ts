import type { Nickname } from '../../../model/nicknames';
import { clearLog } from '../../../session/administration/administration';
import { canClearLogs } from '../../../session/administration/staff_rights';
import type { ClearableLog } from '../paged_list/clear_button';
import type { EntrySource } from '../paged_list/entry_list';
import { failureDescriber, withFailureText } from '../room_failures';
import { roomSource } from '../room_source';
import { type AdminReport, parseReport, reportFacts } from './admin_report';
import type { PersonLook } from './person';

export interface AdminReportSource extends EntrySource<AdminReport>, ClearableLog {
  /** The appearance and country of the person with this name, if they are known. */
  lookOf?(name: Nickname): PersonLook | undefined;
}

/** The log of staff actions in the current room. */
export const roomAdminReports: AdminReportSource = {
  ...roomSource({
    kind: 'reports',
    pageSize: 50,
    parse: parseReport,
    searchText: (report) =>
      [...reportFacts(report).map(([, value]) => value), report.action].join('\n'),
    // Any change in the room may add a report.
    isAffectedBy: () => true,
  }),
  texts: {
    title: 'administration_reports',
    log: 'right_adminReports',
    none: 'owner_no_reports',
    clear: 'clear_reports',
    clearTitle: 'clear_reports',
    clearQuestion: 'clear_reports_question',
    cleared: 'log_cleared',
  },
  canClear: canClearLogs,
  clear: () => withFailureText(clearLog('reports'), failureDescriber('log_clear_failed')),
};
