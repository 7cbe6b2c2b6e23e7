import { Bans } from './bans';
import { Door } from './door';
import { Mic } from './mic';
import type { Report } from './moderation';
import { Refusal } from './requests';
import { type Authority, roomAuthority } from './rights';
import { DEFAULT_SETTINGS, type RoomSettings } from './room_settings';
import { Push } from './wire';

/** What tells one device from another. `device` also confirms names, so it is shown to nobody. */
export interface Origin {
  address: string;
  device: string;
}

export interface MemberInit {
  nameId: number;
  nickname: string;
  icon: string;
  /** Account tier, "0" to "7". */
  fileType: string;
  colorTp: string;
  authority: Authority;
  origin: Origin;
  deviceType?: string;
  receive: (push: Push) => void;
  /** For members inside the service; clients hear through the voice relay. */
  hear?: (speaker: Member, speech: Buffer) => void;
  disconnect?: () => void;
}

/** Until when a moderator's measure holds: `Infinity` for no end, 0 once it is lifted. */
export interface Restrictions {
  /** No writing, no private messages, no speech. */
  muted?: number;
  cameraOff?: number;
}

// What never was restricted needs no key on the wire: in a big room that is nearly everybody.
const inForce = (until: number | undefined) => (until === undefined ? undefined : until > 0);

/** Somebody in a room: a client, the resident, or one of a simulated crowd. */
export class Member {
  readonly nameId: number;
  readonly nickname: string;
  readonly icon: string;
  readonly fileType: string;
  readonly colorTp: string;
  readonly authority: Authority;
  readonly origin: Origin;
  readonly deviceType: string | undefined;
  readonly receive: (push: Push) => void;
  readonly hear: MemberInit['hear'];
  readonly disconnect: MemberInit['disconnect'];

  room: Room | null = null;
  status = '';
  cameraOn = false;
  privatePolicy: 'all' | 'members' | 'none' = 'all';
  restrictions: Restrictions = {};
  outputMuted?: boolean;
  micSelfMuted?: boolean;

  constructor(init: MemberInit) {
    this.nameId = init.nameId;
    this.nickname = init.nickname;
    this.icon = init.icon;
    this.fileType = init.fileType;
    this.colorTp = init.colorTp;
    this.authority = init.authority;
    this.origin = init.origin;
    this.deviceType = init.deviceType;
    this.receive = init.receive;
    this.hear = init.hear;
    this.disconnect = init.disconnect;
  }

  get selfAuthority(): object {
    const { rank, source, permissions } = this.authority;
    return { rank, source, sla7yat: permissions, colorTp: this.colorTp };
  }

  /** The member as the clients read it. */
  toJSON(): object {
    const { muted, cameraOff } = this.restrictions;
    return {
      nameId: this.nameId,
      nickname: this.nickname,
      icon: this.icon,
      state: this.status,
      fileType: this.fileType,
      rank: this.authority.rank,
      colorTp: this.colorTp,
      onMic: this.room?.mic.holds(this) ?? false,
      cameraOn: this.cameraOn,
      muteText: inForce(muted),
      mutePrivate: inForce(muted),
      muteAudio: inForce(muted),
      muteCamera: inForce(cameraOff),
      muteUntilMs: muted && Number.isFinite(muted) ? muted : undefined,
      outputMuted: this.outputMuted,
      micSelfMuted: this.micSelfMuted,
      deviceType: this.deviceType,
    };
  }
}

export interface RoomInit {
  number: string;
  networkId: string;
  nameAr: string;
  nameEn: string;
  featured?: boolean;
  /** Whoever enters with it is a member of the room. */
  memberPassword?: string;
  settings?: Partial<RoomSettings>;
  /** Ranks in this room by name id. */
  staff: ReadonlyMap<number, number>;
}

/** A presence list goes out this long after a change, and later in bigger rooms, where it is long. */
const PRESENCE_DELAY_MS = 20;

/** The one place that knows who is in a room and how it stands. Every push follows from a change. */
export class Room {
  readonly members = new Map<number, Member>();
  readonly settings: RoomSettings;
  readonly mic: Mic;
  readonly bans = new Bans();
  readonly door = new Door(this);
  readonly reports: Report[] = [];
  writeLocked = false;
  /** By name id: leaving and coming back lifts none. */
  private readonly restrictions = new Map<number, Restrictions>();
  private presenceSeq = 1;
  private presenceTimer: NodeJS.Timeout | undefined;

  constructor(readonly init: RoomInit) {
    this.settings = { ...DEFAULT_SETTINGS, ...init.settings };
    this.mic = new Mic(this.settings, () => {
      this.presenceSeq += 1;
      this.push('MIC_STATE', this.mic.report());
    });
  }

