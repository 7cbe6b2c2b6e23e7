import { platform } from '../platform/platform';
import { ChangeSignal } from './change_signal';
import { type Look, UNKNOWN_LOOK } from './look';
import { isRegistered } from './name_ids';
import { asNickname, type Named, type Nickname, normNick } from './nicknames';

/** A person who is currently in the room. */
export interface Member extends Look, Named {
  readonly nameId: number;
  readonly statusText: string;
  /** From 1 to 7; other numbers have no icon. */
  readonly statusIcon: number;
  /** One "0" or "1" for each right. */
  readonly rights: string;
  /**
   * 1: the main speaker; -1: another speaker; 2 or more: the position in the queue plus one; 0: not
   * at the mic.
   */
  readonly micPlace: number;
  readonly isCameraOn: boolean;
  readonly writingBlocked: boolean;
  readonly textMuted: boolean;
  readonly privateMuted: boolean;
  /** Whether a moderator has muted the member's microphone. */
  readonly audioMuted: boolean;
  readonly cameraMuted: boolean;
  readonly countryId: string;
  readonly countryAr: string;
  readonly countryEn: string;
  readonly deviceType: string;
  /** The background of the member's profile: the key of a preset, or a URL. */
  readonly background: string;
  readonly isOwner: boolean;
  /** Whether the member has muted their own microphone. */
  readonly micSelfMuted: boolean;
  /** Whether the member has muted the room's sound. */
  readonly outputMuted: boolean;
  readonly storyCount: number;
  /** The effect shown when the member enters; "" for none. */
  readonly entranceEffect: string;
  /** The URL of the effect's picture; "" for none. */
  readonly entranceUrl: string;
  /** True for a few seconds after the member has entered. */
  readonly recentlyJoined: boolean;
}

export const OWNER_RANK = 10;

/** Whether the member is speaking, not just waiting in the queue. */
export function isOnMic({ micPlace }: Member): boolean {
  return micPlace === 1 || micPlace === -1;
}

/** Copied for each new member, which is faster than listing the fields each time. */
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
  entranceUrl: '',
  recentlyJoined: false,
  ...UNKNOWN_LOOK,
};

/** Creates a member record in which only the id is known. */
export function newMember(nameId: number): Member {
  return { ...BLANK_MEMBER, nameId };
}

/**
 * Changes within this time cause only one redraw. A busy room has many changes, and each redraw is
 * slow on a cheap phone.
 */
const BATCH_MS = 60;

/**
 * The members of the room, indexed by name id; at most one member per id. Components and computed values
 * that read them follow their changes.
 */
export class Members {
  private readonly byNameId = new Map<number, Member>();
  /**
   * Everybody who has been in the room, in their last known state. The keys are nicknames and the
   * ids of registered names.
   */
  private readonly everSeen = new Map<string | number, Member>();
  private ordered: readonly Member[] | null = null;
  private byNickname: Map<string, readonly Member[]> | null = null;
  private readonly changes = new ChangeSignal((notify) => platform.clock.after(BATCH_MS, notify));

  /** The members in display order. Each join, leave or sort creates a new array. */
  get all(): readonly Member[] {
    this.changes.reportObserved();
    this.ordered ??= [...this.byNameId.values()];
    return this.ordered;
  }

  get size(): number {
    return this.all.length;
  }

  find(nameId: number): Member | undefined {
    this.changes.reportObserved();
    return this.byNameId.get(nameId);
  }

  /** Finds a member by nickname. If several members have the same nickname, returns the last one. */
  findByNickname(nickname: Nickname): Member | undefined {
    return this.namesakes(nickname)[0];
  }

  /**
   * All members with this nickname, the last one first. There can be several, because a guest may
   * use the name of a registered member.
   */
  namesakes(nickname: Nickname): readonly Member[] {
    this.changes.reportObserved();
    if (!this.byNickname) {
      this.byNickname = new Map();
      for (const member of this.all) {
        const name = normNick(member.nickname);
        this.byNickname.set(name, [member, ...(this.byNickname.get(name) ?? [])]);
      }
    }
    return this.byNickname.get(normNick(nickname)) ?? [];
  }

  /**
   * Finds a person who is or was in the room: by id if it belongs to a registered name, otherwise by nickname.
   * Doesn't subscribe the caller to changes: nearly every text calls this for its direction, so each join
   * would re-render the whole chat.
   */
  findPresentOrPast(nickname: Nickname, nameId = 0): Member | undefined {
    return this.everSeen.get(isRegistered(nameId) ? nameId : normNick(nickname));
  }

  add(member: Member): void {
    this.byNameId.set(member.nameId, member);
    this.remember(member);
    this.invalidate();
  }

  /** Updates the given fields of the member. */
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

  /** Sorts the members. The order lasts until somebody joins or leaves. */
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
