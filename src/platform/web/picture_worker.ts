import type { PictureLimits } from '../phone';
import { decodedSize, MAX_DECODED_BYTES, MAX_PICTURE_BYTES } from '../pictures/decoded_size';
import { type PictureType, pictureType } from '../pictures/picture_type';
import { PIXEL_BYTES } from '../pictures/pixels';
import { stripMetadata } from '../pictures/strip_metadata';

export interface PictureRequest {
  readonly file: File;
  readonly size: PictureLimits;
}

/** `keepUnchanged` doesn't compress files up to this size: the loss of quality would outweigh the saving. */
const MAX_UNCHANGED_BYTES = 512 * 1024;

self.onmessage = ({ data }: MessageEvent<PictureRequest>) =>
  void preparePicture(data).then((picture) => self.postMessage(picture), reportError);

/**
 * Scales the picture down and removes its metadata. Resolves with null if it is too large for phones to
 * display.
 */
async function preparePicture({ file, size }: PictureRequest): Promise<File | null> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const type = pictureType(bytes);
  // Formats that `decodedSize` doesn't know aren't checked.
  if (type !== 'image/svg+xml' && (decodedSize(bytes) ?? 0) > MAX_DECODED_BYTES) return null;
  const picture =
    (size.keepsAnimationAndAlpha && type && keepUnchanged(bytes, type, size)) ||
    (await scaleDown(await decode(file, type), size));
  return picture.size > MAX_PICTURE_BYTES
    ? null
    : new File([picture], file.name, { type: picture.type });
}

/**
 * Keeps animated and small pictures unchanged except for their metadata. Animations can't be redrawn,
 * and small pictures don't need to be.
 */
function keepUnchanged(bytes: Uint8Array, type: PictureType, { side }: PictureLimits): Blob | null {
  const stripped = stripMetadata(bytes, type);
  if (!stripped) return null;
  const isSmall =
    stripped.file.length <= MAX_UNCHANGED_BYTES && decodedSize(bytes)! <= side * side * PIXEL_BYTES;
  return stripped.isAnimated || isSmall ? new Blob([stripped.file], { type }) : null;
}

/** Decodes the picture with `ImageDecoder` if available. Without it, Firefox decodes in the page's thread. */
async function decode(
  file: File,
  type: PictureType | undefined,
): Promise<ImageBitmap | VideoFrame> {
  if (!type || !('ImageDecoder' in self)) return createImageBitmap(file);
  return (await new ImageDecoder({ type, data: file.stream() }).decode()).image;
}

async function scaleDown(
  picture: ImageBitmap | VideoFrame,
  { side, quality, keepsAnimationAndAlpha }: PictureLimits,
): Promise<Blob> {
  const [width, height] =
    picture instanceof ImageBitmap
      ? [picture.width, picture.height]
      : [picture.displayWidth, picture.displayHeight];
  const scale = Math.min(1, side / Math.max(width, height));
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(width * scale)),
    Math.max(1, Math.round(height * scale)),
  );
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  // Browsers that can't encode WebP create a PNG instead.
  if (keepsAnimationAndAlpha && hasTransparency(context))
    return canvas.convertToBlob({ type: 'image/webp', quality });
  // JPEG doesn't support transparency, so fill the background.
  context.globalCompositeOperation = 'destination-over';
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  return canvas.convertToBlob({ type: 'image/jpeg', quality });
}

function hasTransparency(context: OffscreenCanvasRenderingContext2D): boolean {
  const { width, height } = context.canvas;
  const { data } = context.getImageData(0, 0, width, height);
  for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha]! < 255) return true;
  return false;
}
