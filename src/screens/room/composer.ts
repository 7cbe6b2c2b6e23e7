import { makeAutoObservable, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import {
  type Draft,
  type Peer,
  PUBLIC_ROOM,
  type UnconfirmedText,
} from '../../model/conversations';
import type { Media, PrivateMessage, Reply } from '../../model/lines';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import { type Failure, failureText } from '../../remote/outcome';
import { uploadPhoto } from '../../remote/photo_upload';
import { conversations } from '../../session/chat/conversations';
import { newClientMessageId, sendPrivateMessage } from '../../session/chat/outbox';
import { ownMessageStyle } from '../../session/chat/own_style';
import { photoFields, sendPhoto } from '../../session/chat/photos';
import { sendChat, waitForLateEcho } from '../../session/chat/public_messages';
import { photoRefusalReason } from '../../session/members/rights';
import { ownLook, ownWrittenName } from '../../session/own_member';
import type { Scope } from '../../session/scope';
import type { JsonObject } from '../../text/lenient_json';
import { messageMarkup, messageReply } from '../../text/message_markup';
import { plainTextLine } from '../../text/plain_text';
import { breakUpTypedCodes, truncateText } from '../../text/smiles';
import { pendingTasks } from '../../ui/pending_tasks';
import { showFailure } from '../../ui/snack_bars';
import { pickPhoto } from './pick_photo';

/** Servers can't read much longer messages, and would close the connection at each attempt to send one. */
const MAX_MESSAGE_LENGTH = 4000;
const MAX_REPLY_LENGTH = 140;
const MAX_QUOTE_LENGTH = 72;
const EMPTY_DRAFT: Draft = { text: '', reply: null, picked: [] };

/** Holds what the user is writing, and sends it to the room or to the peer of the open conversation. */
export class Composer {
  /** Whether the smile panel is open instead of the keyboard. */
  isSmilePanelOpen = false;
  /** Texts that this page has sent, and for which it is still waiting for a reply. */
  private readonly pendingTexts = new WeakSet<UnconfirmedText>();
  private focusField: (() => void) | null = null;

  constructor() {
    makeAutoObservable<Composer, 'pendingTexts' | 'draft' | 'reply' | 'focusField'>(this, {
      // Plain accessors instead of computed values, because MobX doesn't allow setting a computed
      // value in a reaction to its own change.
      text: false,
      reply: false,
      draft: false,
      pendingTexts: false,
      focusField: false,
    });
  }

  startObserving(scope: Scope): void {
    // Returns an unsent text to the field once the public chat is open and the field is empty. The
    // text must neither replace another one nor be sent to a single member.
    scope.addCleanup(
      reaction(
        () => this.text === '' && model.room.openPeerNickname === '' && this.returned[0],
        (text) => text && this.restoreReturned(text),
        { fireImmediately: true },
      ),
    );
  }

  /** Registers the function that focuses the message field. Returns a function that unregisters it. */
  attachField(focus: () => void): () => void {
    this.focusField = focus;
    return () => {
      if (this.focusField === focus) this.focusField = null;
    };
  }

  /** Sends a text, by default the one being written. */
  send(text = this.text): void {
    const { picked } = this.draft;
    const message = normalizeOutboundText(picked ? breakUpTypedCodes(text, picked) : text);
    if (message.length > MAX_MESSAGE_LENGTH) {
      showNotSent(tr('message_too_long', { count: MAX_MESSAGE_LENGTH }));
      return;
    }
    this.text = '';
    if (message === '') return;
    const { reply } = this;
    this.reply = null;
    const peer = model.room.openConversation;
    if (peer) sendPrivately(message, outgoingExtra(reply), peer);
    else void this.sendToRoom(message, reply);
  }

  /** Lets the user pick a photo, and sends it to the room or to the peer of the open conversation. */
  async sendPhoto(): Promise<void> {
    const reason = photoRefusalReason();
    if (reason) {
      showFailure(tr('photo_send_restricted_title'), reason);
      return;
    }
    const { room } = model;
    const peer = room.openConversation;
    const makePhoto = await pickPhoto();
    if (!makePhoto || model.room !== room) return;
    await pendingTasks.run(makePhoto, async () => {
      const upload = await uploadPhoto(await makePhoto());
      // If the user has left the room in the meantime, the photo must not be sent to another room.
      if (model.room !== room) return;
      if ('failure' in upload) showFailure(tr('error'), tr(upload.failure));
      // Another page has taken over the room in the meantime.
      else if (!room.isActivePage) showSendFailure({ status: 'notConnected' });
      else if (peer) sendPhotoPrivately(upload.url, peer);
      else await sendPhotoToRoom(upload.url);
    });
  }

  /** Must be called during a tap: otherwise phones don't open the keyboard. */
  startReplyTo(name: Nickname, html: string): void {
    const text = truncateText(plainTextLine(html), MAX_REPLY_LENGTH);
    if (!name || !text) return;
    this.reply = { name, text };
    this.focusField?.();
  }

  /** Adds a name at the start of the user's text, unless the text already addresses this person. */
  addMention(name: string): void {
    const { text } = this;
    const hasMention = `, ${text}`.toUpperCase().includes(`, ${name},`.toUpperCase());
    const separator = /^\S/.test(text) ? ' ' : '';
    if (!hasMention) this.text = `${name},${separator}${text}`;
    this.focusField?.();
  }

  /**
   * Records that the user picked this smile, to distinguish its code from typed text that only looks
   * like a smile code.
   */
  rememberPickedSmile(smile: number): void {
    const { picked } = this.draft;
    this.draft = { ...this.draft, picked: picked && [...picked, smile] };
  }

  cancelReply(): void {
    this.reply = null;
  }

  /** The text being written in the open conversation. */
  get text(): string {
    return this.draft.text;
  }

  set text(text: string) {
    this.draft = { ...this.draft, text, ...(text === '' && { picked: [] }) };
  }

  get canSend(): boolean {
    return this.text.trim() !== '';
  }

  get isReplying(): boolean {
    return this.reply !== null;
  }

  get replyName(): string {
    return this.reply?.name ?? '';
  }

  get replyText(): string {
    return this.reply ? quoteOf(this.reply) : '';
  }

  /**
   * Each conversation has its own draft, so that a text meant for one member isn't sent to everybody
   * by mistake.
   */
  private get draft(): Draft {
    return model.room.drafts[model.room.openConversationId] ?? EMPTY_DRAFT;
  }

  private set draft(draft: Draft) {
    const { room } = model;
    room.drafts = { ...room.drafts, [room.openConversationId]: draft };
  }

  private get reply(): Reply | null {
    return this.draft.reply;
  }

  private set reply(reply: Reply | null) {
    this.draft = { ...this.draft, reply };
  }

  /** Sends a public message. It appears in the chat once the server has sent it to everybody. */
  private async sendToRoom(text: string, reply: Reply | null): Promise<void> {
    const { room } = model;
    room.isMembersDrawerOpen = false;
    const extra = outgoingExtra(reply);
    const pendingText = { text, reply, isUnderWay: true };
    this.pendingTexts.add(pendingText);
    room.unsaid = [...room.unsaid, pendingText];
    const outcome = await sendChat({ text, extra, roomNo: room.number });
    const others = room.unsaid.filter((other) => other !== pendingText);
    const returned = { ...pendingText, isUnderWay: false };
    room.unsaid = outcome.status === 'done' ? others : [...others, returned];
    if (outcome.status === 'done' || model.room !== room) return;
    showSendFailure(outcome);
    if (outcome.status !== 'unanswered') return;
    await waitForLateEcho(text);
    if (model.room === room) this.removeReturned(returned);
  }

  /**
   * Removes a text that was returned to the user as unsent but then appeared in the chat, unless
   * they have changed it.
   */
  private removeReturned(returned: UnconfirmedText): void {
    const { room } = model;
    if (room.unsaid.includes(returned)) {
      room.unsaid = room.unsaid.filter((other) => other !== returned);
    } else if (room.drafts[PUBLIC_ROOM]?.text === returned.text) {
      room.drafts = { ...room.drafts, [PUBLIC_ROOM]: EMPTY_DRAFT };
    }
  }

  /**
   * The texts that were not sent, or may not have been, and are waiting to be returned to the field.
   * They include texts that were in transit when an earlier page closed.
   */
  private get returned(): readonly UnconfirmedText[] {
    return model.room.unsaid.filter((text) => !this.pendingTexts.has(text));
  }

  private restoreReturned(returned: UnconfirmedText): void {
    const { room } = model;
    room.unsaid = room.unsaid.filter((other) => other !== returned);
    if (returned.isUnderWay) showSendFailure({ status: 'unanswered' });
    this.draft = { text: returned.text, reply: this.reply ?? returned.reply };
  }
}

/** The text to send, without leading and trailing spaces or consecutive empty lines. */
export function normalizeOutboundText(text: string): string {
  return text
    .replace(/\r\n?/g, '\n')
    .trim()
    .replace(/\n{3,}/g, '\n\n');
}

function sendPrivately(text: string, extra: JsonObject, peer: Peer): void {
  const clientMsgId = newClientMessageId();
  const body = messageMarkup(text, extra);
  showOwnMessage(peer, { clientId: clientMsgId, body, media: null, reply: messageReply(extra) });
  sendPrivateMessage({ roomNo: model.room.number, text, clientMsgId, extra });
}

/** Adds the user's private message to its conversation before it is sent. */
function showOwnMessage(
  peer: Peer,
  content: Pick<PrivateMessage, 'clientId' | 'body' | 'media' | 'reply'>,
): void {
  conversations.appendMessage(peer, {
    ...content,
    sender: model.ownNickname,
    writtenSender: ownWrittenName(),
    look: ownLook(),
    textColor: ownMessageStyle().color,
    messageId: 0,
    delivery: { state: 'waiting' },
  });
}

function sendPhotoPrivately(url: string, peer: Peer): void {
  const clientMsgId = newClientMessageId();
  showOwnMessage(peer, { clientId: clientMsgId, body: '', media: photoMedia(url), reply: null });
  const extra = { legacyCommand: 'Prvmsg(Photo)' };
  sendPrivateMessage({ roomNo: model.room.number, ...photoFields(url), clientMsgId, extra });
}

function photoMedia(url: string): Media {
  return { kind: 'photo', url, thumbnailUrl: '', id: '', title: '', durationMs: 0 };
}

async function sendPhotoToRoom(url: string): Promise<void> {
  const { room } = model;
  const outcome = await sendPhoto(url, room.number);
  if (outcome.status !== 'done' && model.room === room) showSendFailure(outcome);
}

function showSendFailure(failure: Failure): void {
  if (failure.status === 'unanswered')
    showFailure(tr('message_perhaps_not_sent'), tr('message_unanswered'));
  else showNotSent(failureText(failure));
}

function showNotSent(reason: string): void {
  showFailure(tr('message_not_sent'), reason);
}

function outgoingExtra(reply: Reply | null): JsonObject {
  const style = ownMessageStyle();
  return reply ? { style, replyTo: { name: reply.name, text: quoteOf(reply) } } : { style };
}

function quoteOf({ text }: Reply): string {
  return text.length > MAX_QUOTE_LENGTH ? `${truncateText(text, MAX_QUOTE_LENGTH)}…` : text;
}
