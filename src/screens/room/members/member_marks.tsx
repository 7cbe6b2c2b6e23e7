/*
 * Renders the small icons of a member's row from the values that `memberRowData` has derived. One
 * group sits in the text and takes no space when it is empty. The other has three slots that are
 * rendered even when empty, so an absent camera or mic icon doesn't remove its slot.
 */
import micOff from '@material-symbols/svg-400/rounded/mic_off-fill.svg';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { STATUSES } from '../../../session/members/own_status';
import { AdaptiveImage, type ImageBox } from '../../../ui/adaptive_image';
import { Icon } from '../../../ui/icon';
import { TierBadge } from '../../../ui/tier_badge';
import {
  CameraIcon,
  MicIcon,
  MutedIcon,
  PrivateMutedIcon,
  StatusIcon,
  TextMutedIcon,
} from './member_icons';
import styles from './member_marks.module.css';
import type { MemberRowData, MicMark, Mute } from './member_row_data';

type MuteImage = ComponentType<ImageBox & { readonly label?: string }>;

/**
 * The record type demands an entry for each `Mute`, so a new restriction doesn't compile without
 * an icon and a label. Two entries share `MutedIcon` and differ only in their label.
 */
const MUTE_IMAGES: Record<Mute, readonly [MuteImage, TranslationKey]> = {
  writingBlocked: [MutedIcon, 'tooltip_general_muted'],
  textMuted: [TextMutedIcon, 'tooltip_text_mute'],
  privateMuted: [PrivateMutedIcon, 'tooltip_private_text_state'],
  outputMuted: [MutedIcon, 'tooltip_output_muted'],
};

type StatusMarksProps = Pick<MemberRowData, 'statusIcon' | 'mutes'>;

/** Icons for the status that the member has chosen, for what they aren't allowed to do, and for muted sound. */
export const StatusMarks = observer(({ statusIcon, mutes }: StatusMarksProps) => {
  // `StatusIcon` puts the number into a file name, so 0 or 12 would request `state00.png` or
  // `state012.png`.
  const hasStatus = statusIcon >= 1 && statusIcon <= 7;
  if (!hasStatus && mutes.length === 0) return null;
  const size = { width: 16, height: 16 };
  return (
    <span className={styles.statusMarks}>
      {hasStatus && (
        <StatusIcon {...size} label={tr(STATUSES[statusIcon] ?? 'status')} status={statusIcon} />
      )}
      {mutes.map((mute) => {
        // The capital letter matters: JSX would take a lowercase `image` for an HTML or SVG
        // element.
        const [Image, label] = MUTE_IMAGES[mute];
        return <Image {...size} key={mute} label={tr(label)} />;
      })}
    </span>
  );
});

type RowMarksProps = Pick<MemberRowData, 'camera' | 'mic' | 'tier'>;

/** The icons for the camera, the mic and the tier, each in a fixed position. */
export const RowMarks = observer(({ camera, mic, tier }: RowMarksProps) => (
  <span className={styles.marks}>
    <span className={styles.slot}>
      {camera === 'on' && <CameraIcon label={tr('tooltip_camera')} state="on" />}
      {camera === 'blocked' && <CameraIcon label={tr('camera_blocked')} state="blocked" />}
    </span>
    <span className={styles.slot}>
      <Mic mic={mic} />
    </span>
    <span className={styles.slot}>
      {tier > 0 && <TierBadge height={22} tier={tier} width={22} />}
    </span>
  </span>
));

const Mic = observer(({ mic }: { readonly mic: MicMark }) => {
  const size = { width: 21, height: 21 };
  // Each state returns, so a state added to `MicMark` needs a case here. 'live' and 'shared' show
  // the same picture, and only the label tells them apart.
  switch (mic.state) {
    case 'off':
      return null;
    case 'live':
      return <MicIcon {...size} label={tr('tooltip_mic_live')} state="speaking" />;
    case 'shared':
      return <MicIcon {...size} label={tr('shared_mic_speaking')} state="speaking" />;
    case 'blocked':
      return <MicIcon {...size} label={tr('tooltip_audio_state')} state="blocked" />;
    // The label is on the outer element, so it stays the same whether the picture or its fallback
    // is shown.
    case 'silent':
      return (
        <span aria-label={tr(mic.textKey)} role="img">
          <AdaptiveImage
            {...size}
            // This icon is part of the app's code. The picture may be needed for the first time
            // while the connection is lost, when it can't be loaded.
            fallback={<Icon size={21} src={micOff} />}
            sources={['/assets/images/icons/ma02.png']}
          />
        </span>
      );
    case 'queued':
      // The label has the exact turn, while the visible number is capped to fit: turn 150 is
      // labelled "#150" but shown as "99+". The inner icon gets no label, since the outer one
      // already names it.
      return (
        <span aria-label={`${tr('queue_turn_label')} #${mic.turn}`} role="img">
          <MicIcon {...size} state="waiting" />
          <span className={styles.turn}>{mic.turn > 99 ? '99+' : mic.turn}</span>
        </span>
      );
  }
});