  get number(): string {
    return this.init.number;
  }

  authorityOf(nameId: number): Authority {
    return roomAuthority(this.init.staff.get(nameId) ?? 0);
  }

  /** The member, who may have left in the meantime. */
  find(nameId: number): Member {
    const member = this.members.get(nameId);
    if (!member) throw new Refusal('USER_NOT_IN_ROOM');
    return member;
  }

  join(member: Member): void {
    this.members.set(member.nameId, member);
    member.restrictions = this.restrictions.get(member.nameId) ?? {};
    member.room = this;
    this.announce('join', member);
  }

  leave(member: Member): void {
    if (member.room !== this) return;
    this.members.delete(member.nameId);
    this.mic.leave(member);
    member.room = null;
    this.announce('leave', member);
  }

  remove(member: Member, reason: string): void {
    if (member.room !== this) return;
    member.receive(new Push('ROOM_LEAVE', { roomNo: this.number, reason }));
    this.leave(member);
  }

  /** To everybody in the room, or to those the test picks. */
  push(op: string, data: object, receives: (member: Member) => boolean = () => true): void {
    const push = new Push(op, { roomNo: this.number, ...data });
    for (const member of this.members.values()) if (receives(member)) member.receive(push);
  }

  /** After a change to a member that no push of its own tells about. */
  presenceChanged(): void {
    this.presenceSeq += 1;
    this.presenceTimer ??= setTimeout(
      () => {
        this.presenceTimer = undefined;
        this.push('PRESENCE_STATE', this.presence());
      },
      Math.max(PRESENCE_DELAY_MS, this.members.size),
    );
  }

  selfStateChanged(member: Member, action: string, value: boolean | string, forced = false): void {
    this.presenceSeq += 1;
    this.push('ROOM_SELF_STATE_EVENT', { nameId: member.nameId, action, value, forced });
  }

  presence(): object {
    return {
      roomNo: this.number,
      seq: this.presenceSeq,
      presenceHash: `${this.number}:${this.presenceSeq}`,
      members: [...this.members.values()],
    };
  }

  /** Everything a member needs to show the room. */
  stateFor(member: Member): object {
    return {
      roomNo: this.number,
      seq: this.presenceSeq,
      room: this.settingsMap(),
      selfAuthority: member.selfAuthority,
      members: [...this.members.values()],
      mic: this.mic.report(),
    };
  }

  settingsMap(): object {
    const { nameAr, nameEn, featured } = this.init;
    return {
      roomNo: this.number,
      number: this.number,
      name_ar: nameAr,
      name_en: nameEn,
      size: featured ? '150' : '100',
      voiceMode: 'mic_slots',
      micSlots: this.settings.talk_setting === '4' ? 4 : 1,
      ...this.settings,
    };
  }

  changeSettings(changes: Partial<RoomSettings>): void {
    const talkBefore = this.settings.talk_setting;
    Object.assign(this.settings, changes);
    this.push('ROOM_SETTINGS_UPDATED', { room: this.settingsMap() });
    if (this.settings.talk_setting !== talkBefore) this.mic.clear();
    if (this.settings.cam_set1 === '3') {
      for (const member of this.members.values()) this.stopCamera(member);
    }
  }

  stopCamera(member: Member): void {
    if (!member.cameraOn) return;
    member.cameraOn = false;
    this.selfStateChanged(member, 'camera_off', false, true);
  }

  tick(now: number): void {
    this.door.expire(now);
    for (const member of this.mic.expire(now)) {
      const { nameId, nickname } = member;
      this.push('ROOM_EVENT', { type: 'mic_expired', nameId, nickname, ts: now });
    }
    this.liftExpired(now);
  }

  restrict(member: Member, change: Restrictions): void {
    Object.assign(member.restrictions, change);
    this.restrictions.set(member.nameId, member.restrictions);
    if (change.muted) this.mic.leave(member);
    if (change.cameraOff) this.stopCamera(member);
    this.presenceChanged();
  }

  close(): void {
    clearTimeout(this.presenceTimer);
  }

  private liftExpired(now: number): void {
    for (const restrictions of this.restrictions.values()) {
      for (const key of ['muted', 'cameraOff'] as const) {
        const until = restrictions[key];
        if (!until || until > now) continue;
        restrictions[key] = 0;
        this.presenceChanged();
      }
    }
  }

  private announce(type: 'join' | 'leave', member: Member): void {
    this.presenceChanged();
    const { nameId, nickname } = member;
    const event = { type, nameId, nickname, member, seq: this.presenceSeq, ts: Date.now() };
    this.push('ROOM_EVENT', event, (other) => other !== member);
  }
}
