/*
 * Draws a sticker as a single button in the chat and plays it right there. `usePlayer` supplies
 * the state and the video element, and `useLongPress` sorts presses into taps and long presses. A
 * long press hands over to the dialog of `showSticker`, and a failed clip to the external video
 * player.
 */
import pause from '@material-symbols/svg-400/rounded/pause-fill.svg';
import play from '@material-symbols/svg-400/rounded/play_arrow-fill.svg';
import missing from '@material-symbols/svg-400/rounded/priority_high.svg';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { tr } from '../../../../i18n/translations';
import type { Media } from '../../../../model/lines';
import { Icon } from '../../../../ui/icon';
import { Name } from '../../../../ui/name';
import { useLongPress } from '../../../../ui/use_long_press';
import { messageVideoSource, openInVideoPlayer } from '../../../shared/media_sources';
import { showSticker } from './show_sticker';
import { StickerPicture } from './sticker_picture';
import styles from './sticker_preview.module.css';
import { usePlayer } from './use_player';

/** A sticker in the chat. A tap plays the sticker; a long press enlarges it. */
export const StickerPreview = observer(({ sticker }: { readonly sticker: Media }) => {
  const source = messageVideoSource(sticker.url);
  const player = usePlayer(source);
  const { state } = player;
  const title = sticker.title.trim() || tr('vdd_sticker_short');
  // Runs when the state changes, so re-renders during one failure don't open the player twice.
  // Another tap goes through 'loading' first, so a second failure opens it again.
  useEffect(() => {
    if (state === 'failed') openInVideoPlayer(sticker.url);
  }, [state, sticker]);
  const pressHandlers = useLongPress(
    () => {
      // A tap on a paused sticker starts it from the beginning, unlike in the dialog, where it
      // resumes.
      if (state === 'playing') player.pause();
      else player.playFromStart();
    },
    () => {
      // The dialog has a separate video element, so without this pause both could be heard at
      // once.
      player.pause();
      showSticker(sticker);
    },
  );
  const action = tr(state === 'playing' ? 'pause_vdd_sticker' : 'play_vdd_sticker');
  const icon = source === '' || state === 'failed' ? missing : state === 'playing' ? pause : play;
  return (
    <button
      aria-label={`${action}: VDD ${title}`}
      className={styles.sticker}
      disabled={source === ''}
      type="button"
      {...pressHandlers}
    >
      <StickerPicture url={sticker.thumbnailUrl} />
      {player.picture}
      <span className={styles.shade} />
      <span className={styles.action} data-state={state}>
        {state !== 'loading' && <Icon size={18} src={icon} />}
      </span>
      <span className={styles.badge}>VDD</span>
      <Name className={styles.title}>{title}</Name>
    </button>
  );
});
