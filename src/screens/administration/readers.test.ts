/*
 * These tests pin how raw server data about admins, bans, visits and staff reports is turned into
 * entries, and how those are labeled, masked and matched to people. Most are tables in which each
 * row pairs an input with its expected result. Rows for the parsers go through `toMatchObject`, so
 * they state only the fields that matter and leave the others unchecked. Some tests write to the
 * shared `model` or switch the shared language, so each sets what it relies on, and English has to
 * be active again for later ones.
 */
import { expect, test } from 'vitest';
import { translations } from '../../i18n/translations';
import { model } from '../../model/model';
import { administrationChanges } from '../../session/administration/administration';
import { stripIsolateMarks } from '../../text/bidi';
import { isAccountPresent, isAdded, isChanged, parseAdmin } from './admins/admin';
import { roomAdmins } from './admins/room_admins';
import { banLabel, parseBan } from './bans/ban';
import { roomBans } from './bans/room_bans';
import { banDurationText, durationText } from './duration_text';
import { isFromOwnAddress, isFromOwnDevice } from './entry_log/own_device';
import { roomEntryLog } from './entry_log/room_entry_log';
import { parseVisit } from './entry_log/visit';
import { maskedAddress, maskedBanAddress } from './masked_address';
import { parseReport } from './reports/admin_report';
import { describeAction } from './reports/report_action';
import { roomAdminReports } from './reports/room_admin_reports';

// The reports list follows each of these changes, because its source accepts any kind of change.
test.each([
  ['admins', ['staff', 'reports']],
  ['blocks', ['bans', 'reports']],
  ['logs', ['entryLog', 'reports']],
])('when the server reports a change to the %s, the lists %j are updated', (change, followers) => {
  const sources = {
    staff: roomAdmins,
    bans: roomBans,
    entryLog: roomEntryLog,
    reports: roomAdminReports,
  };
  // Listeners run in the order they subscribed, so the expected names follow the order of
  // `sources`.
  const notified: string[] = [];
  const stops = Object.entries(sources).map(([name, { onChange }]) =>
    onChange(() => notified.push(name)),
  );
  administrationChanges.notify(change);
  // Each stop function ends a subscription. Otherwise the listeners would outlive the test and
  // react to later changes.
  for (const stop of stops) stop();
  expect(notified).toEqual(followers);
});

test.each([
  [
    { name: ' Huda   Ali ', type: '7', perms: '', sla7yat: '1' },
    { name: 'Huda Ali', rank: 4 },
  ],
  [
    { name: 'A', type: 'x', locked: 1 },
    { rank: 1, isLocked: false },
  ],
  [
    { name: 'A', look: 'phone' },
    { rank: 1, isLocked: true },
  ],
])('parses the admin account %j as %j', (data, expected) => {
  // Called with 4, type "7" gives rank 4, while an unreadable or absent type gives rank 1. Spaces
  // around and within the name are collapsed.
  expect(parseAdmin(data, 4)).toMatchObject(expected);
});

test('recognizes in the reloaded list whether an admin account was added or changed', () => {
  const admin = (data: object) => parseAdmin({ id: 'a', name: 'Huda', ...data }, 4);
  const others = [admin({ id: 'b', name: 'Ali' })];
  // The wanted account has no id yet, so it has to be found in the reloaded list by other means.
  const wanted = { ...admin({ type: 2 }), id: '' };
  expect(isAdded(wanted, others, [...others, admin({})])).toBe(true);
  // An account that was already there before the reload doesn't count as added.
  expect(isAdded(wanted, [admin({})], [admin({})])).toBe(false);
  // A differing color doesn't matter here, but in the next case the requested `perms` are missing
  // from the reloaded account, so the change isn't confirmed.
  expect(isChanged(admin({ type: 2 }), [...others, admin({ type: 2, color: '3' })])).toBe(true);
  expect(isChanged(admin({ type: 2, perms: '1' }), [...others, admin({ type: 2 })])).toBe(false);
});

test("reads an admin's rights from their position in the string, whatever separates them", () => {
  const { rights } = parseAdmin({ name: 'A', sla7yat: '1,0,1 1' }, 4);
  // The digits 1, 0, 1, 1 fill the first four of 15 positions, and the absent rest count as not
  // granted. Without any string the rights are null, which differs from having none.
  expect(rights?.map(Number).join('')).toBe('101100000000000');
  expect(parseAdmin({ name: 'A' }, 4).rights).toBeNull();
});

