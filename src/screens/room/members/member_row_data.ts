import type { TranslationKey } from '../../../i18n/translations';
import { lookOf } from '../../../model/look';
import { isOnMic, type Member } from '../../../model/members';
import { model } from '../../../model/model';
import { shownNick } from '../../../model/nicknames';
import { conversations, showsUnread } from '../../../session/chat/conversations';
import { isIgnored } from '../../../session/members/ignoring';
import { isTypingInRoom } from '../../../session/members/typing';
import { ownAudibility } from '../../../session/mic/audibility';
import { isOwnMember } from '../../../session/own_member';
import { personalSettings } from '../../../settings/personal_settings';

/** In characters; nobody would read more of a scrolling text. */
const MAX_STATUS_LENGTH = 200;

export type MicMark =
  | { readonly state: 'off' | 'live' | 'shared' | 'blocked' }
  /** On the mic, but not heard at the moment. `textKey` says why. */
  | { readonly state: 'silent'; readonly textKey: TranslationKey }
  | { readonly state: 'queued'; readonly turn: number };

/**
 * What the background of a member's row and the bar at its start indicate. If several of these apply,
 * the first one is shown.
 */
type Emphasis = 'onMic' | 'queued' | 'unread' | 'open' | 'arrived' | 'prestige' | 'plain';

export type Remark =
  | { readonly kind: 'none' | 'typing' | 'privateOpen' | 'privateUnread' | 'private' }
  | { readonly kind: 'status'; readonly text: string };

/**
 * The restrictions that are shown as icons: what the member isn't allowed to do, and whether they
 * have muted the room's sound.
 */
const MUTES = ['writingBlocked', 'textMuted', 'privateMuted', 'outputMuted'] as const;
export type Mute = (typeof MUTES)[number];

/** Everything that the list shows about a member. The member's row re-renders only if any of this changes. */
export type MemberRowData = ReturnType<typeof memberRowData>;

export function memberRowData(member: Member) {
  const { nickname } = member;
  const conversation = conversations.withMember(member.nameId);
  const isUnread = conversation !== undefined && showsUnread(conversation);
  const isOpen = conversation?.id === model.room.openConversationId;
  return {
    nickname: shownNick(member.nickname),
    background: member.background,
    mic: micMark(member),
    camera: cameraMark(member),
    mutes: MUTES.filter((mute) => member[mute]),
    statusIcon: member.statusIcon,
    emphasis: emphasisOf(member, isUnread, isOpen),
    remark: remarkOn(member, { hasConversation: !!conversation, isUnread, isOpen }),
    isUnread,
    hasStories: member.storyCount > 0,
    isIgnored: isIgnored(nickname),
    // Spread last, because creating an object that begins with a spread is a hundred times slower in
    // browsers.
    ...lookOf(member),
  };
}

function micMark(member: Member): MicMark {
  if (member.audioMuted) return { state: 'blocked' };
  // In rooms with four seats, the seats show who is speaking.
  if (model.room.settings.talkPolicy === 'fourSeats') return { state: 'off' };
  const { micPlace } = member;
  if (micPlace >= 2) return { state: 'queued', turn: micPlace - 1 };
  if (!isOnMic(member)) return { state: 'off' };
  const reason = silenceReason(member);
  if (reason) return { state: 'silent', textKey: reason };
  return { state: micPlace === 1 ? 'live' : 'shared' };
}

/**
 * Why a member who is on the mic can't be heard; null if they can. For anybody but the user, the app
 * only knows whether they have muted themselves.
 */
function silenceReason({ nameId, nickname, micSelfMuted }: Member): TranslationKey | null {
  const audibility = isOwnMember(nameId, nickname) && ownAudibility();
  if (audibility) return audibility.state === 'heard' ? null : audibility.textKey;
  return micSelfMuted ? 'mic_self_muted_state' : null;
}

function cameraMark({ isCameraOn, cameraMuted }: Member): 'off' | 'on' | 'blocked' {
  if (cameraMuted) return 'blocked';
  return isCameraOn ? 'on' : 'off';
}

function emphasisOf(member: Member, isUnread: boolean, isOpen: boolean): Emphasis {
  if (isOnMic(member)) return 'onMic';
  if (member.micPlace >= 2) return 'queued';
  if (isUnread) return 'unread';
  if (isOpen) return 'open';
  if (member.recentlyJoined) return 'arrived';
  return hasPrestige(member) ? 'prestige' : 'plain';
}

function remarkOn(
  member: Member,
  conversationState: { hasConversation: boolean; isUnread: boolean; isOpen: boolean },
): Remark {
  if (isTypingInRoom(member.nameId)) return { kind: 'typing' };
  const status = member.statusText.slice(0, MAX_STATUS_LENGTH).replaceAll('%60', '`').trim();
  if (personalSettings.showUserStatus && !['', 'null', 'nil'].includes(status.toLowerCase())) {
    return { kind: 'status', text: status };
  }
  if (conversationState.isOpen) return { kind: 'privateOpen' };
  if (conversationState.isUnread) return { kind: 'privateUnread' };
  return { kind: conversationState.hasConversation ? 'private' : 'none' };
}

function hasPrestige({ isOwner, rank, entranceEffect, nameColorType }: Member): boolean {
  const isSet = (code: string) => code !== '' && code !== '0';
  return isOwner || rank >= 4 || isSet(entranceEffect) || isSet(nameColorType);
}
