import { makeAutoObservable, observableRef } from 'mobx';
import {
  type Conversation,
  type Draft,
  PUBLIC_ROOM,
  publicRoom,
  type UnsaidText,
} from './conversations';
import type { DoorRequest } from './door';
import { isRemoval, type JoinState, OUTSIDE, STATE_FLAGS } from './join_state';
import type { OutgoingMessage, PrivateLine, PublicLine } from './lines';
import { Members } from './members';
import { type MicHolder, type MicQueueEntry, NO_TURN, type OwnTurn, TURN_FLAGS } from './mic';
import type { Nickname } from './nicknames';
import { ObservableList } from './observable_list';
import { DEFAULT_ROOM_SETTINGS, type RoomSettings } from './room_settings';

/** What the user has decided about a private call. */
export interface CallChoices {
  readonly callId: string;
  /** With whom it is. */
  readonly peer: { readonly nameId: number; readonly nickname: Nickname };
  /** Perhaps before the server could hear of it. */
  readonly isOver: boolean;
  readonly isMicMuted: boolean;
  /** The user doesn't hear the other one. */
  readonly isSoundMuted: boolean;
  readonly isCameraOff: boolean;
}

/**
 * Everything that belongs to the current room and dies with it: leaving the room puts a new one in
 * its place. Phones end pages by themselves; `session/persistence` says of each part whether it comes
 * back then.
 */
export class RoomState {
  /** The number of the current or chosen room, "" when none. */
  number = '';
  /** With which the user enters it, "" without one. */
  password = '';
  /** Replaced by every change. */
  joinState: JoinState = OUTSIDE;
  /** Replaced by every change. */
  settings: RoomSettings = DEFAULT_ROOM_SETTINGS;
  /**
   * Those that the server has told this page, as the staff edits them: nobody writes back what was
   * never read. Replaced by every change.
   */
  editableSettings: Partial<RoomSettings> = {};
  /** Whether it has told all that it has. */
  areSettingsRead = false;

  /** For whom the device keeps the stay, "" until that is known. */
  keptFor = '';
  /** Of all pages on the device one has the stay: it alone takes new texts and choices, and keeps them. */
  activePage: 'nobody' | 'this page' | 'another page' = 'nobody';
  /** The device keeps nothing: who loads the page anew is out of the room, and their private conversations are gone. */
  endsWithPage = false;

  readonly members = new Members();
  /**
   * Drawn after the messages that are being read. The timeline itself sees to it that a rush of lines
   * leaves time for other work.
   */
  readonly publicLines = new ObservableList<PublicLine>([], (notify) => queueMicrotask(notify));
  /** Of all conversations, in the order in which they came. */
  readonly privateLines = new ObservableList<PrivateLine>();
  readonly conversations = new ObservableList<Conversation>([publicRoom()]);
  nextConversationId = 2000;
  /** The conversation on screen. */
  openConversationId = PUBLIC_ROOM;
  /** What is being written, by the id of the conversation; replaced by every change. */
  drafts: Readonly<Record<number, Draft>> = {};
  /** Texts for everybody that are still on their way, or were not said; replaced by every change. */
  unsaid: readonly UnsaidText[] = [];

  /** Whom the user has written to, called or accepted, by `keyOfPeer`; replaced by every change. */
  knownPeople: readonly string[] = [];

  /** What is being written around the room, by the form's name; replaced by every change. */
  forms: Readonly<Record<string, Readonly<Record<string, unknown>>>> = {};

  /** By what private messages are known whose lines are gone, the last ones; replaced by every change. */
  removedMessages: readonly string[] = [];
  /** Private messages that wait for the server, in their order; replaced by every change. */
  outbox: readonly OutgoingMessage[] = [];

  /** Who waits outside, for those who may let them in; replaced by every change. */
  doorRequests: readonly DoorRequest[] = [];

  // The own member.
  ownRank = 0;
  /** Sixteen rights, each "0" or "1"; "" until told. */
  ownRights = '';
  /** One of the statuses that everybody can choose, 0 for none. */
  chosenStatus = 0;
  isOwnCameraOn = false;
  /** What the server last said about the user's rank and rights here. */
  ownAuthority: Readonly<Record<string, unknown>> = {};

