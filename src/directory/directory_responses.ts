import { platform } from '../platform/platform';
import { plainHttp } from '../remote/plain_http';
import type { DirectoryResponses } from './parse_directory';

let askedEarly: Promise<DirectoryResponses> | null = null;

/** What the service answers when it is asked for its networks and rooms. */
export const directoryResponses = {
  /** Asks while the app is still loading; the first who needs the answer gets it. */
  askEarly(): void {
    askedEarly = ask();
    askedEarly.catch(() => {});
  },

  fetch(): Promise<DirectoryResponses> {
    const texts = askedEarly ?? ask();
    askedEarly = null;
    return texts;
  },
};

async function ask(): Promise<DirectoryResponses> {
  const { api } = platform.network.servers;
  // Rooms can be found without them.
  const networks = await plainHttp.get(`${api}/v1/public/networks`).catch(() => '');
  const rooms = await plainHttp.get(`${api}/v1/public/rooms`);
  return { networks, rooms };
}
