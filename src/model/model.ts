import { configure, makeAutoObservable, observableRef } from 'mobx';
import { Directory } from './directory';
import { RoomState } from './room_state';

// Messages change the model from many small handlers; the dispatcher groups their changes.
configure({ enforceActions: 'never' });

/** The state that every screen reads: the current room, the user, the device and the directory. */
class Model {
  room = new RoomState();
  readonly directory = new Directory();

  // Who enters the next room.
  ownNickname = '';
  /** 0 for none. */
  ownNameId = 0;
  roomPassword = '';
  namePassword = '';
  /** "1" guest, "2" member with the room's password, "3" registered name. */
  loginType: '1' | '2' | '3' = '1';
  chosenAvatarIcon = 0;

  // The own member, kept from one room to the next.
  lastOwnRank = 0;
  ownNameColorType = '';
  ownAvatarUrl = '';
  ownAvatarIcon = '0';
  ownBackground = '';
  ownTier = 0;

  // The device, written once at start-up.
  installId = '';
  trustKey = '';
  reputationKey = '';
  trustPayload = '';
  advertisingId = '';
  pushToken = '';

  isAppInForeground = true;
  /** The current room's colour and a lighter one, "#RRGGBB". */
  roomColor = '#808080';
  lighterRoomColor = '#FF7A1A';

  constructor() {
    makeAutoObservable(this, { room: observableRef, directory: false });
  }

  /** Forgets the room and all that belonged to it, but for whom the user ignores. */
  resetRoom(): void {
    const { ignoredNicknames } = this.room;
    this.room = new RoomState();
    this.room.ignoredNicknames = ignoredNicknames;
  }
}

export const model = new Model();
export type { Model };