  /** Of the current or last private call; null before the first. */
  callChoices: CallChoices | null = null;
  /** With whom the user talks alone, 0 for nobody. */
  calledMember = 0;
  /** Whose voice comes over that call, 0 for nobody: they may have muted it, and speak to the room. */
  heardInCall = 0;

  /**
   * The games that the user has left, by their ids, and whether the server has heard of it: none
   * opens by itself. Undefined for one where they are again. Replaced by every change.
   */
  leftGames: Readonly<Record<string, boolean | undefined>> = {};
  /** The server game on the board, also while its page is closed; "" for none. */
  openGameId = '';

  /**
   * Those that the user plays alone, by their names, as plain data: they go along into the next room. Replaced by
   * every change.
   */
  ownGames: Readonly<Record<string, object>> = {};

  /** The server may have heard that the camera is on, and not yet that it is off again. */
  isCameraAnnounced = false;
  /** At the mic. `session/mic/own_turn` says what comes next; a page loaded anew begins with what was kept. */
  ownTurn: OwnTurn = NO_TURN;

  // Who speaks.
  /** Replaced by every report, never edited. */
  micHolders: readonly MicHolder[] = [];
  micQueue: readonly MicQueueEntry[] = [];
  /** When the holders' remaining seconds were told, in epoch milliseconds. */
  micHoldersReportedAt = 0;
  seatCount = 0;
  micApprovalRequired = true;
  handRaiseLocked = false;

  // The screen.
  isMembersDrawerOpen = false;
  /** The list of private conversations is shown in place of the chat. */
  isInboxOpen = false;
  /** The conversations that the user left, or has open, at older lines; replaced by every change. */
  scrolledBackConversations: readonly number[] = [];
  /** The key of the line, in the open conversation, to which the user wants to be led. */
  scrollTarget: number | undefined = undefined;
  /** The user hears nothing of the room. */
  soundMuted = false;

  constructor() {
    makeAutoObservable(this, {
      joinState: observableRef,
      members: false,
      publicLines: false,
      privateLines: false,
      conversations: false,
      drafts: observableRef,
      unsaid: observableRef,
      forms: observableRef,
      removedMessages: observableRef,
      knownPeople: observableRef,
      outbox: observableRef,
      callChoices: observableRef,
      leftGames: observableRef,
      ownGames: observableRef,
      settings: observableRef,
      editableSettings: observableRef,
      ownAuthority: observableRef,
      scrolledBackConversations: observableRef,
      ownTurn: observableRef,
      micHolders: observableRef,
      micQueue: observableRef,
      doorRequests: observableRef,
    });
  }

  /** Whether the stay goes on, be it that the connection is away or the door holds the user, also for the first time. */
  get isStaying(): boolean {
    return STATE_FLAGS[this.joinState.kind].isStaying;
  }

  /** Whether they are still to get in, for the first time or again. */
  get isJoining(): boolean {
    return STATE_FLAGS[this.joinState.kind].isJoining;
  }

  /** Whether the server has taken them out: they can read on, and nothing else. */
  get isRemoved(): boolean {
    return this.joinState.kind === 'out' && isRemoval(this.joinState.reason);
  }

  /** Whether the user is on the mic: until their turn ends, over lost connections too. */
  get isOnMic(): boolean {
    return TURN_FLAGS[this.ownTurn.stage].isOnMic;
  }

  get isOwnMicMuted(): boolean {
    return this.isOnMic && this.ownTurn.muted !== null;
  }

  get isActivePage(): boolean {
    return this.activePage === 'this page';
  }

  /** The newest lines of the open conversation are out of sight. */
  get isReadingOlder(): boolean {
    return this.scrolledBackConversations.includes(this.openConversationId);
  }

  set isReadingOlder(isOlder: boolean) {
    if (isOlder === this.isReadingOlder) return;
    const { openConversationId: open, scrolledBackConversations: all } = this;
    this.scrolledBackConversations = isOlder ? [...all, open] : all.filter((id) => id !== open);
  }

  /** The private conversation on screen, undefined while the public chat shows. */
  get openConversation(): Conversation | undefined {
    const { openConversationId: id } = this;
    return id === PUBLIC_ROOM
      ? undefined
      : this.conversations.observed().find((conversation) => conversation.id === id);
  }

  /** The nickname of its peer, "" while the public chat shows. */
  get openPeer(): string {
    return this.openConversation?.peerNickname ?? '';
  }
}
