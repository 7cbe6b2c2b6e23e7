import { configure, makeAutoObservable, observableRef } from 'mobx';
import { Directory } from './directory';
import { UNKNOWN_LOOK } from './look';
import { asNickname, type Nickname } from './nicknames';
import { RoomState } from './room_state';

// Messages change the model from many small handlers; the dispatcher groups their changes.
configure({ enforceActions: 'never' });

/** As whom somebody enters a room. */
type Visitor = Pick<
  Model,
  'ownNickname' | 'ownNameId' | 'namePassword' | 'loginType' | 'chosenAvatarIcon'
>;

/** The state that every screen reads: the current room, the user, the device and the directory. */
class Model {
  room = new RoomState();
  readonly directory = new Directory();

  // Who is in the room, or enters the next one.
  ownNickname: Nickname = asNickname('');
  /** 0 for none. */
  ownNameId = 0;
  namePassword = '';
  /** "1" guest, "2" member with the room's password, "3" registered name. */
  loginType: '1' | '2' | '3' = '1';
  chosenAvatarIcon = 0;

  /** How the user looked when a room last told it; what depends on the room, `ownLook` knows. */
  lastKnownLook = UNKNOWN_LOOK;

  // The device, written once at start-up.
  installId = '';
  trustKey = '';
  reputationKey = '';
  trustPayload = '';
  advertisingId = '';

  /** Of whom the user ignores, as `normNick` writes them; replaced by every change. */
  ignoredNicknames: readonly string[] = [];

  /** The offer of a newer version that the user has answered, by its builds; "" for none. */
  answeredUpdate = '';

  isAppInForeground = true;
  /** Nothing is heard until the user touches the screen: browsers want it so after each load. */
  isSoundBlocked = false;
  /** The current room's colour and a lighter one, "#RRGGBB". */
  roomColor = '#808080';
  lighterRoomColor = '#FF7A1A';

  /** What is to be different at the next entry. */
  private changesAfterRoom: Partial<Visitor> = {};

  constructor() {
    makeAutoObservable<Model, 'changesAfterRoom'>(this, {
      room: observableRef,
      directory: false,
      lastKnownLook: observableRef,
      ignoredNicknames: observableRef,
      changesAfterRoom: observableRef,
    });
  }

  /** Who enters the next room, as far as it is known by now. */
  get nextVisitor(): Readonly<Visitor> {
    const { ownNickname, ownNameId, namePassword, loginType, chosenAvatarIcon } = this;
    const current = { ownNickname, ownNameId, namePassword, loginType, chosenAvatarIcon };
    return { ...current, ...this.changesAfterRoom };
  }

  /** Changes who enters the next room. Whoever is in one stays who they are until they leave it. */
  changeNextVisitor(changes: Partial<Visitor>): void {
    if (this.room.number === '') Object.assign(this, changes);
    else this.changesAfterRoom = { ...this.changesAfterRoom, ...changes };
  }

  /** Forgets the room and all that belonged to it, but for the games that the user plays alone. */
  resetRoom(): void {
    const { ownGames } = this.room;
    this.room = Object.assign(new RoomState(), { ownGames });
    Object.assign(this, this.changesAfterRoom);
    this.changesAfterRoom = {};
  }
}

export const model = new Model();
export type { Model };
