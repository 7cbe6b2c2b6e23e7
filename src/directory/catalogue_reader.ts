/*
 * Has a `Catalogue` built from the service's texts in a worker that belongs to the instance.
 * `read` sends the texts and waits for a single message or error, and `close` gives the worker up.
 */
import { endWorker, startWorker } from '../platform/page_workers';
import type { Catalogue, CatalogueTexts } from './catalogue';
import CatalogueWorker from './catalogue_worker?worker&inline';

/** Reads the directory away from the page, which stays smooth meanwhile. */
export class CatalogueReader {
  /**
   * Created together with the reader, not at the first `read`; whoever creates a reader must
   * therefore close it even if it never reads anything.
   */
  private readonly worker = startWorker(CatalogueWorker);

  /**
   * Calls must not overlap, because the handlers belong to the worker and not to the call: the
   * latest call takes over both of them.
   */
  read(texts: CatalogueTexts): Promise<Catalogue> {
    return new Promise((resolve, reject) => {
      this.worker.onmessage = ({ data }: MessageEvent<Catalogue>) => resolve(data);
      // Without this handler, a failure in the worker would leave the promise pending forever. A
      // worker that can't be loaded reports no message, so the fallback keeps the error from being
      // blank.
      this.worker.onerror = ({ message }) => reject(new Error(message || 'The reader is missing'));
      // The texts are copied to the worker, and the handlers above must already be set when its
      // answer comes.
      this.worker.postMessage(texts);
    });
  }

  /**
   * Leaves the promise of an unfinished `read` unsettled, so it belongs after the answer.
   */
  close(): void {
    endWorker(this.worker);
  }
}