// An explicit scope decides whether a ban is by address or by device. Without one, `s9` or the
// reason counts only if the text as a whole names a scope: "BLOCK IP" does, but "shares an IP" and
// "clipping", which merely contain "ip", don't.
test.each([
  [
    { s1: 'Noise', s2: '3132372e302e302e31', s4: 'Ali', s9: 'BAND_PC' },
    { name: 'Noise', ip: '127.0.0.1', admin: 'Ali', scope: 'BAND_PC', isAtServer: true },
    'Server device ban',
  ],
  [{ kind: 'ip', ip: 'abcd' }, { id: '', name: '', scope: 'BLOCK_IP', ip: 'abcd' }, 'IP ban'],
  [
    { id: 3, country: '-', duration: '5400' },
    { id: '3', country: '', duration: '1 h' },
    'Device ban',
  ],
  [{ scope: 'BAND_IP', reason: 'noise' }, { by: 'address' }, 'Server IP ban'],
  [{ scope: 'BLOCK_ID', reason: 'clipping' }, { by: 'device' }, 'Device ban'],
  // If there is no scope, the moderator's own words aren't mistaken for one.
  [{ kind: 'ip', reason: 'bad words' }, { by: 'address', scope: 'BLOCK_IP' }, 'IP ban'],
  [{ s9: 'clipping' }, { by: 'device', scope: 'BLOCK_ID' }, 'Device ban'],
  [{ s9: 'IP' }, { by: 'address', scope: 'BLOCK_IP' }, 'IP ban'],
  [{ reason: 'BLOCK IP' }, { by: 'address', scope: 'BLOCK_IP' }, 'IP ban'],
  [{ reason: 'shares an IP' }, { by: 'device', scope: 'BLOCK_ID' }, 'Device ban'],
  [{ reason: 'band_ip' }, { by: 'address', scope: 'BAND_IP' }, 'Server IP ban'],
  [{ scope: 'room', reason: 'noise' }, { by: 'device', scope: 'ROOM' }, 'Device ban'],
  [{ duration: '0' }, { duration: 'Not specified' }, 'Device ban'],
  [{ duration: '2 weeks' }, { duration: '2 weeks' }, 'Device ban'],
])('parses the ban %j as %j with the label %s', (data, expected, label) => {
  // A numeric duration is read as seconds and shown in its largest unit, so 5400 becomes "1 h".
  // Text such as "2 weeks" is kept, and "0" means that no duration was specified.
  const ban = parseBan(data);
  expect(ban).toMatchObject(expected);
  expect(banLabel(ban)).toBe(label);
});

// A visitor is inside only if nothing says otherwise: "NULL" counts as no leaving time, but a real
// one outweighs `open: '1'`, and `open: 0` is enough without one. A duration of 0 seconds gives
// way to the server's label.
test.each([
  [{ outDate: 'NULL' }, { isInside: true, left: '', duration: 'Online now' }],
  [{ outDate: '10:05' }, { isInside: false, left: '10:05', duration: '' }],
  [{ open: 0, outDate: '' }, { isInside: false }],
  [{ open: '1', outDate: '10:05' }, { isInside: false }],
  [{ type: 9, rank: 4 }, { rank: 9 }],
  [
    { durationSeconds: '61.7', ip: '185.23.7.9' },
    { duration: '\u20681 min\u2069 \u20681 sec\u2069', shownIp: '185.23.***.***' },
  ],
  [{ durationSeconds: 0, durationLabel: '2h' }, { duration: '2h' }],
  [
    { con_ar: '', con_en: 'Syria' },
    { country: 'Syria', isProtected: false },
  ],
  [
    { country: 'مصر', countryCode: 'eg' },
    { country: 'مصر', shownCountry: 'Egypt' },
  ],
  [
    { ip: '10.0.0.8', ipMasked: 'hidden' },
    { shownIp: 'hidden', isProtected: true },
  ],
  [{ device: 'محمي' }, { isProtected: true }],
  [{ country: 'Hidden' }, { isProtected: true }],
])('parses the visit %j as %j', (data, expected) => {
  // The duration made from 61.7 seconds drops the fraction and keeps its invisible isolate marks,
  // which is why they are spelled out in the expected value.
  expect(parseVisit(data)).toMatchObject(expected);
});

test("users can't ban their own device, whatever nickname was used on it", () => {
  Object.assign(model, { ownNickname: 'Nour', installId: 'kq_1' });
  model.room.number = '7';
  const visits = [
    { name: 'nour', device: 'phone', open: true },
    { name: 'Noor', device: 'phone', open: false },
    { name: 'Guest', device: 'kq_1', open: false },
    // Somebody else used the same nickname earlier.
    { name: 'Nour', device: 'tablet', open: false },
    { name: 'Sara', device: '-', open: true },
    { name: 'Ali', device: '0', open: true },
  ].map(parseVisit);
  // The user's open visit is found by nickname, ignoring case, and makes "phone" their device,
  // which also covers "Noor". "Guest" matches through `installId`. The placeholders "-" and "0"
  // identify no device.
  const ownIn = (roomNumber: string) =>
    visits.filter((visit) => isFromOwnDevice(visit, { visits, roomNumber }));
  expect(ownIn('7')).toEqual(visits.slice(0, 3));
  // The user is in room 7, so in the log of room 8 their nickname proves nothing and only the
  // `installId` match remains.
  expect(ownIn('8')).toEqual([visits[2]]);
});

