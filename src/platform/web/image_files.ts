import { endWorker, startWorker } from '../page_workers';
import { PictureTooLarge } from '../phone';
import type { PictureRequest } from './picture_worker';

/**
 * Opens the phone's photo gallery. The promise may never settle, because some browsers don't report that
 * the user picked nothing.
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
 * Prepares a picture in a worker. A large photo can take seconds, and in some browsers this would
 * interrupt the voices if it ran in the page.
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
    // Ending the worker also releases all memory that the photo used.
    endWorker(worker);
  }
}
