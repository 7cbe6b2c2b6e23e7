/*
 * Turns the raw texts of the networks and rooms into a `ParsedDirectory` without blocking the
 * page. An instance owns one worker from its creation until `close`; `read` posts the texts to it
 * and settles its promise with the worker's answer or error.
 */
import { endWorker, startWorker } from '../platform/page_workers';
import DirectoryWorker from './directory_worker?worker&inline';
import type { DirectoryResponses, ParsedDirectory } from './parse_directory';

/** Parses the directory in a worker, which keeps the page responsive. */
export class BackgroundParser {
  /**
   * Starts with the instance, before any text has been fetched, so every instance that is created
   * needs a call of `close`. The directory controller creates one per fetch and closes it in
   * `finally`.
   */
  private readonly worker = startWorker(DirectoryWorker);

  /**
   * Handles one call at a time: a second call replaces both handlers, so the answer to the first
   * would settle the second promise and leave the first one pending.
   */
  read(texts: DirectoryResponses): Promise<ParsedDirectory> {
    return new Promise((resolve, reject) => {
      this.worker.onmessage = ({ data }: MessageEvent<ParsedDirectory>) => resolve(data);
      // An exception thrown by `parseDirectory` inside the worker arrives here, for example when
      // the rooms text is a login page. The event for a script that can't be loaded has no
      // message, hence the fallback text.
      this.worker.onerror = ({ message }) =>
        reject(new Error(message || 'The directory worker failed to load'));
      // Posted only after both handlers are in place, so that neither an answer nor an error can
      // be missed.
      this.worker.postMessage(texts);
    });
  }

  /**
   * Doesn't settle a pending `read` by itself, so call it after that promise has settled.
   */
  close(): void {
    endWorker(this.worker);
  }
}