test("users can't ban another person's IP address if it is also their own", () => {
  Object.assign(model, { ownNickname: 'Nour' });
  model.room.number = '7';
  const visits = [
    { name: 'Nour', ip: '10.0.0.1', open: true },
    { name: 'Guest', ip: '10.0.0.1' },
    { name: 'Ali', ip: '10.0.0.2' },
    { name: 'Nour', ip: '-', open: true },
    { name: 'Sara', ip: '-' },
  ].map(parseVisit);
  const log = { visits, roomNumber: '7' };
  // "Guest" shares the address of the user's open visit. "-" stands for an unknown address, so
  // Sara isn't matched although an open visit of the user has it too.
  expect(visits.filter((visit) => isFromOwnAddress(visit, log))).toEqual(visits.slice(0, 2));
});

// "12" is the last known code, while "30" is beyond the table and is shown as it is. "admin
// promote" contains "dm", but only as part of a word, so it isn't taken for a private message
// setting.
test.each([
  ['12', 'Suspend'],
  ['30', '30'],
  ['unban', 'Unban user'],
  ['Stop user', 'Suspend'],
  ['admin add', 'Add admin'],
  ['admin kick', 'Kick out'],
  ['admin promote', 'admin promote'],
  ['dm off', 'Private settings'],
  ['door settings', 'door settings'],
  ['', 'System action'],
])('the action "%s" is labeled "%s"', (action, label) => {
  expect(describeAction(action).label).toBe(label);
});

test.each([
  ['ban user', ''],
  ['Ali -> Sara', ''],
  ['ban', ''],
  ['for\n  shouting', 'for shouting'],
])('a report on an admin\'s action shows the details %j as "%s"', (details, shownDetails) => {
  // Code 10 is a ban, so "ban user" merely repeats its label and is hidden. `details` keeps the
  // original text, line breaks included, because that is what gets copied.
  const report = { name_repo: 'Ali', type_repo: '10', user_repo: 'Sara', details };
  expect(parseReport(report)).toMatchObject({
    admin: 'Ali',
    target: 'Sara',
    details,
    shownDetails,
  });
});

// Bans show only the largest unit. Stays show a second one and have no days, so 90,000 seconds are
// "1 d" for a ban but "25 h" for a stay.
test.each([
  [59, '59 sec', '59 sec'],
  [120, '2 min', '2 min'],
  [3661, '1 h', '1 h 1 min'],
  [90_000, '1 d', '25 h'],
])(
  '%i seconds are shown as %s for a ban, and as %s for a stay in the room',
  (seconds, ofBan, ofStay) => {
    expect([banDurationText(seconds), stripIsolateMarks(durationText(seconds))]).toEqual([
      ofBan,
      ofStay,
    ]);
  },
);

test('durations in Arabic use the correct plural forms', async () => {
  await translations.use('ar');
  // The samples cover different Arabic number forms: 120 seconds use the dual, which has no
  // numeral, 3 to 10 take the plural, and 25 and 40 the singular.
  const stays = [400, 180, 6 * 3600, 120, 25 * 60 + 5].map((seconds) =>
    stripIsolateMarks(durationText(seconds)),
  );
  // English is restored before the check, so that a failure here can't leave later tests running
  // in Arabic.
  await translations.use('en');
  expect(stays).toEqual([
    '6 دقائق و 40 ثانية',
    '3 دقائق',
    '6 ساعات',
    'دقيقتان',
    '25 دقيقة و 5 ثوانٍ',
  ]);
});

test.each([
  ['2a02:0:1::5', '2a02:0:••••:••••'],
  ['12345678', '••••'],
  ['', ''],
])('masks the IP address "%s" as "%s"', (address, shown) => {
  // The first two groups stay readable. An address without separators is masked completely, and an
  // empty one stays empty.
  expect(maskedAddress(address)).toBe(shown);
});

test.each([
  ['10.0.0.25', '•••.•••.•••.25'],
  ['fe80::1', 'fe••••:1'],
  ['abcd', '••••'],
  ['', '•••.•••.•••.•••'],
])('masks the banned IP address "%s" as "%s"', (address, shown) => {
  // Here the end stays readable instead: the last part of an IPv4 address, or the first and last
  // two characters of other text. "abcd" is too short for that, and even an empty address yields a
  // mask.
  expect(maskedBanAddress(address)).toBe(shown);
});

test.each([
  ['a guest with the same name', 'huda', 0, false],
  ['a member with the same name', 'huda', 1, false],
  ['an admin with the same name', 'huda', 2, true],
  ['another admin', 'Karim', 2, false],
])("detects whether %s is using an admin's account", (_, nickname, rank, isHolder) => {
  const admin = parseAdmin({ id: '7', name: 'Huda', type: 2 }, 4);
  // The nickname is compared regardless of case, but it isn't enough: a guest or member may carry
  // the same name, so the rank must fit too.
  expect(isAccountPresent(admin, [{ nickname, rank }])).toBe(isHolder);
});
