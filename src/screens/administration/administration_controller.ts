/*
 * Creates one holder for each kind of room data that staff manage: four entry lists, each reading
 * from its own source, and one settings editor. The field names double as tab ids, because the
 * administration screen looks up `panel[id]` to find what to refresh, so a field and its tab's id
 * must be renamed together.
 */
import type { Admin } from './admins/admin';
import { type AdminSource, roomAdmins } from './admins/room_admins';
import type { Ban } from './bans/ban';
import { type BanSource, roomBans } from './bans/room_bans';
import { type EntryLogSource, roomEntryLog } from './entry_log/room_entry_log';
import type { Visit } from './entry_log/visit';
import { EntryList } from './paged_list/entry_list';
import type { AdminReport } from './reports/admin_report';
import { type AdminReportSource, roomAdminReports } from './reports/room_admin_reports';
import { RoomSettingsEditor } from './settings/room_settings_editor';

/** The data for the administration screen, shared by all its tabs. */
export class AdministrationController {
  readonly staff = new EntryList<Admin, AdminSource>(roomAdmins);
  readonly settings = new RoomSettingsEditor();
  readonly bans = new EntryList<Ban, BanSource>(roomBans);
  readonly entryLog = new EntryList<Visit, EntryLogSource>(roomEntryLog);
  readonly reports = new EntryList<AdminReport, AdminReportSource>(roomAdminReports);
}
