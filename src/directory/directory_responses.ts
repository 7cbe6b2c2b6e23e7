import { platform } from '../platform/platform';
import { plainHttp } from '../remote/plain_http';
import type { DirectoryResponses } from './parse_directory';

let prefetched: Promise<DirectoryResponses> | null = null;

/** The directory service's responses with the networks and rooms. */
export const directoryResponses = {
  /** Starts the requests while the app is loading. The first call to `fetch` returns their result. */
  prefetch(): void {
    prefetched = request();
    prefetched.catch(() => {});
  },

  fetch(): Promise<DirectoryResponses> {
    const responses = prefetched ?? request();
    prefetched = null;
    return responses;
  },
};

async function request(): Promise<DirectoryResponses> {
  const { api } = platform.network.servers;
  // Rooms can be displayed and entered even if the networks failed to load.
  const networks = await plainHttp.get(`${api}/v1/public/networks`).catch(() => '');
  const rooms = await plainHttp.get(`${api}/v1/public/rooms`);
  return { networks, rooms };
}
