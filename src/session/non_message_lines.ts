import { tr } from '../i18n/translations';
import type { GiftLine, HighlightedLine, RoomEventLine } from '../model/lines';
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

/** Tracked separately for each connection, since a new connection may repeat the lines of the previous one. */
const recentTexts = perOwner<RoomSession | RoomState, RecentKeys<string>>(() => new RecentKeys());

const REPEAT_WINDOW_MS = 1000;
export const RECONNECT_EVENT_GAP_MS = 15_000;

/**
 * Ignores the text direction marks that the app puts around names, since the server sends the same text
 * without them.
 */
function keyOf(kind: string, text: string): string {
  return `${kind}:${stripIsolateMarks(text).replace(/\s+/g, ' ').trim().toLowerCase()}`;
}

function isRecentRepeat(kind: string, text: string, pauseMs = REPEAT_WINDOW_MS): boolean {
  return recentTexts(currentSession() ?? model.room).isRepeated(keyOf(kind, text), pauseMs);
}

interface RoomEventDetails {
  readonly kind?: RoomEventLine['kind'];
  /** The person who has caused the event, and the one whom it affects. */
  readonly actor?: Nickname;
  readonly target?: Nickname;
  readonly isEssential?: boolean;
  /**
   * For how long the same line isn't added again. The server and the client may both report an event, one
   * of them with a delay.
   */
  readonly repeatAfterMs?: number;
}

/**
 * Adds a room event to the public chat. The text is shown literally, even if it looks like HTML.
 * Returns false if the same line was added recently.
 */
export function appendRoomEvent(text: string, details: RoomEventDetails = {}): boolean {
  const { kind = 'roomEvent', repeatAfterMs } = details;
  if (text.trim() === '' || isRecentRepeat(kind, text, repeatAfterMs)) return false;
  appendPublicLine(roomEventLine(text, details));
  return true;
}

const NOBODY = asNickname('');

/** Creates the line for a room event without adding it to the chat. */
export function roomEventLine(text: string, details: RoomEventDetails = {}) {
  const { kind = 'roomEvent', actor = NOBODY, target = NOBODY, isEssential = false } = details;
  return { kind, body: escapeHtml(text.trim()), actor, target, groupedNicknames: [], isEssential };
}

/**
 * Announces that the connection is restored. Screen reader users are told even if the line isn't visible,
 * since the lost connection was announced to them, too.
 */
export function appendReconnectEvent(): void {
  const text = tr('room_reconnected_notice');
  const isNew = appendRoomEvent(text, {
    isEssential: true,
    repeatAfterMs: RECONNECT_EVENT_GAP_MS,
  });
  if (!isNew || !seesRoomLines()) announceToScreenReader(text);
}

interface HighlightedText {
  readonly kind: HighlightedLine['kind'];
  readonly text: string;
  readonly forAdmins?: boolean;
}

/** Adds a highlighted line that nobody should overlook. Its text is shown literally, too. */
export function appendHighlightedLine({ kind, text, forAdmins = false }: HighlightedText): void {
  if (text.trim() === '' || isRecentRepeat(kind, text)) return;
  appendPublicLine({
    kind,
    body: escapeHtml(text.trim()),
    media: null,
    messageId: '',
    // The text already names the sender.
    actor: NOBODY,
    actorRank: 0,
    forAdmins,
  });
}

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

/** Shows the room's welcome message only once, although several server messages contain it. */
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
