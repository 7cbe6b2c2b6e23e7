/*
 * Runs catalogue building in a module worker and wraps the message exchange in a promise.
 */
import type { Catalogue, CatalogueTexts } from './catalogue';

/** Reads the directory away from the page, which stays smooth meanwhile. */
export class CatalogueReader {
  private readonly worker = new Worker(new URL('./catalogue_worker.ts', import.meta.url), {
    type: 'module',
  });

  read(texts: CatalogueTexts): Promise<Catalogue> {
    return new Promise((resolve, reject) => {
      // Each call replaces these handlers, so let one read settle before starting the next.
      this.worker.onmessage = ({ data }: MessageEvent<Catalogue>) => resolve(data);
      this.worker.onerror = ({ message }) => reject(new Error(message || 'The reader is missing'));
      this.worker.postMessage(texts);
    });
  }

  close(): void {
    // A read still pending at this point never settles.
    this.worker.terminate();
  }
}
