/*
 * Opens a dialog with one photo that can be moved and zoomed. The photo's size arrives with its
 * load event, which replaces the provisional `CropView` with one of the real proportions. Gestures
 * and double taps change that view, and the photo is drawn from it. An icon stands in for a photo
 * that is absent or fails to load.
 */
import broken from '@material-symbols/svg-400/rounded/broken_image.svg';
import close from '@material-symbols/svg-400/rounded/close.svg';
import { observer } from 'mobx-react-lite';
import { useRef, useState } from 'react';
import { tr } from '../../i18n/translations';
import { showDialog } from '../../ui/dialogs';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { CropView } from './crop_view';
import styles from './show_photo.module.css';
import { croppedPictureStyle, usePanZoom } from './use_pan_zoom';

const DOUBLE_TAP_ZOOM = 2.5;

/** Shows a whole photo as large as the screen allows. Pinching or double-tapping zooms in. */
export function showPhoto([source]: readonly string[]): void {
  void showDialog({
    label: tr('photo'),
    content: (closeDialog) => (
      <div className={styles.photo}>
        <Photo source={source} />
        <IconButton
          icon={close}
          label={tr('close')}
          className={styles.close}
          onClick={() => closeDialog()}
        />
      </div>
    ),
  });
}

const Photo = observer(({ source }: { readonly source: string | undefined }) => {
  // An empty list given to `showPhoto` leaves `source` undefined, so the icon appears at once,
  // without waiting for a load error.
  const [isMissing, setMissing] = useState(source === undefined);
  // A placeholder, since the photo's size isn't known until it has loaded.
  const [view, setView] = useState(() => new CropView({ width: 1, height: 1 }));
  const frame = useRef<HTMLDivElement>(null);
  const gestureHandlers = usePanZoom(frame, view);
  // Has to stay below the hooks, since React requires the same hooks in every render.
  if (isMissing) return <Icon size={48} src={broken} />;
  // The width is limited so that the height stays within `--tallest`: with a ratio of 0.5 and a
  // limit of 800px, the frame is at most 400px wide.
  const { aspectRatio, zoom } = view;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Zooming is of no use to screen reader users.
    <div
      className={styles.frame}
      onDoubleClick={() => view.zoomTo(zoom > 1 ? 1 : DOUBLE_TAP_ZOOM)}
      ref={frame}
      style={{ width: `min(100%, ${aspectRatio} * var(--tallest))`, aspectRatio }}
      {...gestureHandlers}
    >
      <img
        alt={tr('photo')}
        draggable={false}
        onError={() => setMissing(true)}
        onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) =>
          setView(new CropView({ width, height }))
        }
        src={source}
        style={croppedPictureStyle(view)}
      />
    </div>
  );
});
