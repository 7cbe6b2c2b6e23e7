/*
 * Opens a dialog that plays one sticker in place, with a second button that hands it to an
 * external video player. `showSticker` settles the title and mounts `StickerPlayer`, which takes
 * its video source from the sticker's URL and its playback state from `usePlayer`. The picture and
 * the footer button share one toggle handler, so they can't disagree. An empty source disables
 * them and the external button.
 */
import close from '@material-symbols/svg-400/rounded/close.svg';
import outside from '@material-symbols/svg-400/rounded/open_in_new.svg';
import pause from '@material-symbols/svg-400/rounded/pause-fill.svg';
import play from '@material-symbols/svg-400/rounded/play_arrow-fill.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../../i18n/translations';
import type { Media } from '../../../../model/lines';
import { showDialog } from '../../../../ui/dialogs';
import { Icon } from '../../../../ui/icon';
import { IconButton } from '../../../../ui/icon_button';
import { Name } from '../../../../ui/name';
import { messageVideoSource, openInVideoPlayer } from '../../../shared/media_sources';
import styles from './show_sticker.module.css';
import { StickerPicture } from './sticker_picture';
import { usePlayer } from './use_player';

/** Opens a dialog with a player for the sticker. */
export function showSticker(sticker: Media): void {
  // A title of only spaces trims to an empty string, which is falsy, so the translated general
  // name is used instead.
  const title = sticker.title.trim() || tr('vdd_sticker_short');
  void showDialog({
    label: title,
    // `closeDialog` is called without arguments, whatever the close button passes to its click
    // handler.
    content: (closeDialog) => (
      <StickerPlayer onClose={() => closeDialog()} sticker={sticker} title={title} />
    ),
  });
}

interface StickerPlayerProps {
  readonly sticker: Media;
  readonly title: string;
  readonly onClose: () => void;
}

const StickerPlayer = observer(({ sticker, title, onClose }: StickerPlayerProps) => {
  const source = messageVideoSource(sticker.url);
  // This player belongs to the dialog alone. The preview in the chat has its own, so neither
  // position nor state carries over from there.
  const player = usePlayer(source);
  const isPlaying = player.state === 'playing';
  // Only 'playing' leads to a pause; in 'loading', 'paused', 'off' and 'failed' a click calls
  // `play`. That doesn't rewind, so a clip paused at 3 s goes on from 3 s. Keep the call directly
  // in the click handler, or phones block the sound.
  const togglePlayback = isPlaying ? player.pause : player.play;
  const icon = isPlaying ? pause : play;
  return (
    <div className={styles.player}>
      <header>
        <span className={styles.badge}>VDD</span>
        <h2>
          <Name>{title}</Name>
        </h2>
        <IconButton icon={close} label={tr('close')} onClick={onClose} />
      </header>
      {/* Hidden from screen readers, since the button below does the same. */}
      <button
        aria-hidden
        className={styles.picture}
        disabled={source === ''}
        onClick={togglePlayback}
        tabIndex={-1}
        type="button"
      >
        <StickerPicture url={sticker.thumbnailUrl} />
        {player.picture}
        {!isPlaying && (
          <span className={styles.action} data-state={player.state}>
            {player.state !== 'loading' && <Icon size={32} src={play} />}
          </span>
        )}
      </button>
      <p>{tr('vdd_inline_preview_note')}</p>
      {sticker.id.trim() && <small>{sticker.id}</small>}
      {player.state === 'failed' && (
        <p className={styles.failed} role="alert">
          {tr('vdd_inline_failed')}
        </p>
      )}
      <footer>
        <button
          className={styles.play}
          disabled={source === ''}
          onClick={togglePlayback}
          type="button"
        >
          <Icon size={20} src={icon} />
          {tr(isPlaying ? 'pause_vdd_sticker' : 'play_vdd_sticker')}
        </button>
        <IconButton
          icon={outside}
          label={tr('open_external')}
          disabled={source === ''}
          onClick={() => openInVideoPlayer(sticker.url)}
          title={tr('open_external')}
        />
      </footer>
    </div>
  );
});
