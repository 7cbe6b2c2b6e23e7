/*
 * Worker side of `CatalogueReader`: answers each message of texts with the catalogue that
 * `readCatalogue` makes of them.
 */
import { type CatalogueTexts, readCatalogue } from './catalogue';

// Sends exactly one answer per message. If `readCatalogue` throws, nothing is posted, and the
// reader's `onerror` rejects instead.
self.onmessage = ({ data }: MessageEvent<CatalogueTexts>) => self.postMessage(readCatalogue(data));
