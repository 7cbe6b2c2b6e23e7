import { configure, makeAutoObservable, observableRef } from 'mobx';
import { Directory } from './directory';
import { UNKNOWN_LOOK } from './look';
import { asNickname, type Nickname } from './nicknames';
import { RoomState } from './room_state';

// Allows changes outside MobX actions. Many small message handlers change the model, and the
// dispatcher groups their changes in a single action.
configure({ enforceActions: 'never' });

/** The identity with which the user enters a room. */
type Identity = Pick<
  Model,
  'ownNickname' | 'ownNameId' | 'namePassword' | 'loginType' | 'chosenAvatarIcon'
>;

/** The state shared by all screens: the current room, the user, the device and the directory. */
class Model {
  room = new RoomState();
  readonly directory = new Directory();

  // The user's identity in the current room, or for the next one.
  ownNickname: Nickname = asNickname('');
  /** 0 for none. */
  ownNameId = 0;
  namePassword = '';
  /** "1": guest; "2": member with the room's password; "3": registered name. */
  loginType: '1' | '2' | '3' = '1';
  chosenAvatarIcon = 0;

  /** The user's appearance, as last reported by a room. `ownLook` adds what depends on the current room. */
  lastKnownLook = UNKNOWN_LOOK;

  // Device ids and keys, set once at startup.
  installId = '';
  trustKey = '';
  reputationKey = '';
  trustPayload = '';
  advertisingId = '';

  /** The nicknames that the user ignores, normalized by `normNick`. Replaced on every change. */
  ignoredNicknames: readonly string[] = [];

  /** The builds in the last update offer that the user has answered, as one string; "" for none. */
  answeredUpdate = '';

  isAppInForeground = true;
  /** Browsers block all sound after a page load until the user touches the screen. */
  isSoundBlocked = false;
  /** The current room's color and a lighter one, as "#RRGGBB". */
  roomColor = '#808080';
  lighterRoomColor = '#FF7A1A';

  /** Changes to the user's identity that apply once they have left the current room. */
  private changesAfterRoom: Partial<Identity> = {};

  constructor() {
    makeAutoObservable<Model, 'changesAfterRoom'>(this, {
      room: observableRef,
      directory: false,
      lastKnownLook: observableRef,
      ignoredNicknames: observableRef,
      changesAfterRoom: observableRef,
    });
  }

  /**
   * Whether the user enters through their account, which proves that the name is theirs. Otherwise, they are
   * a guest or have typed the name's password.
   */
  get usesAccountName(): boolean {
    return this.loginType === '3' && !this.namePassword;
  }

  /** The identity for the next room, including changes that don't apply to the current one. */
  get nextIdentity(): Readonly<Identity> {
    const { ownNickname, ownNameId, namePassword, loginType, chosenAvatarIcon } = this;
    const current = { ownNickname, ownNameId, namePassword, loginType, chosenAvatarIcon };
    return { ...current, ...this.changesAfterRoom };
  }

  /** Changes the identity for the next room. In a room, the current identity stays until the user leaves. */
  changeNextIdentity(changes: Partial<Identity>): void {
    if (this.room.number === '') Object.assign(this, changes);
    else this.changesAfterRoom = { ...this.changesAfterRoom, ...changes };
  }

  /** Clears everything that belongs to the room, except the user's single-player games. */
  resetRoom(): void {
    const { ownGames } = this.room;
    this.room = Object.assign(new RoomState(), { ownGames });
    Object.assign(this, this.changesAfterRoom);
    this.changesAfterRoom = {};
  }
}

export const model = new Model();
export type { Model };
