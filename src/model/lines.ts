/** The kinds of system line; every other line is a message. */
export type SystemLineKind =
  | 'MsgPublic'
  | 'WELCOME'
  | 'RoomAction'
  | 'TextClear'
  | 'Warn'
  | 'GiftEvent'
  | 'MsgUser'
  | 'MsgServer'
  | 'MsgPrivate'
  | 'ViewProfile'
  | 'Login'
  | 'Logout'
  | 'screen'
  | 'RoleSync'
  | 'MemberSync';

/** One line of the room's public chat. A system line carries its text in `Pup_Name`. */
export interface PublicLine {
  /** Tells lines apart for as long as the app runs; lists are keyed by it. */
  readonly key: number;
  Pup_Name: string;
  /** Text colour, "#RRGGBB"; "" for a system line. */
  Pup_Font: string;
  Pup_Icon: string;
  /** The sender's rank. */
  Pup_Color: string;
  /** The body as markup; the sticker's payload for "VideoP". */
  Pup_Msg: string;
  Pup_Time: string;
  /** The sender's account tier. */
  Pup_Hma: string;
  Pup_Type: 'chat' | 'VideoP' | SystemLineKind;
  /** The sender's nickname colour type. */
  Pup_CLTP: string;
  Pup_Img: string;
  /** Parts joined by ";", such as "v2msg:" and the server's id of the message. */
  Pup_Tag: string;
}

/** One private message of any conversation in this room. */
export interface PrivateLine {
  readonly key: number;
  /** The `PrvID` of its conversation. */
  Pri_id: string;
  Pri_Name: string;
  Pri_Font: string;
  Pri_Icon: string;
  Pri_Color: string;
  Pri_Msg: string;
  Pri_Time: string;
  Pri_Type: 'chat' | 'VideoP' | 'MsgUser';
  Pri_Hma: string;
  Pri_CLTP: string;
  Pri_Img: string;
  Pri_Tag: string;
}

/** One private conversation; the first stands for the public room. */
export interface PrivateThread {
  PrvName: string;
  readonly PrvID: string;
  PrvIcon: string;
  /** Preview of the last message. */
  PrvDeck: string;
  PrvType: '' | 'PRV';
  /** "1" while it has something unread. */
  PrvColo: string;
}

let lastKey = 0;

export function newLineKey(): number {
  lastKey += 1;
  return lastKey;
}
