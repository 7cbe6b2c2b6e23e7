import type { Push } from '../protocol/push';
import { type Restriction, UNRESTRICTED } from './restrictions';
import type { Authority } from './rights';
import type { Room } from './room';

/** Identifies a device. Nobody else may see `device`, since it is also a proof for protected names. */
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

/** What a room shows of the member's profile. It changes with the profile. */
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
  /** Missing for simulated members, who have no connection. */
  origin?: Origin;
  deviceType?: string | undefined;
  receive: (push: Push) => void;
  /** Receives the speech for simulated members. Clients receive it over the voice relay. */
  hear?: (speaker: Member, speech: Buffer) => void;
  disconnect?: (lastWord?: Push) => void;
}

/** A member of a room: a client, the demo bot, or one of a simulated crowd. */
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

  /** The member's rank and rights, as their own client reads them. */
  describeAuthority(): object {
    const { rank, source, rights } = this.authority;
    return { rank, source, sla7yat: rights, colorTp: this.nameColorType };
  }

  /** The sender of a message, as clients read it. */
  describeSender(): object {
    const { nameId, nickname, rank, tier } = this;
    return { nameId, nickname, type: rank, fileType: String(tier) };
  }

  /** The fields that a change of the profile can affect, as clients read them. */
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
   * The member as clients read it. Clients keep the last value of a field that is missing in a
   * list, even from an earlier stay whose end they missed, so false and empty values are included.
   * But a list of a thousand members must fit into 256 KB, and nearly fills them: a new field
   * should only be sent for members who have it. The app's `updateMember` must then reset it for
   * the others, as it does for the color.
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
      // A muted member can only have got the mic from a moderator, and may speak until this turn ends.
      muteAudio: muted && !onMic,
      muteCamera: cameraOffUntil > 0,
      // `Infinity`, for no end, is sent as null.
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
