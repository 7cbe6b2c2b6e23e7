import { tr } from '../i18n/translations';
import type { SystemLineKind } from '../model/lines';
import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { Functions, plainLine } from '../text/functions';
import { escapeHtml } from '../text/html_pieces';
import { type Data, mapOf, textOf } from '../text/lenient';
import { JOINED_WORDS, LEFT_WORDS } from '../text/system_line';
import { RECONNECTED_TAG, writeTag } from '../text/tags';
import { memory } from './memory';
import { appendPublicLine } from './public_lines';
import { RecentKeys } from './recent_keys';
import { currentSession, type RoomSession } from './room_session';

/** A new connection may say again what the last one said. */
const saidLately = memory<RoomSession | RoomState, RecentKeys<string>>(() => new RecentKeys());

/**
 * How long a line is not repeated, in milliseconds: the server and the client itself may both tell
 * of the same event, some of them with a delay.
 */
const WINDOWS: readonly (readonly [RegExp, number])[] = [
  [/تم إعادة الاتصال|تم اعادة الاتصال|reconnect/, 15_000],
  [/ميزات الغرفة|تم تحديث إعدادات الغرفة|room settings/, 5000],
  [/تم مسح النص/, 2500],
  [new RegExp(`${JOINED_WORDS}|${LEFT_WORDS}| انضم$| غادر$`), 1400],
  [/تم تفعيل صلاحياتك/, 7000],
];

function windowOf(plain: string): number {
  return WINDOWS.find(([words]) => words.test(plain))?.[1] ?? 1000;
}

/** Lets the room tell something. The text is text: whatever looks like a tag in it shows as written. */
export function appendSystem(text: string, kind: SystemLineKind, tag = ''): void {
  appendSystemHtml(escapeHtml(text.trim()), kind, tag);
}

/** As `appendSystem`, for a line with markup of its own; its writer escapes the texts in it. */
export function appendSystemHtml(html: string, kind: SystemLineKind, tag = ''): void {
  if (html === '') return;
  const plain = plainLine(html).toLowerCase();
  const said = saidLately(currentSession() ?? model.room);
  if (said.isRepeated(`${kind}:${plain}`, windowOf(plain))) return;
  appendPublicLine({ Pup_Name: html, Pup_Type: kind, Pup_Tag: tag });
}

/** Tells that the connection is back. */
export function appendReconnectNotice(): void {
  appendSystem(tr('room_reconnected_notice'), 'RoomAction', RECONNECTED_TAG);
}

const WELCOME_KEYS = ['titel_2', 'title_2', 'legacy_style_text', 'welcome', 'welcomeText'];

/** Old rooms keep a colour or the digit of a setting where others have their welcome. */
function isWelcome(text: string): boolean {
  return !/^$|^(null|undefined)$|^#?[0-9a-f]{6,8}$|^[0-4]$/i.test(text);
}

function welcomeText(room: Data): string {
  const legacy = mapOf(room.legacy);
  const sources = [room, legacy, mapOf(legacy.override)];
  const texts = WELCOME_KEYS.flatMap((key) => sources.map((source) => textOf(source[key])));
  const html = (texts.find(isWelcome) ?? model.room.Room_welcome)
    .replaceAll('%NAME%', () => escapeHtml(model.MyNickname.trim()))
    .replace(/↕\s*↕\s*↕/g, '\n');
  return Functions.removeHtmlKeepingClassicEmojis(html);
}

const welcomedLately = memory<RoomState, RecentKeys<string>>(() => new RecentKeys());

/** Shows the room's welcome once, though several messages bring it. */
export function appendRoomWelcomeFromSettings(room: Data, source: string): void {
  const text = welcomeText(room);
  if (text === '' || model.room.RoomNo === '') return;
  const html = escapeHtml(text);
  if (welcomedLately(model.room).isRepeated(html, 30_000)) return;
  const isShown = ({ Pup_Type, Pup_Name }: { Pup_Type: string; Pup_Name: string }) =>
    Pup_Type === 'WELCOME' && Pup_Name === html;
  if (model.room.publicLines.rows.some(isShown)) return;
  const Pup_Tag = writeTag({ room_welcome: source });
  appendPublicLine({ Pup_Name: html, Pup_Type: 'WELCOME', Pup_Tag });
}
