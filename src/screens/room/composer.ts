import { makeAutoObservable, observableRef, observableShallow, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { KestroV2RoomBridge } from '../../session/kestro_v2_room_bridge';
import type { Outcome } from '../../session/requests';
import type { Scope } from '../../session/scope';
import { GeneralSetCtrl } from '../../settings/general_set_ctrl';
import { plainLine } from '../../text/functions';
import { formatTextForLegacyView } from '../../text/legacy_view';
import type { Data } from '../../text/lenient';
import { writeTag } from '../../text/tags';
import { CustomImagePicker } from '../../ui/custom_image_picker';
import { CustomSnackBar } from '../../ui/custom_snack_bar';
import { showSnackBar } from '../../ui/snack_bars';
import { uploadRoomPhoto } from './photo_upload';
import type { PrivateConversations } from './private_conversations';

const LONGEST_REPLY = 140;
const LONGEST_QUOTE = 72;
const PHOTO_PREVIEW = '📷 صورة';

/** The message that the user answers. */
interface Reply {
  readonly nick: string;
  readonly text: string;
}

/** What is being written somewhere. */
interface Draft {
  readonly text: string;
  readonly reply: Reply | null;
}

const EMPTY: Draft = { text: '', reply: null };

/** What the user writes, and how it gets to the room or to the member of the open conversation. */
export class Composer {
  /** A photo is on its way to the server. */
  photoUploadBusy = false;
  /**
   * By the id of the conversation, "" for the public chat. What is meant for one member must not
   * wait where a tap sends it to everybody.
   */
  private readonly drafts = new Map<string, Draft>();
  private returned: readonly Draft[] = [];

  constructor(private readonly conversations: PrivateConversations) {
    makeAutoObservable<Composer, 'conversations' | 'returned' | 'drafts' | 'reply'>(this, {
      conversations: false,
      // Plain views of the draft; a computed one could not be set in answer to its own change.
      messageInput: false,
      reply: false,
      drafts: observableShallow,
      returned: observableRef,
    });
  }

  open(scope: Scope): void {
    // A returned text waits until it takes no other's place and goes to no one else.
    scope.own(
      reaction(
        () => this.messageInput === '' && model.room.PrvOpenName === '' && this.returned[0],
        (text) => text && this.takeBack(text),
      ),
    );
  }

  /** Sends the text of the composer. */
  onSendMessage(text = this.messageInput): void {
    const message = normalizeOutboundText(text);
    this.messageInput = '';
    if (message === '') return;
    const { reply } = this;
    this.reply = null;
    const peer = model.room.PrvOpenName;
    if (peer) void this.sendPrivately(message, outgoingExtra(reply), peer);
    else void this.sendToRoom(message, reply);
  }

  /** Lets the user pick a photo and sends it to the room, or to the member of the open conversation. */
  async sendPhotoMessage(): Promise<void> {
    if (!KestroV2RoomBridge.canSendImageMedia()) {
      tellPhotosNotAllowed();
      return;
    }
    const { room } = model;
    const peer = room.PrvOpenName;
    const photo = await CustomImagePicker.openGallery();
    if (!photo || model.room !== room) return;
    this.photoUploadBusy = true;
    const upload = await uploadRoomPhoto(photo);
    // Who has left meanwhile takes the photo to no other room.
    if (model.room !== room) return;
    this.photoUploadBusy = false;
    if ('failure' in upload) CustomSnackBar.customSnackBarError(upload.failure);
    else if (peer) await this.sendPhotoPrivately(upload.url, peer);
    else await sendPhotoToRoom(upload.url);
  }

  startReplyTo(nick: string, html: string): void {
    const text = plainLine(html).slice(0, LONGEST_REPLY);
    if (nick.trim() && text) this.reply = { nick: nick.trim(), text };
  }

  cancelReply(): void {
    this.reply = null;
  }

  /** The text being written in the conversation on screen. */
  get messageInput(): string {
    return this.draft.text;
  }

  set messageInput(text: string) {
    this.drafts.set(model.room.PrvOpenId, { ...this.draft, text });
  }

  get canSend(): boolean {
    return this.messageInput.trim() !== '';
  }

  get hasActiveReply(): boolean {
    return this.reply !== null;
  }

  get replyTargetNick(): string {
    return this.reply?.nick ?? '';
  }

  get replyPreviewText(): string {
    return this.reply ? quoteOf(this.reply) : '';
  }

  private get draft(): Draft {
    return this.drafts.get(model.room.PrvOpenId) ?? EMPTY;
  }

  private get reply(): Reply | null {
    return this.draft.reply;
  }

  private set reply(reply: Reply | null) {
    this.drafts.set(model.room.PrvOpenId, { ...this.draft, reply });
  }

  /** The line appears when the server sends it to everybody. */
  private async sendToRoom(text: string, reply: Reply | null): Promise<void> {
    const { room } = model;
    room.UsersDrawerOpen = false;
    const extra = outgoingExtra(reply);
    const outcome = await KestroV2RoomBridge.sendChat({ text, extra, roomNo: room.RoomNo });
    if (outcome.status === 'done' || model.room !== room) return;
    tellNotSent(failureWords(outcome));
    this.returned = [...this.returned, { text, reply }];
  }

  private async sendPrivately(text: string, extra: Data, peer: string): Promise<void> {
    const clientMsgId = KestroV2RoomBridge.nextPrivateClientMsgId();
    this.conversations.appendPrivateLocal({
      ...ownLine(peer),
      body: formatTextForLegacyView(text, extra),
      preview: text.replace(/\s+/g, ' '),
      tag: writeTag({ client: clientMsgId }),
    });
    const message = { ...addressOf(peer), text, clientMsgId, extra };
    this.conclude(clientMsgId, await KestroV2RoomBridge.sendPrivateMessage(message));
  }

  private async sendPhotoPrivately(url: string, peer: string): Promise<void> {
    const clientMsgId = KestroV2RoomBridge.nextPrivateClientMsgId();
    this.conversations.appendPrivateLocal({
      ...ownLine(peer),
      body: '',
      preview: PHOTO_PREVIEW,
      imageUrl: url,
      tag: writeTag({ client: clientMsgId, media: 'image', legacy: 'photo' }),
    });
    const photo = { ...addressOf(peer), url, clientMsgId };
    this.conclude(clientMsgId, await KestroV2RoomBridge.sendImageMedia(photo));
  }

  /** An own private message is in its conversation from the start; one that failed says so there. */
  private conclude(clientMsgId: string, outcome: Outcome): void {
    if (outcome.status === 'done') return;
    this.conversations.markNotSent(clientMsgId, failureWords(outcome));
  }

  private takeBack(returned: Draft): void {
    this.returned = this.returned.filter((other) => other !== returned);
    this.messageInput = returned.text;
    this.reply ??= returned.reply;
  }
}

/** The text as it goes out: without outer space, and without gaps of more than one empty line. */
export function normalizeOutboundText(text: string): string {
  return text
    .replace(/\r\n?/g, '\n')
    .trim()
    .replace(/\n{3,}/g, '\n\n');
}

/** An own private message, but for what it says. */
function ownLine(peerNickname: string) {
  return {
    peerNickname,
    senderName: model.MyNickname,
    textColor: outgoingTextColor(),
    colorType: model.MyColorTp,
    fileType: '0',
    icon: String(model.MyAvatar),
    imageUrl: '',
    entryType: 'chat',
  } as const;
}

function addressOf(peer: string) {
  return { toNameId: KestroV2RoomBridge.nameIdForNick(peer), roomNo: model.room.RoomNo };
}

async function sendPhotoToRoom(url: string): Promise<void> {
  const outcome = await KestroV2RoomBridge.sendImageMedia({ url, roomNo: model.room.RoomNo });
  if (outcome.status !== 'done') tellNotSent(failureWords(outcome));
}

function tellPhotosNotAllowed(): void {
  showSnackBar({
    title: tr('photo_send_restricted_title'),
    message: tr('photo_send_not_allowed'),
    position: 'top',
    durationMs: 4000,
    tone: 'warning',
  });
}

/** Why something was not sent, in words for the user. */
function failureWords(outcome: Exclude<Outcome, { status: 'done' }>): string {
  switch (outcome.status) {
    case 'refused':
      return outcome.reason;
    case 'unanswered':
      return tr('message_unanswered');
    case 'notConnected':
      return tr('message_not_connected');
  }
}

function tellNotSent(reason: string): void {
  showSnackBar({
    title: tr('message_not_sent'),
    message: reason,
    position: 'top',
    durationMs: 4000,
    tone: 'error',
  });
}

function outgoingExtra(reply: Reply | null): Data {
  const { fontBold: bold, fontItalic: italic } = GeneralSetCtrl.current;
  const size = Math.round(GeneralSetCtrl.currentRoomTextSize());
  const style = { color: outgoingTextColor(), size, bold, italic };
  return reply ? { style, replyTo: { name: reply.nick, text: quoteOf(reply) } } : { style };
}

/** Six digits: a message's colour has no transparency. */
function outgoingTextColor(): string {
  return GeneralSetCtrl.current.textColor.slice(0, 7).toUpperCase();
}

function quoteOf({ text }: Reply): string {
  return text.length > LONGEST_QUOTE ? `${text.slice(0, LONGEST_QUOTE)}…` : text;
}
