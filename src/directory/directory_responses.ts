import { platform } from '../platform/platform';
import { plainHttp } from '../remote/plain_http';
import type { DirectoryResponses } from './parse_directory';

let prefetched: Promise<DirectoryResponses> | null = null;

/** What the service answers when it is asked for its networks and rooms. */
export const directoryResponses = {
  /** Asks while the app is still loading; the first who needs the answer gets it. */
  askEarly(): void {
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
  // Rooms can be found without them.
  const networks = await plainHttp.get(`${api}/v1/public/networks`).catch(() => '');
  const rooms = await plainHttp.get(`${api}/v1/public/rooms`);
  return { networks, rooms };
}
