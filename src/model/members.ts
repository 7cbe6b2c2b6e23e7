import { platform } from '../platform/platform';
import { Changes } from './changes';
import { normNick } from './nicknames';

/** One member present in the current room. */
export interface Member {
  readonly nickname: string;
  readonly nameId: number;
  /** A number, or a name such as "us12"; "0" for none. */
  readonly avatarIcon: string;
  readonly avatarUrl: string;
  readonly statusText: string;
  /** 1 to 7; any other number has no picture. */
  readonly statusIcon: number;
  /** Of the account, 0 to 7. */
  readonly tier: number;
  /** 0 guest to 10 owner. */
  readonly rank: number;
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
  /** In epoch milliseconds, 0 for none. */
  readonly mutedUntil: number;
  readonly countryId: string;
  readonly countryAr: string;
  readonly countryEn: string;
  readonly deviceType: string;
  /** The key of a preset, or an address. */
  readonly background: string;
  /** A code; "" and "0" for none. */
  readonly nameColorType: string;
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

/** By what people know somebody again, wherever their name stands. */
export type Look = Pick<Member, 'avatarIcon' | 'avatarUrl' | 'rank' | 'nameColorType'>;

export function lookOf({ avatarIcon, avatarUrl, rank, nameColorType }: Look): Look {
  return { avatarIcon, avatarUrl, rank, nameColorType };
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
    nameColorType: '0',
    isOwner: false,
    micSelfMuted: false,
    outputMuted: false,
    storyCount: 0,
    entranceEffect: '',
    recentlyJoined: false,
  };
}

/** In a busy room much changes at a time, and each drawing costs a cheap phone its time. */
const TOGETHER_MS = 60;

/** The members of the room, found by name id without a search; at most one for a name id. */
export class Members {
  private readonly byNameId = new Map<number, Member>();
  /** Of everybody who has been here, also of those who have left. */
  private readonly nicknames = new Set<string>();
  private ordered: readonly Member[] | null = null;
  private byNickname: ReadonlyMap<string, Member> | null = null;
  private readonly changes = new Changes((tell) => platform.clock.after(TOGETHER_MS, tell));

  /** The members in their order. The list is a new one after every change of who is there. */
  get all(): readonly Member[] {
    this.ordered ??= [...this.byNameId.values()];
    return this.ordered;
  }

  get size(): number {
    return this.byNameId.size;
  }

  /** The members, for a component or computed value that follows them. */
  watched(): readonly Member[] {
    this.changes.watch();
    return this.all;
  }

  find(nameId: number): Member | undefined {
    return this.byNameId.get(nameId);
  }

  /** The member of that nickname, of several the last one. */
  findByNickname(nickname: string): Member | undefined {
    this.byNickname ??= new Map(this.all.map((member) => [normNick(member.nickname), member]));
    return this.byNickname.get(normNick(nickname));
  }

  /** Whether somebody of that nickname is or was here. */
  hasMet(nickname: string): boolean {
    return this.nicknames.has(normNick(nickname));
  }

  /** The member, for a component that follows them. */
  watchedMember(nameId: number): Member | undefined {
    this.changes.watch();
    return this.find(nameId);
  }

  add(member: Member): void {
    this.byNameId.set(member.nameId, member);
    this.nicknames.add(normNick(member.nickname));
    this.forgetOrder();
  }

  /** Takes over what is told of the member; the rest stays. */
  change(member: Member, told: Partial<Omit<Member, 'nameId'>>): void {
    const { nickname } = member;
    Object.assign(member, told);
    if (member.nickname !== nickname) {
      this.byNickname = null;
      this.nicknames.add(normNick(member.nickname));
    }
    this.changes.tell();
  }

  remove(nameId: number): boolean {
    this.forgetOrder();
    return this.byNameId.delete(nameId);
  }

  /** Puts the members into a new order until somebody comes or goes. */
  sort(compare: (a: Member, b: Member) => number): void {
    this.ordered = [...this.all].sort(compare);
    this.byNickname = null;
    this.changes.tell();
  }

  clear(): void {
    this.byNameId.clear();
    this.forgetOrder();
  }

  private forgetOrder(): void {
    this.ordered = null;
    this.byNickname = null;
    this.changes.tell();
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
