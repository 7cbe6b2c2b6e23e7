import { platform } from '../platform/platform';
import { ChangeSignal } from './change_signal';
import { type Look, UNKNOWN_LOOK } from './look';
import { asNickname, type Named, type Nickname, normNick } from './nicknames';
import { isRegistered } from './people';

/** One member present in the current room. */
export interface Member extends Look, Named {
  readonly nameId: number;
  readonly statusText: string;
  /** 1 to 7; any other number has no picture. */
  readonly statusIcon: number;
  /** A "0" or "1" for each right. */
  readonly rights: string;
  /** 1 the active speaker, -1 another one, 2 and more the place in the queue plus one, 0 none. */
  readonly micPlace: number;
  readonly isCameraOn: boolean;
  readonly writingBlocked: boolean;
  readonly textMuted: boolean;
  readonly privateMuted: boolean;
  /** By a moderator. */
  readonly audioMuted: boolean;
  readonly cameraMuted: boolean;
  readonly countryId: string;
  readonly countryAr: string;
  readonly countryEn: string;
  readonly deviceType: string;
  /** The key of a preset, or an address. */
  readonly background: string;
  readonly isOwner: boolean;
  /** By the member. */
  readonly micSelfMuted: boolean;
  /** The member hears nothing of the room. */
  readonly outputMuted: boolean;
  readonly storyCount: number;
  /** The effect that the member enters with, "" for none. */
  readonly entranceEffect: string;
  /** For some seconds after the member came. */
  readonly recentlyJoined: boolean;
}

export const OWNER_RANK = 10;

/** Whether the member speaks now; who waits in the queue doesn't. */
export function isOnMic({ micPlace }: Member): boolean {
  return micPlace === 1 || micPlace === -1;
}

/** Copied for each member, which is quicker than putting each together. */
const BLANK_MEMBER: Member = {
  nickname: asNickname(''),
  writtenName: '',
  nameId: 0,
  statusText: '',
  statusIcon: 0,
  rights: '',
  micPlace: 0,
  isCameraOn: false,
  writingBlocked: false,
  textMuted: false,
  privateMuted: false,
  audioMuted: false,
  cameraMuted: false,
  countryId: '',
  countryAr: '',
  countryEn: '',
  deviceType: '',
  background: '',
  isOwner: false,
  micSelfMuted: false,
  outputMuted: false,
  storyCount: 0,
  entranceEffect: '',
  recentlyJoined: false,
  ...UNKNOWN_LOOK,
};

/** Somebody of whom nothing is known yet. */
export function newMember(nameId: number): Member {
  return { ...BLANK_MEMBER, nameId };
}

/** In a busy room much changes at a time, and each drawing costs a cheap phone its time. */
const BATCH_MS = 60;

/** The members of the room, found by name id without a search; at most one for a name id. */
export class Members {
  private readonly byNameId = new Map<number, Member>();
  /** Everybody who has been here, as they were last: by their nickname, and by an id that is theirs for good. */
  private readonly everSeen = new Map<string | number, Member>();
  private ordered: readonly Member[] | null = null;
  private byNickname: Map<string, readonly Member[]> | null = null;
  private readonly changes = new ChangeSignal((notify) => platform.clock.after(BATCH_MS, notify));

  /** The members in their order. The list is a new one after every change of who is there. */
  get all(): readonly Member[] {
    this.ordered ??= [...this.byNameId.values()];
    return this.ordered;
  }

  get size(): number {
    return this.byNameId.size;
  }

  /** The members, for a component or computed value that follows them. */
  observed(): readonly Member[] {
    this.changes.reportObserved();
    return this.all;
  }

  find(nameId: number): Member | undefined {
    return this.byNameId.get(nameId);
  }

  /** The member of that nickname, of several the last one. */
  findByNickname(nickname: Nickname): Member | undefined {
    return this.namesakes(nickname)[0];
  }

  /** All members of that nickname, the last one first: a guest may be called like somebody registered. */
  namesakes(nickname: Nickname): readonly Member[] {
    if (!this.byNickname) {
      this.byNickname = new Map();
      for (const member of this.all) {
        const name = normNick(member.nickname);
        this.byNickname.set(name, [member, ...(this.byNickname.get(name) ?? [])]);
      }
    }
    return this.byNickname.get(normNick(nickname)) ?? [];
  }

  /** Who has that id for good, or else bears or bore that nickname last; as they were last, if they have left. */
  findMet(nickname: Nickname, nameId = 0): Member | undefined {
    return this.everSeen.get(isRegistered(nameId) ? nameId : normNick(nickname));
  }

  /** The member, for a component that follows them. */
  findObserved(nameId: number): Member | undefined {
    this.changes.reportObserved();
    return this.find(nameId);
  }

  add(member: Member): void {
    this.byNameId.set(member.nameId, member);
    this.remember(member);
    this.invalidate();
  }

  /** Takes over what is told of the member; the rest stays. */
  change(member: Member, update: Partial<Omit<Member, 'nameId'>>): void {
    const { nickname } = member;
    Object.assign(member, update);
    if (member.nickname !== nickname) {
      this.byNickname = null;
      this.remember(member);
    }
    this.changes.notify();
  }

  remove(nameId: number): boolean {
    this.invalidate();
    return this.byNameId.delete(nameId);
  }

  /** Puts the members into a new order until somebody comes or goes. */
  sort(compare: (a: Member, b: Member) => number): void {
    this.ordered = [...this.all].sort(compare);
    this.byNickname = null;
    this.changes.notify();
  }

  clear(): void {
    this.byNameId.clear();
    this.invalidate();
  }

  private remember(member: Member): void {
    this.everSeen.set(normNick(member.nickname), member);
    if (isRegistered(member.nameId)) this.everSeen.set(member.nameId, member);
  }

  private invalidate(): void {
    this.ordered = null;
    this.byNickname = null;
    this.changes.notify();
  }
}
