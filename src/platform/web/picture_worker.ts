import type { PictureSize } from '../phone';
import { drawingBytes, MAX_DRAWING_BYTES } from '../pictures/drawing_bytes';

export interface PictureOrder {
  readonly file: File;
  readonly size: PictureSize;
}

self.onmessage = ({ data }: MessageEvent<PictureOrder>) =>
  void makeFit(data).then((picture) => self.postMessage(picture), reportError);

async function makeFit({ file, size }: PictureOrder): Promise<File> {
  // Nobody else would be shown a larger picture either. Kinds that only this browser knows are its own matter.
  const bytes = drawingBytes(new Uint8Array(await file.arrayBuffer())) ?? 0;
  if (bytes > MAX_DRAWING_BYTES) throw new Error('The picture takes too much memory');
  return size.staysMoving && file.type === 'image/gif' ? file : scaleDown(file, size);
}

async function scaleDown(file: File, { side, quality }: PictureSize): Promise<File> {
  const picture = await createImageBitmap(file);
  const scale = Math.min(1, side / Math.max(picture.width, picture.height));
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(picture.width * scale)),
    Math.max(1, Math.round(picture.height * scale)),
  );
  const context = canvas.getContext('2d')!;
  // JPEG has no transparency.
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality });
  return new File([blob], file.name, { type: blob.type });
}
