import { Push } from '../protocol/push';
import { Refusal } from '../protocol/refusal';
import { Bans, matchesPerson, type PersonIdentifier } from './bans';
import { Cameras } from './cameras';
import { Door } from './door';
import { EntryLog } from './entry_log';
import type { Member, Origin } from './member';
import { Mic } from './mic';
import { type PasswordSeed, RoomPasswords } from './passwords';
import { PublicChat } from './public_chat';
import { ReconnectGrace } from './reconnect_grace';
import { type Restriction, Restrictions } from './restrictions';
import { ADMIN_RANK, type Authority, isBelow } from './rights';
import {
  allowsMicOrCamera,
  type Policy,
  RoomSettings,
  type SettingsSection,
  type SettingValues,
} from './settings';
import { type AccountChange, Staff, type StaffSeed } from './staff';
import { type Actor, STAFF_ACTIONS, StaffLog } from './staff_log';

/** The id of the network that lists the featured rooms of all other networks, and has no rooms of its own. */
export const FEATURED_NETWORK_ID = '1';

export interface RoomInit {
  number: string;
  networkId: string;
  nameAr: string;
  nameEn: string;
  isFeatured?: boolean;
  capacity?: number;
  passwords?: PasswordSeed;
  settings?: Partial<SettingValues>;
  staff: readonly StaffSeed[];
}

const ACCOUNT_ACTIONS = {
  add: STAFF_ACTIONS.addAccount,
  update: STAFF_ACTIONS.editAccount,
  delete: STAFF_ACTIONS.deleteAccount,
};

/** The delay before a changed member list is sent. It is longer in large rooms, whose lists are long. */
const PRESENCE_DELAY_MS = 20;
/**
 * Limits how often the entry log is reported as changed: in a busy
 * room, somebody enters or leaves all the time.
 */
const ENTRY_LOG_DELAY_MS = 1000;

/** The state of a room and its members. Its changes are pushed to the members. */
export class Room {
  readonly members = new Map<number, Member>();
  readonly settings: RoomSettings;
  readonly mic: Mic;
  readonly bans = new Bans('room');
  /** Bans from this room that only higher ranks make and lift. */
  readonly serverBans = new Bans('server');
  readonly staff: Staff;
  readonly entryLog = new EntryLog();
  readonly staffLog = new StaffLog();
  readonly door = new Door(this);
  readonly reconnectGrace = new ReconnectGrace();
  readonly cameras = new Cameras(this);
  readonly chat = new PublicChat(this);
  readonly restrictions = new Restrictions();
  readonly passwords: RoomPasswords;
  writeLocked = false;
  /** Muted members who have the mic. The member lists show that they may speak. */
  private mutedSpeakers: readonly Member[] = [];
  private presenceSeq = 1;
  private presenceTimer: NodeJS.Timeout | undefined;
  private entryLogTimer: NodeJS.Timeout | undefined;

  constructor(readonly init: RoomInit) {
    this.settings = new RoomSettings(init.settings);
    this.staff = new Staff(init.staff);
    this.passwords = new RoomPasswords(init.passwords);
    this.mic = new Mic(this.settings, () => this.micChanged());
  }

  get number(): string {
    return this.init.number;
  }

  get capacity(): number {
    return this.init.capacity ?? (this.init.isFeatured ? 150 : 100);
  }

  /** Throws if the member has left in the meantime. */
  find(nameId: number): Member {
    const member = this.members.get(nameId);
    if (!member) throw new Refusal('USER_NOT_IN_ROOM');
    return member;
  }

  join(member: Member): void {
    this.members.set(member.nameId, member);
    this.reconnectGrace.entered(member.nameId);
    member.room = this;
    this.door.updateStaffed();
    this.entryLog.enter(member);
    this.announcePresence('join', member);
  }

  leave(member: Member): void {
    if (member.room !== this) return;
    this.members.delete(member.nameId);
    this.mic.leave(member);
    this.entryLog.leave(member);
    this.cameras.leave(member);
    member.room = null;
    this.door.updateStaffed();
    this.announcePresence('leave', member);
  }

  remove(member: Member, reason: string): void {
    if (member.room !== this) return;
    member.receive(new Push('ROOM_LEAVE', { roomNo: this.number, reason }));
    this.leave(member);
  }

  isBanned(authority: Authority, nameId: number, origin: Origin): boolean {
    return [this.bans, this.serverBans].some((bans) => bans.isBanned(authority, nameId, origin));
  }

  /**
   * Removes everybody to whom a new ban applies. These can be several
   * members, if they share a device or an address.
   */
  removeBanned(ban: PersonIdentifier, actor: Authority, reason: string): void {
    for (const member of this.members.values()) {
      const matches = matchesPerson(ban, member.nameId, member.origin);
      if (matches && isBelow(member.authority, actor)) this.remove(member, reason);
    }
    this.door.removeBanned(ban);
    this.reconnectGrace.forgetBanned(ban);
  }

  /** Sends a message to everybody in the room who matches the filter. */
  push(op: string, data: object, isReceiver: (member: Member) => boolean = () => true): void {
    const push = new Push(op, { roomNo: this.number, ...data });
    for (const member of this.members.values()) if (isReceiver(member)) member.receive(push);
  }

  /** Call this after changing a member in a way that no other push reports. */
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

