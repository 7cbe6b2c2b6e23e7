import { platform } from '../platform/platform';
import { plainHttp } from '../remote/plain_http';
import type { CatalogueTexts } from './catalogue';

let askedEarly: Promise<CatalogueTexts> | null = null;

/** What the service answers when it is asked for its networks and rooms. */
export const directoryTexts = {
  /** Asks while the app is still loading; the first who needs the answer gets it. */
  askEarly(): void {
    askedEarly = ask();
    askedEarly.catch(() => {});
  },

  fetch(): Promise<CatalogueTexts> {
    const texts = askedEarly ?? ask();
    askedEarly = null;
    return texts;
  },
};

async function ask(): Promise<CatalogueTexts> {
  const { api } = platform.network.servers;
  // Rooms can be found without them.
  const networks = await plainHttp.get(`${api}/v1/public/networks`).catch(() => '');
  const rooms = await plainHttp.get(`${api}/v1/public/rooms`);
  return { networks, rooms };
}
