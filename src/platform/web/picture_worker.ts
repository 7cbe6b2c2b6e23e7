import type { PictureSize } from '../phone';
import { drawingBytes, MAX_DRAWING_BYTES } from '../pictures/drawing_bytes';
import { type PictureType, pictureType } from '../pictures/picture_type';

export interface PictureOrder {
  readonly file: File;
  readonly size: PictureSize;
}

self.onmessage = ({ data }: MessageEvent<PictureOrder>) =>
  void makeFit(data).then((picture) => self.postMessage(picture), reportError);

async function makeFit({ file, size }: PictureOrder): Promise<File> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  // Nobody else would be shown a larger picture either. Kinds that only this browser knows are its own matter.
  if ((drawingBytes(bytes) ?? 0) > MAX_DRAWING_BYTES) {
    throw new Error('The picture takes too much memory');
  }
  const type = pictureType(bytes);
  if (size.staysMoving && type === 'image/gif') return file;
  return scaleDown(await decode(file, type), file.name, size);
}

/** Firefox does it in the page's thread unless it is asked by a decoder, which not every browser has. */
async function decode(
  file: File,
  type: PictureType | undefined,
): Promise<ImageBitmap | VideoFrame> {
  if (!type || !('ImageDecoder' in self)) return createImageBitmap(file);
  return (await new ImageDecoder({ type, data: file.stream() }).decode()).image;
}

async function scaleDown(
  picture: ImageBitmap | VideoFrame,
  name: string,
  { side, quality }: PictureSize,
): Promise<File> {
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
  // JPEG has no transparency.
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality });
  return new File([blob], name, { type: blob.type });
}
