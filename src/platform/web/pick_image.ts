/*
 * Asks the user for a picture through a temporary file input, then redraws it as a JPEG whose
 * longer side is at most `side`. The memory that drawing would take is checked first, so an
 * oversized picture throws before `createImageBitmap` decodes it. A GIF that should stay moving
 * must pass the check too, but skips the redraw and comes back as the same file.
 */
import type { PictureSize } from '../phone';

/** Opens the phone's gallery; the picture comes scaled down under its name, null when the user picked none. */
export async function pickImage(size: PictureSize): Promise<File | null> {
  const file = await pickFile();
  if (!file) return null;
  await requireDrawable(file);
  return size.staysMoving && file.type === 'image/gif' ? file : scaleDown(file, size);
}

/** Nobody else would be shown a larger picture either. Kinds that only this browser knows are its own matter. */
async function requireDrawable(file: File): Promise<void> {
  const { drawingBytes, MAX_DRAWING_BYTES } = await import('../pictures/drawing_bytes');
  // An unknown size counts as 0 and so passes the check.
  const bytes = drawingBytes(new Uint8Array(await file.arrayBuffer())) ?? 0;
  if (bytes > MAX_DRAWING_BYTES) throw new Error('The picture takes too much memory');
}

function pickFile(): Promise<File | null> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = 'image/*';
    input.hidden = true;
    const finish = (file: File | null) => {
      input.remove();
      resolve(file);
    };
    input.onchange = () => finish(input.files?.[0] ?? null);
    input.oncancel = () => finish(null);
    document.body.append(input);
    input.click();
  });
}

async function scaleDown(file: File, { side, quality }: PictureSize): Promise<File> {
  const picture = await createImageBitmap(file);
  // 4000 × 3000 with a `side` of 1000 gives 0.25, so 1000 × 750. The limit of 1 keeps smaller
  // pictures from being enlarged.
  const scale = Math.min(1, side / Math.max(picture.width, picture.height));
  const canvas = document.createElement('canvas');
  // A very narrow picture could round to 0: 1 × 5000 at a scale of 0.2 still gets a width of 1.
  canvas.width = Math.max(1, Math.round(picture.width * scale));
  canvas.height = Math.max(1, Math.round(picture.height * scale));
  const context = canvas.getContext('2d')!;
  // JPEG has no transparency.
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  return new Promise((resolve, reject) => {
    const finish = (blob: Blob | null) =>
      blob
        ? resolve(new File([blob], file.name, { type: blob.type }))
        : reject(new Error('The picture cannot be encoded'));
    canvas.toBlob(finish, 'image/jpeg', quality);
  });
}
