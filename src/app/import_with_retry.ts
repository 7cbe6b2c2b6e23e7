import { MissingChunkError } from '../platform/retry';

const brought = new Map<string, Promise<void>>();

/**
 * Imports a part of the app once all its files are there. What a browser has tried to import in vain
 * it never asks for again, be the network back or not; what was only fetched in vain, it does.
 */
export async function importWithRetry<Part>(
  load: () => Promise<Part>,
  files: readonly string[] = [],
): Promise<Part> {
  await Promise.all(files.map((file) => once(`/${file}`)));
  return load().catch((error) => {
    throw isLost(error) ? new MissingChunkError(String(error)) : error;
  });
}

/** Browsers say it in their own words. */
const isLost = (error: unknown) => /dynamically imported|module script/i.test(String(error));

function once(address: string): Promise<void> {
  let file = brought.get(address);
  if (!file) {
    file = address.endsWith('.css') ? bringStyle(address) : bring(address);
    brought.set(address, file);
    file.catch(() => brought.delete(address));
  }
  return file;
}

/** Into the browser's cache, from where the import takes it. */
async function bring(address: string, tries = 10): Promise<void> {
  // The page itself has asked for these.
  if (document.querySelector(`script[src="${address}"], link[href="${address}"]`)) return;
  const reply = await fetch(address);
  if (reply.ok) return void (await reply.arrayBuffer());
  // A proxy alone, without a gateway behind it, doesn't know what there is.
  if (reply.status !== 404) throw new Error(`${address}: ${reply.status}`);
  if (tries === 1) throw new MissingChunkError(address);
  // Another gateway may have it, while one after the other gets a new version.
  await new Promise((resolve) => setTimeout(resolve, 300));
  return bring(address, tries - 1);
}

async function bringStyle(address: string): Promise<void> {
  const present = `link[rel="stylesheet"][href="${address}"], style[data-file="${address}"]`;
  if (document.querySelector(present)) return;
  await bring(address);
  return new Promise((resolve, reject) => {
    const link = document.createElement('link');
    Object.assign(link, { rel: 'stylesheet', crossOrigin: '', href: address });
    link.onload = () => resolve();
    link.onerror = () => {
      link.remove();
      reject(new Error(`No style ${address}`));
    };
    document.head.append(link);
  });
}
