import { endWorker, startWorker } from '../page_workers';
import { PictureTooLarge } from '../phone';
import type { PictureRequest } from './picture_worker';

/**
 * Opens the phone's gallery. Some browsers never report that the user picked nothing: the promise then
 * stays pending.
 */
export function pickImage(): Promise<File | null> {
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

/**
 * Runs in a worker: a photo can take seconds, during which some browsers would delay the voices of the
 * others.
 */
export async function prepareImage(request: PictureRequest): Promise<File> {
  const { default: PictureWorker } = await import('./picture_worker?worker&inline');
  const worker = startWorker(PictureWorker);
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<File | null>) =>
        data ? resolve(data) : reject(new PictureTooLarge());
      worker.onerror = ({ message }) => reject(new Error(message));
      worker.postMessage(request);
    });
  } finally {
    // This also releases all the memory that the photo took.
    endWorker(worker);
  }
}
