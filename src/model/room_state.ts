import { makeAutoObservable, observableRef } from 'mobx';
import {
  type Conversation,
  type Draft,
  PUBLIC_ROOM,
  publicRoom,
  type UnconfirmedText,
} from './conversations';
import type { DoorRequest } from './door';
import { isRemoval, type JoinState, OUTSIDE, STATE_FLAGS } from './join_state';
import type { OutgoingMessage, PrivateLine, PublicLine } from './lines';
import { Members } from './members';
import { type MicHolder, type MicQueueEntry, NO_TURN, type OwnTurn, TURN_FLAGS } from './mic';
import type { Nickname } from './nicknames';
import { ObservableList } from './observable_list';
import { DEFAULT_ROOM_SETTINGS, type RoomSettings } from './room_settings';

/** The user's choices in a private call, which are restored after a reload. */
export interface CallChoices {
  readonly callId: string;
  readonly peer: { readonly nameId: number; readonly nickname: Nickname };
  /** Whether the call is over for the user. The server may not know it yet. */
  readonly isOver: boolean;
  readonly isMicMuted: boolean;
  /** Whether the user has muted the peer's voice. */
  readonly isSoundMuted: boolean;
  readonly isCameraOff: boolean;
}

/**
 * The state of the current room. When the user leaves the room, a new object replaces it. Phones
 * kill pages in the background: `session/persistence` defines which fields are restored afterwards.
 */
export class RoomState {
  /** The number of the current or chosen room; "" for none. */
  number = '';
  /** The password with which the user enters the room; "" for none. */
  password = '';
  /** Replaced on every change. */
  joinState: JoinState = OUTSIDE;
  /** Replaced on every change. */
  settings: RoomSettings = DEFAULT_ROOM_SETTINGS;
  /**
   * The settings that this page has received, in the form in which the staff edits them. Only these
   * may be sent back to the server. Replaced on every change.
   */
  editableSettings: Partial<RoomSettings> = {};
  /** Whether the server has sent all settings of the room. */
  areSettingsRead = false;

  /**
   * Identifies the user (by account, kind of name and nickname) in the stays that are saved on the
   * device; "" until known.
   */
  keptFor = '';
  /**
   * Which open page of the app on this device owns the stay. Only that page accepts new input from
   * the user, and saves it.
   */
  activePage: 'nobody' | 'this page' | 'another page' = 'nobody';
  /**
   * Whether the device can't save the stay. After a reload, the user is then out of the room and
   * loses their private conversations.
   */
  endsWithPage = false;

  readonly members = new Members();
  /**
   * Observers are notified after the current batch of messages. The timeline limits its own redraws
   * when many lines arrive.
   */
  readonly publicLines = new ObservableList<PublicLine>([], (notify) => queueMicrotask(notify));
  /** The lines of all private conversations, in order of arrival. */
  readonly privateLines = new ObservableList<PrivateLine>();
  readonly conversations = new ObservableList<Conversation>([publicRoom()]);
  nextConversationId = 2000;
  /** The id of the open conversation. */
  openConversationId = PUBLIC_ROOM;
  /** Unsent texts by conversation id. Replaced on every change. */
  drafts: Readonly<Record<number, Draft>> = {};
  /**
   * The user's public messages that are waiting for the server's reply or weren't accepted.
   * Replaced on every change.
   */
  unsaid: readonly UnconfirmedText[] = [];

  /**
   * The people whom the user has written to, called or accepted: for each, the result of `keyOfPeer`
   * and a key with their id. Replaced on every change.
   */
  knownPeople: readonly string[] = [];

  /** Unsaved input in other forms of the room, by form name. Replaced on every change. */
  forms: Readonly<Record<string, Readonly<Record<string, unknown>>>> = {};

  /**
   * Fingerprints of recently removed private messages, which are ignored if they arrive again.
   * Replaced on every change.
   */
  removedMessages: readonly string[] = [];
  /** Private messages that are waiting to be sent, in order. Replaced on every change. */
  outbox: readonly OutgoingMessage[] = [];

  /** People waiting at the door, if the user may admit them. Replaced on every change. */
  doorRequests: readonly DoorRequest[] = [];

