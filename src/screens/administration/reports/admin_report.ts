import { tr } from '../../../i18n/translations';
import type { Nickname } from '../../../model/nicknames';
import { decodeNickname } from '../../../text/decode_nickname';
import { firstOf, type JsonObject, textOf } from '../../../text/lenient_json';
import { formatServerTime } from '../../../text/server_date';
import type { Facts } from '../paged_list/facts';
import { describeAction } from './report_action';

/** A report about an action taken by the staff. Strings are "" if the server doesn't send them. */
export interface AdminReport {
  readonly admin: Nickname;
  /** The code or name of the action, as sent by the server. */
  readonly action: string;
  /** The action's name, as shown to the user. */
  readonly label: string;
  readonly target: Nickname;
  readonly time: string;
  readonly details: string;
  /** The details on a single line; "" if they only repeat the other fields. */
  readonly shownDetails: string;
  readonly ip: string;
  readonly device: string;
}

export function parseReport(data: JsonObject): AdminReport {
  const read = (...keys: readonly string[]) => textOf(firstOf(data, ...keys));
  const readName = (...keys: readonly string[]) => read(...keys).replace(/^-$/, '');
  const admin = decodeNickname(readName('admin', 'name_repo'));
  const action = read('action', 'type_repo');
  const target = decodeNickname(readName('target', 'user_repo'));
  const details = read('details', 'note');
  const singleLine = details.replace(/\s+/g, ' ');
  const { label } = describeAction(action);
  // Some servers send "ban" or "stop" as the details of actions without a reason.
  const uninformative = [action, label, `${admin} -> ${target}`, 'ban', 'stop'];
  const isNew = !uninformative.some((text) => text.toLowerCase() === singleLine.toLowerCase());
  return {
    admin,
    action,
    label,
    target,
    time: formatServerTime(read('time', 'date_repo')),
    details,
    shownDetails: isNew ? singleLine : '',
    ip: read('ip'),
    device: read('device'),
  };
}

export function reportFacts(report: AdminReport): Facts {
  return [
    [tr('fact_admin'), report.admin],
    [tr('fact_action'), report.label],
    [tr('fact_target'), report.target],
    [tr('fact_time'), report.time],
    [tr('fact_details'), report.shownDetails],
  ];
}

/** The details to copy to the clipboard for a report from this room. The action is copied as the server sent it. */
export function reportFactsToCopy(report: AdminReport, roomNumber: string): Facts {
  return [
    [tr('fact_admin'), report.admin || '-'],
    [tr('fact_action'), report.action || '-'],
    [tr('fact_target'), report.target || '-'],
    [tr('fact_time'), report.time || '-'],
    [tr('fact_details'), report.details],
    ['IP', report.ip],
    [tr('fact_device'), report.device],
    [tr('fact_room'), roomNumber],
  ];
}
