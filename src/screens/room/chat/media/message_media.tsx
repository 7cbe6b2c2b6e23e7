/*
 * Chooses the component that shows the media of a message by its `kind`, unless the user's setting
 * replaces it with a short note.
 */
import hidden from '@material-symbols/svg-400/rounded/visibility_off.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../../i18n/translations';
import type { Media } from '../../../../model/lines';
import { personalSettings } from '../../../../settings/personal_settings';
import { Icon } from '../../../../ui/icon';
import styles from './message_media.module.css';
import { PhotoPreview } from './photo_preview';
import { StickerPreview } from './sticker_preview';
import { VideoPreview } from './video_preview';

/** The photo, video or sticker in a message, or a note if the user has hidden media. */
export const MessageMedia = observer(({ media }: { readonly media: Media }) => {
  // Checked before the kind, so that no preview is rendered and none can start loading its picture
  // or video while media is hidden.
  if (personalSettings.hideChatMedia) {
    return (
      <p className={styles.hidden}>
        <Icon size={16} src={hidden} />
        {tr('chat_media_hidden_by_settings')}
      </p>
    );
  }
  switch (media.kind) {
    case 'photo':
      return <PhotoPreview photo={media} />;
    case 'video':
      return <VideoPreview video={media} />;
    case 'sticker':
      return <StickerPreview sticker={media} />;
    default:
      // Fails to compile as soon as `Media` gets a kind without a case above.
      return media.kind satisfies never;
  }
});
