import { createAtom } from 'mobx';
import { normNick } from './nicknames';

/** One member present in the current room. */
export interface Member {
  nickname: string;
  readonly nameId: number;
  ip: string;
  diskId: string;
  processorId: string;
  /** A number, or a name such as "us12"; "0" for none. */
  avatarIcon: string;
  avatarUrl: string;
  statusText: string;
  /** 1 to 7; any other number has no picture. */
  statusIcon: number;
  /** Of the account, 0 to 7. */
  tier: number;
  /** 0 guest to 10 owner. */
  rank: number;
  /** A "0" or "1" for each right. */
  rights: string;
  /** 1 the active speaker, -1 another one, 2 and more the place in the queue plus one, 0 none. */
  micPlace: number;
  isCameraOn: boolean;
  writingBlocked: boolean;
  textMuted: boolean;
  privateMuted: boolean;
  /** By a moderator. */
  audioMuted: boolean;
  cameraMuted: boolean;
  /** In epoch milliseconds, 0 for none. */
  mutedUntil: number;
  countryId: string;
  countryAr: string;
  countryEn: string;
  deviceType: string;
  /** The key of a preset, or an address. */
  background: string;
  profileId: string;
  /** A code; "" and "0" for none. */
  nameColorType: string;
  isOwner: boolean;
  /** By the member. */
  micSelfMuted: boolean;
  /** The member hears nothing of the room. */
  outputMuted: boolean;
  storyCount: number;
  /** The effect that the member enters with, "" for none. */
  entranceEffect: string;
  /** For some seconds after the member came. */
  recentlyJoined: boolean;
}

export const OWNER_RANK = 10;

/** Whether the member speaks now; who waits in the queue doesn't. */
export function isOnMic({ micPlace }: Member): boolean {
  return micPlace === 1 || micPlace === -1;
}

/** Somebody of whom nothing is known yet. */
export function newMember(nameId: number): Member {
  return {
    nickname: '',
    nameId,
    ip: '',
    diskId: '',
    processorId: '',
    avatarIcon: '0',
    avatarUrl: '',
    statusText: '',
    statusIcon: 0,
    tier: 0,
    rank: 0,
    rights: '',
    micPlace: 0,
    isCameraOn: false,
    writingBlocked: false,
    textMuted: false,
    privateMuted: false,
    audioMuted: false,
    cameraMuted: false,
    mutedUntil: 0,
    countryId: '',
    countryAr: '',
    countryEn: '',
    deviceType: '',
    background: '',
    profileId: String(nameId),
    nameColorType: '0',
    isOwner: false,
    micSelfMuted: false,
    outputMuted: false,
    storyCount: 0,
    entranceEffect: '',
    recentlyJoined: false,
  };
}

/** The members of the room, found by name id without a search; at most one for a name id. */
export class Members {
  private readonly byNameId = new Map<number, Member>();
  private ordered: readonly Member[] | null = null;
  private byNickname: ReadonlyMap<string, Member> | null = null;
  private readonly atom = createAtom('Members');

  /** The members in their order. The list is a new one after every change of who is there. */
  get all(): readonly Member[] {
    this.ordered ??= [...this.byNameId.values()];
    return this.ordered;
  }

  get size(): number {
    return this.byNameId.size;
  }

  /** The members, for a component or computed value that follows their repaints. */
  watched(): readonly Member[] {
    this.atom.reportObserved();
    return this.all;
  }

  find(nameId: number): Member | undefined {
    return this.byNameId.get(nameId);
  }

  /** The member of that nickname, of several the last one; a new name counts from its repaint on. */
  findByNickname(nickname: string): Member | undefined {
    this.byNickname ??= new Map(this.all.map((member) => [normNick(member.nickname), member]));
    return this.byNickname.get(normNick(nickname));
  }

  /** The member, for a component that follows the repaints. */
  watchedMember(nameId: number): Member | undefined {
    this.atom.reportObserved();
    return this.find(nameId);
  }

  /** Whether somebody is no longer there, for a component; nobody knows before the list has come. */
  watchedHasLeft(nameId: number): boolean {
    return this.watchedMember(nameId) === undefined && this.size > 0;
  }

  add(member: Member): void {
    this.byNameId.set(member.nameId, member);
    this.forgetOrder();
  }

  remove(nameId: number): boolean {
    this.forgetOrder();
    return this.byNameId.delete(nameId);
  }

  /** Puts the members into a new order until somebody comes or goes. */
  sort(compare: (a: Member, b: Member) => number): void {
    this.ordered = [...this.all].sort(compare);
    this.byNickname = null;
  }

  clear(): void {
    this.byNameId.clear();
    this.forgetOrder();
  }

  repaint(): void {
    this.byNickname = null;
    this.atom.reportChanged();
  }

  private forgetOrder(): void {
    this.ordered = null;
    this.byNickname = null;
  }
}

/** The colour of a nickname by rank and, for masters, by colour type. */
export function rankColor(rank: number, nameColorType: string): string {
  if (rank === 4) return MASTER_COLOURS.get(nameColorType) ?? '#CA0404';
  return RANK_COLOURS.get(rank) ?? '#000000';
}

// The type comes from servers, so "constructor" must not find what every object inherits.
const MASTER_COLOURS: ReadonlyMap<string, string> = new Map([
  ['2', '#FF33EB'],
  ['3', '#00FF00'],
  ['4', '#3BB9FF'],
  ['5', '#4DB6AC'],
]);

const RANK_COLOURS: ReadonlyMap<number, string> = new Map([
  [1, '#CE49B0'],
  [2, '#1B0EBE'],
  [3, '#509003'],
  [5, '#FF33EB'],
  [6, '#CA0404'],
  [7, '#FF8000'],
  [9, '#FFD700'],
  [10, '#FFFFFF'],
]);
