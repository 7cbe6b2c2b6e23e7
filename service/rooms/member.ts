import type { Push } from '../protocol/push';
import { type Restriction, UNRESTRICTED } from './restrictions';
import type { Authority } from './rights';
import type { Room } from './room';

/** Identifies a device. `device` must stay secret, since it also proves who owns a protected name. */
export interface Origin {
  address: string;
  device: string;
}

/** A picture that everybody sees for a moment when the member enters. */
export interface EntranceEffect {
  id: string;
  url: string;
  title: string;
}

/** The parts of a member's profile that the room shows. They change with the profile. */
export interface MemberLook {
  readonly avatar: string;
  readonly background: string;
  readonly storyCount: number;
}

interface MemberInit {
  nameId: number;
  nickname: string;
  avatarIcon?: string;
  /** The tier of the name, 0 to 7. */
  tier?: number;
  entrance?: EntranceEffect | undefined;
  /** Undefined for guests. */
  look?: MemberLook | undefined;
  statusText?: string | undefined;
  authority: Authority;
  /** Undefined for simulated members, who have no connection. */
  origin?: Origin;
  deviceType?: string | undefined;
  receive: (push: Push) => void;
  /** Called with the speech that a simulated member hears. Clients receive speech over the voice relay. */
  hear?: (speaker: Member, speech: Buffer) => void;
  disconnect?: (lastWord?: Push) => void;
}

/** A member of a room: a client's user, the demo bot, or part of a simulated crowd. */
export class Member {
  readonly nameId: number;
  readonly nickname: string;
  readonly avatarIcon: string;
  readonly tier: number;
  readonly entrance: EntranceEffect | undefined;
  readonly look: MemberLook | undefined;
  authority: Authority;
  readonly origin: Origin;
  readonly deviceType: string | undefined;
  readonly receive: MemberInit['receive'];
  readonly hear: MemberInit['hear'];
  readonly disconnect: MemberInit['disconnect'];

  room: Room | null = null;
  statusText: string;
  /** The number of a predefined status, 0 for none. */
  statusCode = 0;
  isCameraOn = false;
  outputMuted = false;
  micSelfMuted = false;

  constructor(init: MemberInit) {
    this.nameId = init.nameId;
    this.nickname = init.nickname;
    this.avatarIcon = init.avatarIcon ?? '0';
    this.tier = init.tier ?? 0;
    this.entrance = init.entrance;
    this.look = init.look;
    this.statusText = init.statusText ?? '';
    this.authority = init.authority;
    this.origin = init.origin ?? { address: '', device: '' };
    this.deviceType = init.deviceType;
    this.receive = init.receive;
    this.hear = init.hear;
    this.disconnect = init.disconnect;
  }

  get rank(): number {
    return this.authority.rank;
  }

  get nameColorType(): string {
    return this.authority.color ?? '0';
  }

  get restrictions(): Restriction {
    return this.room?.restrictions.of(this) ?? UNRESTRICTED;
  }

  /** The member's rank and rights, in the format that their own client expects. */
  describeAuthority(): object {
    const { rank, source, rights } = this.authority;
    return { rank, source, sla7yat: rights, colorTp: this.nameColorType };
  }

  /** The member as the sender of a message, in the format that clients expect. */
  describeSender(): object {
    const { nameId, nickname, rank, tier } = this;
    return { nameId, nickname, type: rank, fileType: String(tier) };
  }

  /** The fields that can change with the profile, in the format that clients expect. */
  describeLook(): object {
    return {
      imageUrl: this.look?.avatar ?? '',
      state: this.statusText,
      back: this.look?.background ?? '',
      storyCount: this.look?.storyCount ?? 0,
      fileType: String(this.tier),
      colorTp: this.nameColorType,
    };
  }

  /**
   * The member's entry in the member list. If a field is missing, clients keep its last value, even from an
   * earlier stay whose end they missed. So false and empty values are included. But a list of a thousand
   * members must fit into 256 KB, and already comes close. So send a new field only for members who have a
   * value, and let the app's `updateMember` reset it for all others, as it does for the color.
   */
  toJSON(): object {
    const { look, entrance, nameColorType } = this;
    const { mutedUntil, cameraOffUntil } = this.restrictions;
    const muted = mutedUntil > 0;
    const onMic = this.room?.mic.holds(this) ?? false;
    return {
      nameId: this.nameId,
      nickname: this.nickname,
      icon: this.avatarIcon,
      state: this.statusText,
      stateCode: this.statusCode,
      fileType: String(this.tier),
      rank: this.rank,
      colorTp: nameColorType === '0' ? undefined : nameColorType,
      onMic,
      cameraOn: this.isCameraOn,
      muteText: muted,
      mutePrivate: muted,
      // A muted member can only have received the mic from a moderator, and may speak until this turn ends.
      muteAudio: muted && !onMic,
      muteCamera: cameraOffUntil > 0,
      // `Infinity` means no end, and becomes null in JSON.
      muteUntilMs: muted ? mutedUntil : undefined,
      outputMuted: this.outputMuted,
      micSelfMuted: this.micSelfMuted,
      deviceType: this.deviceType,
      ...(look && {
        imageUrl: look.avatar,
        back: look.background,
        storyCount: look.storyCount,
        entryFxId: '',
      }),
      ...(entrance && {
        entryFxId: entrance.id,
        entryFxUrl: entrance.url,
        entryFxTitle: entrance.title,
      }),
    };
  }
}
