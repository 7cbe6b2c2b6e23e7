import { MissingChunkError } from '../platform/retry';

const loadedFiles = new Map<string, Promise<void>>();

/**
 * Imports a part of the app after its files have been fetched. Browsers never repeat a failed
 * import, even if the network is back, but they do repeat a failed fetch.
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

/** Each browser has its own error message for this. */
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
  // The page itself has already requested these files.
  if (document.querySelector(`script[src="${url}"], link[href="${url}"]`)) return;
  const reply = await fetch(url);
  if (reply.ok) return void (await reply.arrayBuffer());
  // Only a gateway's 404 means that the file is missing. Other errors come from a proxy that can't
  // reach its gateway.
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
