import { tr } from '../i18n/translations';
import type { GiftLine, NoticeLine, RoomEventLine } from '../model/lines';
import { model } from '../model/model';
import { asNickname, type Nickname } from '../model/nicknames';
import type { RoomState } from '../model/room_state';
import { bidiIsolate, stripIsolateMarks } from '../text/bidi';
import { escapeHtml } from '../text/html_tokenizer';
import { plainTextWithSmiles } from '../text/plain_text';
import { announceToScreenReader } from '../ui/screen_reader';
import { perOwner } from './per_owner';
import { appendPublicLine } from './public_lines';
import { RecentKeys } from './recent_keys';
import { currentSession, type RoomSession } from './room_session';
import { seesRoomLines } from './visible_conversation';

/** A new connection may say again what the last one said. */
const recentTexts = perOwner<RoomSession | RoomState, RecentKeys<string>>(() => new RecentKeys());

const REPEAT_WINDOW_MS = 1000;
export const SAME_RECONNECT_MS = 15_000;

/** The server says the same without the marks that the app sets around names. */
function keyOf(kind: string, text: string): string {
  return `${kind}:${stripIsolateMarks(text).replace(/\s+/g, ' ').trim().toLowerCase()}`;
}

function isRecentRepeat(kind: string, text: string, pauseMs = REPEAT_WINDOW_MS): boolean {
  return recentTexts(currentSession() ?? model.room).isRepeated(keyOf(kind, text), pauseMs);
}

interface EventDetails {
  readonly kind?: RoomEventLine['kind'];
  /** Who did what the line tells, and to whom. */
  readonly actor?: Nickname;
  readonly target?: Nickname;
  readonly isEssential?: boolean;
  /**
   * For how long the line is not repeated: the server and the client itself may both tell of the
   * same event, one of them with a delay.
   */
  readonly pauseMs?: number;
}

/**
 * Lets the room tell something. The text is text: whatever looks like a tag in it shows as written. False where it has
 * just been told.
 */
export function appendSystemLine(text: string, details: EventDetails = {}): boolean {
  const { kind = 'roomEvent', pauseMs } = details;
  if (text.trim() === '' || isRecentRepeat(kind, text, pauseMs)) return false;
  appendPublicLine(eventLine(text, details));
  return true;
}

const NOBODY = asNickname('');

/** A line by which the room tells something. */
export function eventLine(text: string, details: EventDetails = {}) {
  const { kind = 'roomEvent', actor = NOBODY, target = NOBODY, isEssential = false } = details;
  return { kind, body: escapeHtml(text.trim()), actor, target, people: [], isEssential };
}

/** Tells that the connection is back: to whoever heard that it was lost, also where they don't see the line. */
export function appendReconnectNotice(): void {
  const text = tr('room_reconnected_notice');
  const isNew = appendSystemLine(text, { isEssential: true, pauseMs: SAME_RECONNECT_MS });
  if (!isNew || !seesRoomLines()) announceToScreenReader(text);
}

interface Notice {
  readonly kind: NoticeLine['kind'];
  readonly text: string;
  readonly forAdmins?: boolean;
}

/** Lets the room tell what nobody should overlook. The text is text here, too. */
export function appendNotice({ kind, text, forAdmins = false }: Notice): void {
  if (text.trim() === '' || isRecentRepeat(kind, text)) return;
  appendPublicLine({
    kind,
    body: escapeHtml(text.trim()),
    media: null,
    messageId: '',
    // The text says who it is from.
    actor: NOBODY,
    actorRank: 0,
    forAdmins,
  });
}

/** Tells who gave a gift. */
export function appendGiftLine(actor: Nickname, gift: GiftLine['gift']): void {
  if (isRecentRepeat('gift', JSON.stringify([actor, gift]))) return;
  appendPublicLine({ kind: 'gift', actor, gift });
}

function welcomeText(): string {
  const html = model.room.settings.welcomeText
    .replaceAll('%NAME%', () => bidiIsolate(escapeHtml(model.ownNickname.trim())))
    .replace(/↕\s*↕\s*↕/g, '\n');
  return plainTextWithSmiles(html);
}

const recentWelcomes = perOwner<RoomState, RecentKeys<string>>(() => new RecentKeys());

/** Shows the room's welcome once, though several messages bring it. */
export function appendWelcome(): void {
  const text = welcomeText();
  if (text === '' || model.room.number === '') return;
  const body = escapeHtml(text);
  if (recentWelcomes(model.room).isRepeated(body, 30_000)) return;
  const isShown = model.room.publicLines.rows.some(
    (line) => line.kind === 'welcome' && line.body === body,
  );
  if (!isShown) appendPublicLine({ kind: 'welcome', body });
}
