import endless from '@material-symbols/svg-400/rounded/all_inclusive.svg';
import down from '@material-symbols/svg-400/rounded/arrow_downward.svg';
import gavel from '@material-symbols/svg-400/rounded/gavel.svg';
import together from '@material-symbols/svg-400/rounded/groups.svg';
import mic from '@material-symbols/svg-400/rounded/mic.svg';
import noMic from '@material-symbols/svg-400/rounded/mic_off.svg';
import pause from '@material-symbols/svg-400/rounded/pause_circle.svg';
import sendOut from '@material-symbols/svg-400/rounded/person_remove.svg';
import shield from '@material-symbols/svg-400/rounded/shield.svg';
import timer from '@material-symbols/svg-400/rounded/timer.svg';
import noCamera from '@material-symbols/svg-400/rounded/videocam_off.svg';
import { type TranslationKey, tr } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { moderate } from '../../../session/members/moderation';
import {
  canApplyTo,
  canBan,
  canModerate,
  type ModerationAction,
} from '../../../session/members/rights';
import { isOwnMember } from '../../../session/own_member';
import type { MenuEntry } from '../../../ui/menu/menu';
import { runWithFeedback } from '../../shared/request_feedback';
import { showBanDialog } from './ban_dialog';
import { isMutedByModerator, showMuteDialog } from './mute_dialog';
import { withName } from './with_name';

interface Measure {
  readonly action: ModerationAction;
  readonly label: TranslationKey;
  /** The notice for the moderator once the action is done, followed by the member's name. */
  readonly doneMessage: TranslationKey;
  /** Whether the action concerns everybody except the user. The notice then names nobody. */
  readonly isForAll?: boolean;
  readonly icon: string;
  readonly reason?: string;
  /** The action whose right the moderator needs, if it differs from `action`. */
  readonly requiredAction?: ModerationAction;
  /** Whether the action applies to the member. If omitted, it applies to all members. */
  readonly appliesTo?: (member: Member) => boolean;
}

const isOnMicOrWaiting = ({ micPlace }: Member) => micPlace !== 0;
/** Excludes the active speaker, so that the menu for them offers no action that gives their turn away. */
const isWaitingOrOtherHolder = ({ micPlace }: Member) => micPlace !== 0 && micPlace !== 1;

/** The moderation actions that are carried out immediately, without a dialog. */
const MEASURES: readonly Measure[] = [
  {
    action: 'final_ban',
    label: 'final_server_ban',
    doneMessage: 'final_server_ban_applied',
    icon: gavel,
    reason: 'server_global_ban',
  },
  {
    action: 'black_ban',
    label: 'black_server_ban',
    doneMessage: 'black_server_ban_applied',
    icon: gavel,
    reason: 'administration_black_ban',
  },
  {
    action: 'software_ban',
    label: 'software_server_ban',
    doneMessage: 'software_server_ban_applied',
    icon: gavel,
    reason: 'owner_software_ban',
  },
  {
    action: 'camera_disable',
    label: 'disable_camera',
    doneMessage: 'camera_disabled',
    icon: noCamera,
    appliesTo: (member) => member.isCameraOn,
  },
  {
    action: 'mic_time_reset',
    label: 'update_talk_time',
    doneMessage: 'talk_time_updated',
    icon: timer,
    requiredAction: 'mic_pull',
    appliesTo: isOnMicOrWaiting,
  },
  {
    action: 'mic_time_unlimited',
    label: 'free_time_to_talk',
    doneMessage: 'free_talk_time_sent',
    icon: endless,
    appliesTo: isOnMicOrWaiting,
  },
  {
    action: 'mic_pull',
    label: 'lower_mic',
    doneMessage: 'mic_lowered',
    icon: down,
    appliesTo: isOnMicOrWaiting,
  },
  {
    action: 'mic_pull_all_except_me',
    label: 'lower_mic_all_but_me',
    doneMessage: 'all_other_mics_lowered',
    isForAll: true,
    icon: noMic,
    appliesTo: isWaitingOrOtherHolder,
  },
  {
    action: 'mic_pull_all_but_selected',
    label: 'lower_mic_all_but_selected',
    doneMessage: 'only_selected_mic_kept',
    icon: noMic,
    appliesTo: isWaitingOrOtherHolder,
  },
  {
    action: 'mic_give',
    label: 'give_mic_to_selected',
    doneMessage: 'mic_transfer_requested',
    icon: mic,
    appliesTo: isWaitingOrOtherHolder,
  },
  {
    action: 'mic_duplex',
    label: 'duplex_talk',
    doneMessage: 'duplex_talk_requested',
    icon: together,
    appliesTo: isWaitingOrOtherHolder,
  },
];

const KICK: Measure = {
  action: 'kick',
  label: 'kick_out',
  doneMessage: 'kick_request_sent',
  icon: sendOut,
};

/**
 * The moderation actions that the user may take against the member. The urgent ones become quick
 * actions, so that moderators can stop troublemakers fast.
 */
export function moderationEntries(member: Member): {
  readonly urgent: readonly MenuEntry[];
  readonly others: readonly MenuEntry[];
} {
  if (isOwnMember(member.nameId, member.nickname)) return { urgent: [], others: [] };
  // For members of the same or a higher rank, the user can only lift an existing mute.
  const canMute = canModerate(member)
    ? canApplyTo(member, 'mute') || canApplyTo(member, 'camera_disable')
    : isMutedByModerator(member) && canApplyTo(member, 'unmute');
  const urgent: (MenuEntry | false)[] = [
    canMute && { label: tr('stop_user'), icon: pause, run: () => showMuteDialog(member) },
    canApplyTo(member, 'kick') && { ...entryFor(KICK, member), tone: 'danger' },
    canBan(member) && {
      label: tr('ban'),
      icon: shield,
      tone: 'danger',
      run: () => showBanDialog(member),
    },
  ];
  const others = MEASURES.filter(
    ({ action, requiredAction = action, appliesTo }) =>
      canApplyTo(member, requiredAction) && (appliesTo?.(member) ?? true),
  );
  return {
    urgent: urgent.filter((entry) => entry !== false),
    others: others.map((measure) => entryFor(measure, member)),
  };
}

function entryFor(
  { action, label, icon, reason, doneMessage, isForAll }: Measure,
  member: Member,
): MenuEntry {
  const run = () =>
    runWithFeedback({
      task: `${action} ${member.nameId}`,
      title: tr('moderation'),
      successText: isForAll ? tr(doneMessage) : withName(tr(doneMessage), member.nickname),
      request: () => moderate(member, { action, reason }),
    });
  return { label: tr(label), icon, run };
}