  ownStateChanged(member: Member, action: string, value: boolean | string, forced = false): void {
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

  /** Everything that a member's client needs to show the room. */
  stateFor(member: Member): object {
    return {
      roomNo: this.number,
      seq: this.presenceSeq,
      room: this.describeSettings(),
      selfAuthority: member.describeAuthority(),
      members: [...this.members.values()],
      mic: this.mic.describe(),
    };
  }

  describeSettings(): object {
    const { nameAr, nameEn } = this.init;
    return {
      roomNo: this.number,
      number: this.number,
      name_ar: nameAr,
      name_en: nameEn,
      size: String(this.capacity),
      voiceMode: 'mic_slots',
      micSlots: this.mic.capacity,
      ...this.settings.toJSON(),
    };
  }

  changeSettings(section: SettingsSection, patch: Record<string, unknown>): void {
    const { talkPolicy, hasFourSeats, lock } = this.settings;
    this.settings.change(section, patch);
    this.push('ROOM_SETTINGS_UPDATED', { room: this.describeSettings() });
    const isTalkChanged =
      this.settings.talkPolicy !== talkPolicy || this.settings.hasFourSeats !== hasFourSeats;
    if (isTalkChanged) this.mic.clear();
    if (this.settings.lock === 'closed' && lock !== 'closed') {
      this.reconnectGrace.roomClosed(this.members.keys());
    }
    if (this.settings.cameraPolicy === 'nobody') {
      for (const member of this.members.values()) this.stopCamera(member);
    }
  }

  stopCamera(member: Member): void {
    if (!member.isCameraOn) return;
    this.cameras.switchOff(member);
    this.ownStateChanged(member, 'camera_off', false, true);
  }

  tick(now: number): void {
    this.door.expire(now);
    this.cameras.expire(now);
    for (const member of this.mic.expire(now)) {
      const { nameId, nickname } = member;
      this.push('ROOM_EVENT', { type: 'mic_expired', nameId, nickname, ts: now });
    }
    if (this.restrictions.expire(now)) this.presenceChanged();
  }

  restrict(member: Member, change: Partial<Restriction>): void {
    this.restrictions.set(member, change);
    const person = { by: 'member', nameId: member.nameId, origin: member.origin } as const;
    // One phone may be in the room under several names.
    for (const one of this.members.values()) {
      if (!matchesPerson(person, one.nameId, one.origin)) continue;
      const { mutedUntil, cameraOffUntil } = one.restrictions;
      // Only a new mute takes the mic away: a moderator may have given it to a muted member.
      if (change.mutedUntil && mutedUntil) this.mic.leave(one);
      if (cameraOffUntil) this.stopCamera(one);
    }
    this.presenceChanged();
  }

  /** Notifies everybody who has access to the administration panel that part of it has changed. */
  administrationChanged(kind: 'admins' | 'blocks' | 'logs' | 'reports'): void {
    this.push('ROOM_ADMIN_EVENT', { kind }, ({ authority }) => authority.rights.includes('1'));
  }

  clearLog(list: 'logs' | 'reports'): void {
    if (list === 'logs') this.entryLog.clear();
    else this.staffLog.clear();
    this.administrationChanged(list);
  }

  /** Saves a staff action for the administration panel. */
  logStaffAction(
    kind: 'admins' | 'blocks' | 'reports',
    actor: Actor,
    action: string,
    target?: string,
    details?: string,
  ): void {
    this.staffLog.add(actor, action, target, details);
    this.administrationChanged(kind);
  }

  /** Changes a staff account. Members who have entered with it get their new authority immediately. */
  changeStaff(actor: Actor, change: AccountChange): void {
    const accountId = this.staff.change(actor.authority, change);
    for (const member of this.members.values()) {
      if (member.authority.accountId !== accountId) continue;
      const previousRank = member.rank;
      member.authority = this.staff.authorityOfAccount(accountId);
      member.receive(new Push('ROOM_AUTHORITY', { authority: member.describeAuthority() }));
      this.applyRank(member, previousRank);
      this.presenceChanged();
    }
    this.logStaffAction('admins', actor, ACCOUNT_ACTIONS[change.action], change.name);
  }

  stopTimers(): void {
    clearTimeout(this.presenceTimer);
    clearTimeout(this.entryLogTimer);
  }

  private micChanged(): void {
    this.presenceSeq += 1;
    this.push('MIC_STATE', this.mic.describe());
    const previous = this.mutedSpeakers;
    this.mutedSpeakers = this.mic.speakers.filter((member) => member.restrictions.mutedUntil > 0);
    if (previous.length + this.mutedSpeakers.length > 0) this.presenceChanged();
  }

  /**
   * Applies a new rank: takes away the mic or the camera if only the old rank allowed it, and shows new
   * moderators who is waiting at the door. A mic or camera that didn't depend on the old rank stays.
   */
  private applyRank(member: Member, previousRank: number): void {
    const { talkPolicy, cameraPolicy } = this.settings;
    const hasLost = (policy: Policy) =>
      allowsMicOrCamera(policy, previousRank) && !allowsMicOrCamera(policy, member.rank);
    if (hasLost(talkPolicy)) this.mic.leave(member);
    if (hasLost(cameraPolicy)) this.stopCamera(member);
    if (previousRank < ADMIN_RANK) this.door.sendRequestsTo(member);
    this.door.updateStaffed();
  }

  private announcePresence(type: 'join' | 'leave', member: Member): void {
    this.presenceChanged();
    this.entryLogTimer ??= setTimeout(() => {
      this.entryLogTimer = undefined;
      this.administrationChanged('logs');
    }, ENTRY_LOG_DELAY_MS);
    const { nameId, nickname } = member;
    const event = { type, nameId, nickname, member, seq: this.presenceSeq, ts: Date.now() };
    this.push('ROOM_EVENT', event, (other) => other !== member);
  }
}
