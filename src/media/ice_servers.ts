import { platform } from '../platform/platform';
import { bodyText } from '../remote/body_text';
import {
  integerOf,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  textOf,
} from '../text/lenient_json';

const TIMEOUT_MS = 6000;
/** After a failure, and for servers that don't say until when they are good. */
const RETRY_MS = 60_000;
const USUAL_LIFE_MS = 30 * 60_000;
/** What is about to end is no use for a new connection. */
const MARGIN_MS = 150_000;

/** They only tell a device its own address. */
const PUBLIC: readonly RTCIceServer[] = [
  { urls: 'stun:stun.l.google.com:19302' },
  { urls: 'stun:stun.cloudflare.com:3478' },
];

let known = PUBLIC;
let goodUntil = 0;
let refresh: Promise<void> | null = null;

/** The servers that help two devices to find each other; never fails. Asked for once while fresh. */
export async function iceServers(): Promise<RTCIceServer[]> {
  if (platform.clock.now() >= goodUntil) {
    refresh ??= read()
      .catch(() => {
        goodUntil = platform.clock.now() + RETRY_MS;
      })
      .finally(() => {
        refresh = null;
      });
    await refresh;
  }
  return [...known];
}

async function read(): Promise<void> {
  const reply = await platform.network.http({
    method: 'GET',
    url: `${platform.network.servers.web}/api/web/bootstrap`,
    headers: { Accept: 'application/json' },
    timeoutMs: TIMEOUT_MS,
  });
  if (reply.status < 200 || reply.status > 299) throw new Error(`HTTP ${reply.status}`);
  const { realtime } = objectOf(objectOf(JSON.parse(bodyText(reply))).data);
  if (!isJsonObject(realtime)) throw new Error('The reply names no servers');
  const servers = listOf(realtime.iceServers)
    .filter(isJsonObject)
    .flatMap(serversOf)
    .filter(isUsable);
  const now = platform.clock.now();
  const ends = listOf(realtime.iceServers)
    .map((entry) => integerOf(objectOf(entry).expiresAt) * 1000)
    .filter((end) => end > now);
  known = servers.length > 0 ? servers : PUBLIC;
  goodUntil = ends.length > 0 ? Math.min(...ends) - MARGIN_MS : now + USUAL_LIFE_MS;
}

/** With a single one that it can't use, a browser refuses to connect at all: so it is asked for each. */
function isUsable(server: RTCIceServer): boolean {
  try {
    platform.liveMedia.connect({ iceServers: [server] }).close();
    return true;
  } catch {
    return false;
  }
}

function serversOf({ urls, username, credential }: JsonObject): RTCIceServer[] {
  return [urls].flat().map((url) => ({
    urls: textOf(url),
    username: textOf(username) || undefined,
    credential: textOf(credential) || undefined,
  }));
}
