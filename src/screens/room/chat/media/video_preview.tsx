/*
 * Draws a video message as one button with a still picture, a play mark and a label. Nothing is
 * played here: a click passes the video's URL to `openInVideoPlayer`.
 */
import play from '@material-symbols/svg-400/rounded/play_arrow-fill.svg';
import video from '@material-symbols/svg-400/rounded/videocam.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../../i18n/translations';
import type { Media } from '../../../../model/lines';
import { AdaptiveImage } from '../../../../ui/adaptive_image';
import { Icon } from '../../../../ui/icon';
import { messagePictureSources, openInVideoPlayer } from '../../../shared/media_sources';
import styles from './video_preview.module.css';

/** A video in the chat. Tapping it opens the phone's own player. */
export const VideoPreview = observer(
  ({ video: { url, thumbnailUrl } }: { readonly video: Media }) => {
    // The parameter pattern takes `url` and `thumbnailUrl` out of the `video` prop without binding
    // the name `video`, which therefore still means the imported icon below.
    return (
      <button className={styles.video} onClick={() => openInVideoPlayer(url)} type="button">
        <AdaptiveImage
          fallback={<Icon size={32} src={video} />}
          isLazy
          sources={messagePictureSources(thumbnailUrl)}
        />
        <span className={styles.play}>
          <Icon size={26} src={play} />
        </span>
        <span className={styles.label}>{tr('video')}</span>
      </button>
    );
  },
);
