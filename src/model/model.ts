import { configure, makeAutoObservable, observable, observableRef } from 'mobx';
import { Directory } from './directory';
import { RoomState } from './room_state';

// Messages change the model from many small handlers; the dispatcher groups their changes.
configure({ enforceActions: 'never' });

/** The state that every screen reads: the current room, the user, the device and the directory. */
class Model {
  room = new RoomState();
  readonly directory = new Directory();

  // Who enters the next room.
  MyNickname = '';
  /** "" or "0" when none. */
  MyNameId = '';
  PassRoom = '';
  PassName = '';
  /** "1" guest, "2" member with the room's password, "3" registered name. */
  LoginType: '1' | '2' | '3' = '1';
  MyAvatar = 0;

  // The own member, kept from one room to the next.
  MyType = '';
  MyColorTp = '';
  MyImageUrl = '';
  MyIcon = '0';
  MyBack = '';
  MyFileType = '';

  // The device, written once at start-up.
  InstallId = '';
  TrustKey = '';
  ReputationKey = '';
  TrustPayload = '';
  AdId = '';
  PushToken = '';

  AppForeground = true;
  /** The current room's colour and a lighter one, "#RRGGBB". */
  RoomColor = '#808080';
  RoomColor1 = '#FF7A1A';
  /** Nicknames that the user ignores. */
  readonly UserBlocker = observable.set<string>();

  constructor() {
    makeAutoObservable(this, { room: observableRef, directory: false, UserBlocker: false });
  }

  /** Forgets the room and all that belonged to it. */
  resetRoom(): void {
    this.room = new RoomState();
  }
}

export const model = new Model();
export type { Model };