  // The user as a member of the room.
  ownRank = 0;
  /** One "0" or "1" for each right, padded to 16 characters; "" until the server has sent them. */
  ownRights = '';
  /** One of the statuses available to everybody; 0 for none. */
  chosenStatus = 0;
  isOwnCameraOn = false;
  /** The server's last report of the user's rank and rights in this room. */
  ownAuthority: Readonly<Record<string, unknown>> = {};

  /** The current or last private call; null before the first one. */
  callChoices: CallChoices | null = null;
  /** The id of the user's partner in a private call; 0 for nobody. */
  calledMember = 0;
  /**
   * The id of the person whose voice arrives over the private call. Their voice from the room is
   * then not played. 0 for nobody, for example if the partner has muted the call to speak in the
   * room.
   */
  heardInCall = 0;

  /**
   * Games that the user has left, by id. They don't open automatically. The value is true once the
   * server has confirmed that the user left, and undefined once the user has joined again. Replaced
   * on every change.
   */
  leftGames: Readonly<Record<string, boolean | undefined>> = {};
  /** The id of the current multiplayer game, even while its screen is closed; "" for none. */
  openGameId = '';

  /** Single-player games by name, as plain data. They continue in the next room. Replaced on every change. */
  ownGames: Readonly<Record<string, object>> = {};

  /** Whether the server may have been notified that the camera is on, but not yet that it is off again. */
  isCameraAnnounced = false;
  /**
   * The user's state at the mic. `session/mic/own_turn` computes its changes. After a reload it is
   * restored from the tab's storage.
   */
  ownTurn: OwnTurn = NO_TURN;

  // The mic, as reported by the server.
  /** Replaced on every change, like `micQueue`. */
  micHolders: readonly MicHolder[] = [];
  micQueue: readonly MicQueueEntry[] = [];
  /** When the speakers' remaining seconds were received, in epoch milliseconds. */
  micHoldersReportedAt = 0;
  seatCount = 0;
  micApprovalRequired = true;
  handRaiseLocked = false;

  // The state of the room's screen.
  isMembersDrawerOpen = false;
  /** Whether the list of private conversations is shown instead of the chat. */
  isInboxOpen = false;
  /** The ids of conversations in which the user has scrolled back to older lines. Replaced on every change. */
  scrolledBackConversations: readonly number[] = [];
  /** The key of the line to scroll to in the open conversation. */
  scrollTarget: number | undefined = undefined;
  /** Whether the user has muted the room's sound. */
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

  /** Whether the user is in the room, or waiting at its door. Stays true while the connection is lost. */
  get isStaying(): boolean {
    return STATE_FLAGS[this.joinState.kind].isStaying;
  }

  /** Whether the user is trying to enter, for the first time or again. */
  get isJoining(): boolean {
    return STATE_FLAGS[this.joinState.kind].isJoining;
  }

  /** Whether the server has removed the user, who can still read the chat, but do nothing else. */
  get isRemoved(): boolean {
    return this.joinState.kind === 'out' && isRemoval(this.joinState.reason);
  }

  /** Whether it is the user's turn to speak. Stays true while the connection is lost. */
  get isOnMic(): boolean {
    return TURN_FLAGS[this.ownTurn.stage].isOnMic;
  }

  get isOwnMicMuted(): boolean {
    return this.isOnMic && this.ownTurn.muted !== null;
  }

  get isActivePage(): boolean {
    return this.activePage === 'this page';
  }

  /** Whether the user has scrolled back to older lines in the open conversation. */
  get isReadingOlder(): boolean {
    return this.scrolledBackConversations.includes(this.openConversationId);
  }

  set isReadingOlder(isOlder: boolean) {
    if (isOlder === this.isReadingOlder) return;
    const { openConversationId: open, scrolledBackConversations: all } = this;
    this.scrolledBackConversations = isOlder ? [...all, open] : all.filter((id) => id !== open);
  }

  /** The private conversation on the screen; undefined in the public chat. */
  get openConversation(): Conversation | undefined {
    const { openConversationId: id } = this;
    return id === PUBLIC_ROOM
      ? undefined
      : this.conversations.rows.find((conversation) => conversation.id === id);
  }

  /** The nickname of the peer in the open conversation; "" in the public chat. */
  get openPeerNickname(): string {
    return this.openConversation?.peerNickname ?? '';
  }
}
