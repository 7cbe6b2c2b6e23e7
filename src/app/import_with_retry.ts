import { MissingChunkError } from '../platform/retry';

const loadedFiles = new Map<string, Promise<void>>();

/**
 * Imports a part of the app once all its files are there. What a browser has tried to import in vain
 * it never asks for again, be the network back or not; what was only fetched in vain, it does.
 */
export async function importWithRetry<Part>(
  load: () => Promise<Part>,
  files: readonly string[] = [],
): Promise<Part> {
  await Promise.all(files.map((file) => loadOnce(`/${file}`)));
  return load().catch((error) => {
    throw isImportFailure(error) ? new MissingChunkError(String(error)) : error;
  });
}

/** Browsers say it in their own words. */
const isImportFailure = (error: unknown) =>
  /dynamically imported|module script/i.test(String(error));

function loadOnce(url: string): Promise<void> {
  let file = loadedFiles.get(url);
  if (!file) {
    file = url.endsWith('.css') ? loadStylesheet(url) : fetchIntoCache(url);
    loadedFiles.set(url, file);
    file.catch(() => loadedFiles.delete(url));
  }
  return file;
}

/** Into the browser's cache, from where the import takes it. */
async function fetchIntoCache(url: string, attempts = 10): Promise<void> {
  // The page itself has asked for these.
  if (document.querySelector(`script[src="${url}"], link[href="${url}"]`)) return;
  const reply = await fetch(url);
  if (reply.ok) return void (await reply.arrayBuffer());
  // A proxy alone, without a gateway behind it, doesn't know what there is.
  if (reply.status !== 404) throw new Error(`${url}: ${reply.status}`);
  if (attempts === 1) throw new MissingChunkError(url);
  // Another gateway may have it, while one after the other gets a new version.
  await new Promise((resolve) => setTimeout(resolve, 300));
  return fetchIntoCache(url, attempts - 1);
}

async function loadStylesheet(url: string): Promise<void> {
  const selector = `link[rel="stylesheet"][href="${url}"], style[data-file="${url}"]`;
  if (document.querySelector(selector)) return;
  await fetchIntoCache(url);
  return new Promise((resolve, reject) => {
    const link = document.createElement('link');
    Object.assign(link, { rel: 'stylesheet', crossOrigin: '', href: url });
    link.onload = () => resolve();
    link.onerror = () => {
      link.remove();
      reject(new Error(`Stylesheet failed to load: ${url}`));
    };
    document.head.append(link);
  });
}
