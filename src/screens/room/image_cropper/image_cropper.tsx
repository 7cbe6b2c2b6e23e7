import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { tr } from '../../../i18n/translations';
import { showDialog } from '../../../ui/dialogs';
import { roomAccent } from '../../../ui/room_accent';
import { CropView, MAX_ZOOM } from '../../shared/crop_view';
import { croppedPictureStyle, usePanZoom } from '../../shared/use_pan_zoom';
import styles from './image_cropper.module.css';

const ASPECT_RATIOS = { '1:1': 1, '3:2': 3 / 2, '4:3': 4 / 3, '16:9': 16 / 9 };
const JPEG_QUALITY = 0.85;

/** Creates the cropped picture, which takes seconds on slow phones. Resolves with null if this fails. */
export type MakePicture = () => Promise<Blob | null>;

/** Lets the user choose which part of a picture to keep. Resolves with null if they cancel. */
export async function cropImage(file: Blob, title: string): Promise<MakePicture | null> {
  const picture = await drawToCanvas(file);
  const view = new CropView({ width: picture.width, height: picture.height });
  const confirmed = await showDialog<boolean>({
    label: title,
    dismissible: false,
    content: (close) => <Cropper close={close} picture={picture} title={title} view={view} />,
  });
  return confirmed ? () => cropToBlob(picture, view) : null;
}

interface CropperProps {
  readonly title: string;
  readonly picture: HTMLCanvasElement;
  readonly view: CropView;
  readonly close: (confirmed?: boolean) => void;
}

const Cropper = observer(({ title, picture, view, close }: CropperProps) => {
  const originalRatio = picture.width / picture.height;
  const otherRatios = Object.entries(ASPECT_RATIOS).filter(([, ratio]) => ratio !== originalRatio);
  return (
    <div className={styles.cropper} style={roomAccent()}>
      <h2>{title}</h2>
      <CropArea picture={picture} view={view} />
      <div className={styles.controls}>
        <input
          aria-label={tr('crop_zoom')}
          max={MAX_ZOOM}
          min={1}
          onChange={(event) => view.zoomTo(event.target.valueAsNumber)}
          step={0.01}
          type="range"
          value={view.zoom}
        />
        <div className={styles.proportions}>
          {[[tr('crop_original'), originalRatio] as const, ...otherRatios].map(([name, ratio]) => (
            <button
              aria-pressed={view.aspectRatio === ratio}
              key={name}
              onClick={() => view.setAspectRatio(ratio)}
              type="button"
            >
              <bdi>{name}</bdi>
            </button>
          ))}
        </div>
        <div className={styles.answers}>
          <button onClick={() => close()} type="button">
            {tr('cancel')}
          </button>
          <button className={styles.save} onClick={() => close(true)} type="button">
            {tr('done')}
          </button>
        </div>
      </div>
    </div>
  );
});

/** The picture behind the crop frame. One finger moves the picture; two fingers move and zoom it. */
const CropArea = observer(({ picture, view }: Pick<CropperProps, 'picture' | 'view'>) => {
  const frame = useRef<HTMLDivElement>(null);
  const gestureHandlers = usePanZoom(frame, view);
  const { aspectRatio } = view;

  return (
    <div className={styles.stage} {...gestureHandlers}>
      <div
        className={styles.frame}
        ref={frame}
        style={{
          width: `${88 * Math.min(1, aspectRatio)}%`,
          height: `${88 * Math.min(1, 1 / aspectRatio)}%`,
        }}
      >
        <div
          className={styles.picture}
          ref={(element) => element?.replaceChildren(picture)}
          style={croppedPictureStyle(view)}
        />
      </div>
    </div>
  );
});

async function drawToCanvas(file: Blob): Promise<HTMLCanvasElement> {
  const bitmap = await createImageBitmap(file);
  const canvas = document.createElement('canvas');
  canvas.width = bitmap.width;
  canvas.height = bitmap.height;
  canvas.getContext('2d')!.drawImage(bitmap, 0, 0);
  bitmap.close();
  return canvas;
}

function cropToBlob(picture: HTMLCanvasElement, view: CropView): Promise<Blob | null> {
  const { x, y, width, height } = view.area;
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(width);
  canvas.height = Math.round(height);
  canvas
    .getContext('2d')!
    .drawImage(picture, x, y, width, height, 0, 0, canvas.width, canvas.height);
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', JPEG_QUALITY));
}
