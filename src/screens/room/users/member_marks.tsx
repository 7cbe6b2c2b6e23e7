/*
 * Draws the small icons of a member's row from finished MemberFacts, without reading the model.
 * StateMarks shows as many marks as apply and vanishes when there are none, while RowMarks keeps
 * three fixed slots and leaves the middle one to Mic. Some states share a picture, so the label is
 * what tells them apart.
 */
import type { ComponentType } from 'react';
import { type TranslationKey, tr, translate } from '../../../i18n/translations';
import type { PictureBox } from '../../../ui/adaptive_image';
import { CustomImageAssete } from '../../../ui/asset_images';
import { CustomFilesImage } from '../../../ui/custom_files_image';
import {
  CustomCamImage,
  CustomMicImage,
  CustomMuteImage,
  CustomPrvImage,
  CustomPupImage,
  CustomStateImage,
} from '../../../ui/member_state_images';
import type { MemberFacts, MicMark, MUTES } from './member_facts';
import styles from './member_marks.module.css';

type MuteImage = ComponentType<PictureBox & { readonly label?: string }>;

/**
 * Keyed by the entries of MUTES, so a column added there is a type error until it has an image and
 * a label here. USno_text and outputMuted use the same image and differ only in the label.
 */
const MUTE_IMAGES: Record<(typeof MUTES)[number], readonly [MuteImage, TranslationKey]> = {
  USno_text: [CustomMuteImage, 'tooltip_general_muted'],
  USmute_tx: [CustomPupImage, 'tooltip_text_mute'],
  USmute_pr: [CustomPrvImage, 'tooltip_private_text_state'],
  outputMuted: [CustomMuteImage, 'tooltip_output_muted'],
};

/** The member's chosen state, and what they may not do. */
export function StateMarks({ state, mutes }: Pick<MemberFacts, 'state' | 'mutes'>) {
  // Accepts exactly one digit from 1 to 7. For '', '0' or '12' no state is drawn, and no
  // translation key is built from the value.
  const hasState = /^[1-7]$/.test(state);
  if (!hasState && mutes.length === 0) return null;
  const box = { width: 16, height: 16 };
  return (
    <span className={styles.states}>
      {hasState && (
        <CustomStateImage {...box} code={state} label={translate(`status_state_${state}`)} />
      )}
      {mutes.map((mute) => {
        // The name needs its capital: JSX would take a lowercase one for an HTML tag.
        const [Image, label] = MUTE_IMAGES[mute];
        return <Image {...box} key={mute} label={tr(label)} />;
      })}
    </span>
  );
}

/** Camera, mic and account tier, each always at the same place of the row. */
export function RowMarks({ camera, mic, tier }: Pick<MemberFacts, 'camera' | 'mic' | 'tier'>) {
  // The slots are rendered even when empty, so that a missing camera doesn't shift the mic. The
  // tier is compared with 0 because React would print a bare 0 as text.
  return (
    <span className={styles.marks}>
      <span className={styles.slot}>
        {camera === 'on' && <CustomCamImage code="1" label={tr('tooltip_camera')} />}
        {camera === 'blocked' && <CustomCamImage code="2" label={tr('camera_blocked')} />}
      </span>
      <span className={styles.slot}>
        <Mic mic={mic} />
      </span>
      <span className={styles.slot}>
        {tier > 0 && <CustomFilesImage code={String(tier)} height={22} width={22} />}
      </span>
    </span>
  );
}

function Mic({ mic }: { readonly mic: MicMark }) {
  const box = { width: 21, height: 21 };
  // 'live' and 'shared' draw the same image under different labels. Only in the 'queued' case does
  // the type of mic have a turn.
  switch (mic.state) {
    case 'off':
      return null;
    case 'live':
      return <CustomMicImage {...box} code="1" label={tr('tooltip_mic_live')} />;
    case 'shared':
      return <CustomMicImage {...box} code="1" label={tr('shared_mic_speaking')} />;
    case 'blocked':
      return <CustomMicImage {...box} code="3" label={tr('tooltip_audio_state')} />;
    case 'selfMuted':
      return (
        <span aria-label={tr('mic_self_muted_state')} role="img">
          <CustomImageAssete path="assets/images/icons/ma02.png" size={21} />
        </span>
      );
    case 'queued':
      // The badge is capped but the label is exact: turn 99 shows as 99, and turn 120 shows as 99+
      // while its label says #120.
      return (
        <span aria-label={`${tr('queue_turn_label')} #${mic.turn}`} role="img">
          <CustomMicImage {...box} code="2" />
          <span className={styles.turn}>{mic.turn > 99 ? '99+' : mic.turn}</span>
        </span>
      );
  }
}
