import { makeAutoObservable, observableRef } from 'mobx';
import type { DoorRequestEntry } from './door';
import type { PrivateLine, PrivateThread, PublicLine } from './lines';
import { Members } from './members';
import type { MicHolder, MicQueueEntry } from './mic';
import { Table } from './table';

function publicRoomThread(): PrivateThread {
  return {
    PrvName: 'All',
    PrvID: '0',
    PrvIcon: '0',
    PrvDeck: 'Back to public',
    PrvType: '',
    PrvColo: '',
  };
}

/**
 * Where the user stands with the chosen room, whatever the connection does meanwhile. Only who is
 * `joined` or `waiting` comes back by itself after a lost connection.
 */
export type RoomEntry =
  | 'none'
  /** At the door, until a moderator decides. */
  | 'waiting'
  | 'rejected'
  | 'joined'
  /** Kicked or banned. */
  | 'removed';

/**
 * Everything that belongs to the current room and dies with it: leaving the room puts a new one in
 * its place.
 */
export class RoomState {
  /** The number of the current or chosen room, "" when none. */
  RoomNo = '';
  entry: RoomEntry = 'none';

  readonly members = new Members();
  readonly publicLines = new Table<PublicLine>();
  readonly privateLines = new Table<PrivateLine>();
  /** The lines of the private conversation on screen. */
  readonly openConversation = new Table<PrivateLine>();
  readonly threads = new Table<PrivateThread>();

  /** Replaced by every mic state, never edited. */
  RoomMicHolders: readonly MicHolder[] = [];
  RoomMicQueue: readonly MicQueueEntry[] = [];
  /** When the holders' remaining seconds were told, in epoch milliseconds. */
  micHoldersToldAt = 0;

  /** Who waits outside, for those who may let them in; replaced by every change. */
  doorRequests: readonly DoorRequestEntry[] = [];

  // The own member.
  MyRank = '';
  /** Sixteen rights, each "0" or "1". */
  MySla7yat = '';
  MyState = '';
  /** "1" or "-1" on the mic. */
  MyMic = '';
  MyCam = '';
  /** What the server last said about the user's rank and rights here. */
  selfAuthority: Readonly<Record<string, unknown>> = {};
  /** The user has muted the own microphone. */
  localMicSelfMuted = false;

  // The room's settings, as texts.
  Room_name_ar = '';
  Room_name_en = '';
  Room_size = '';
  Room_number = '';
  Room_welcome = '';
  Room_style = '';
  /** Who may talk: "0" everybody, "1" members, "2" admins, "3" nobody, "4" four mic seats. */
  Room_talk_setting = '';
  Room_talk_1 = '';
  Room_talk_2 = '';
  Room_talk_3 = '';
  Room_talk_4 = '';
  Room_talk_5 = '';
  /** Who may start a camera: "0" everybody, "1" members, "2" admins, "3" nobody. */
  Room_cam_set1 = '';
  Room_sml_1 = '';
  Room_sml_2 = '';
  Room_sml_3 = '';
  Room_sml_4 = '';
  Room_sml_5 = '';
  Room_sml_allow = '';
  /** Who may chat privately: "0" everybody, "1" members, "2" admins, "3" nobody. */
  Room_private_set = '';
  Room_master_add = '';
  Room_master_set = '';
  /** "0" open, "1" closed, "2" entry needs approval at the door. */
  Room_look_set = '';
  Room_look_msg = '';
  Room_url_setting = '';
  Room_disable_user1 = '';
  Room_alertset = '';
  /** All that the server last said about the settings, for those who change them. */
  lastRoomSettingsSnapshot: Readonly<Record<string, unknown>> = {};

  // Who speaks.
  /** The active speaker's nickname; "", "T" and "X" mean none. */
  USERMICR = '';
  USERMICT = '';
  /** The active speaker's remaining seconds at the last report. */
  SecondMic = 0;
  micro01 = '';
  micro02 = '';
  micro03 = '';
  micro04 = '';
  MicSlots = 0;
  VoiceMode = 'mic_slots';
  ApprovalRequired = true;
  SharedMicEnabled = false;
  HandRaiseLocked = false;

  // The screen.
  UsersDrawerOpen = false;
  RoomSoundMuted = false;
  /** The id of the next private conversation. */
  PrvNextId = 2000;
  /** The peer of the conversation on screen, "" while the public chat shows. */
  PrvOpenName = '';
  PrvOpenId = '';

  constructor() {
    this.threads.append(publicRoomThread());
    makeAutoObservable(this, {
      members: false,
      publicLines: false,
      privateLines: false,
      openConversation: false,
      threads: false,
      selfAuthority: observableRef,
      lastRoomSettingsSnapshot: observableRef,
      RoomMicHolders: observableRef,
      doorRequests: observableRef,
      RoomMicQueue: observableRef,
    });
  }
}
