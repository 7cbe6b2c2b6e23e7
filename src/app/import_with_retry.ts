import { MissingChunkError } from '../platform/retry';

const loadedFiles = new Map<string, Promise<void>>();

/**
 * Fetches the files for a part of the app before importing it. Browsers never retry a failed
 * import, even after the network has returned, but a fetch can be repeated.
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

/** Each browser has its own message for a failed import. */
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

/** Fetches the file into the browser's cache, where the import finds it. */
async function fetchIntoCache(url: string, attempts = 10): Promise<void> {
  // The page's HTML has already requested this file.
  if (document.querySelector(`script[src="${url}"], link[href="${url}"]`)) return;
  const reply = await fetch(url);
  if (reply.ok) return void (await reply.arrayBuffer());
  // Only a 404 from a gateway means that the file is missing. Other errors come from a proxy that
  // can't reach its gateway.
  if (reply.status !== 404) throw new Error(`${url}: ${reply.status}`);
  if (attempts === 1) throw new MissingChunkError(url);
  // During a rolling update another gateway may still have the file.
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
