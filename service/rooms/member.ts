import type { Push } from '../protocol/push';
import { type Restriction, UNRESTRICTED } from './restrictions';
import type { Authority } from './rights';
import type { Room } from './room';

/** What tells one device from another. `device` also confirms names, so it is shown to nobody. */
export interface Origin {
  address: string;
  device: string;
}

/** A picture that everybody sees for a moment when the member comes in. */
export interface EntranceEffect {
  id: string;
  url: string;
  title: string;
}

/** What the member's profile shows in the room; it changes with the profile. */
export interface MemberLook {
  readonly avatar: string;
  readonly background: string;
  readonly storyCount: number;
}

interface MemberInit {
  nameId: number;
  nickname: string;
  avatarIcon?: string;
  /** Of the account, 0 to 7. */
  tier?: number;
  entrance?: EntranceEffect | undefined;
  /** Guests have none. */
  look?: MemberLook | undefined;
  statusText?: string | undefined;
  authority: Authority;
  /** Members inside the service come from nowhere. */
  origin?: Origin;
  deviceType?: string | undefined;
  receive: (push: Push) => void;
  /** For members inside the service; clients hear through the voice relay. */
  hear?: (speaker: Member, speech: Buffer) => void;
  disconnect?: (lastWord?: Push) => void;
}

/** Somebody in a room: a client, the resident, or one of a simulated crowd. */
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
  /** One of the statuses that everybody can choose, 0 for none. */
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

  /** As the member's own client reads what it may do. */
  describeAuthority(): object {
    const { rank, source, rights } = this.authority;
    return { rank, source, sla7yat: rights, colorTp: this.nameColorType };
  }

  /** As the clients read who wrote a message. */
  describeSender(): object {
    const { nameId, nickname, rank, tier } = this;
    return { nameId, nickname, type: rank, fileType: String(tier) };
  }

  /** What a change of the profile changes in the room. */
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
   * The member as the clients read it. They keep what a list leaves out, also from an earlier stay whose end they
   * have missed: so it tells what isn't, too. But a thousand have to fit into 256 KB, which are nearly full: a new
   * mark is told only of those who have it, and needs a line in the app's `updateMember`, like the colour's.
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
      // Only a moderator can have given them the mic: they speak until this turn ends.
      muteAudio: muted && !onMic,
      muteCamera: cameraOffUntil > 0,
      // null for no end.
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
