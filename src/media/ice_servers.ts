import { timeLeft } from '../platform/clock';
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

const REQUEST_TIMEOUT_MS = 6000;
/** Delay before retrying a failed request. */
const RETRY_MS = 60_000;
/** The lifetime of ICE servers that come without `expiresAt`. */
const DEFAULT_LIFETIME_MS = 30 * 60_000;
/** Servers that expire within this time are useless for a new connection. */
const EXPIRY_MARGIN_MS = 150_000;

/** Public STUN servers, which only tell a device its own public address. */
const PUBLIC_SERVERS: readonly RTCIceServer[] = [
  { urls: 'stun:stun.l.google.com:19302' },
  { urls: 'stun:stun.cloudflare.com:3478' },
];

let knownServers = PUBLIC_SERVERS;
/** When the last request ended, and when the next one is due. */
let refreshedAt = 0;
let validUntil = 0;
let pendingRefresh: Promise<void> | null = null;

/**
 * Returns the STUN and TURN servers for connections between two phones, cached until they expire. Never
 * rejects.
 */
export async function iceServers(): Promise<RTCIceServer[]> {
  if (timeLeft(platform.clock, validUntil, validUntil - refreshedAt) === 0) {
    pendingRefresh ??= fetchServers()
      .catch(() => {
        validUntil = platform.clock.now() + RETRY_MS;
      })
      .finally(() => {
        refreshedAt = platform.clock.now();
        pendingRefresh = null;
      });
    await pendingRefresh;
  }
  return [...knownServers];
}

async function fetchServers(): Promise<void> {
  const reply = await platform.network.http({
    method: 'GET',
    url: `${platform.network.servers.web}/api/web/bootstrap`,
    headers: { Accept: 'application/json' },
    timeoutMs: REQUEST_TIMEOUT_MS,
  });
  if (reply.status < 200 || reply.status > 299) throw new Error(`HTTP ${reply.status}`);
  const { realtime } = objectOf(objectOf(JSON.parse(bodyText(reply))).data);
  if (!isJsonObject(realtime)) throw new Error('The reply contains no servers');
  const servers = listOf(realtime.iceServers)
    .filter(isJsonObject)
    .flatMap(readServers)
    .filter(isUsable);
  const now = platform.clock.now();
  const expiryTimes = listOf(realtime.iceServers)
    .map((entry) => integerOf(objectOf(entry).expiresAt) * 1000)
    .filter((expiry) => expiry > now);
  knownServers = servers.length > 0 ? servers : PUBLIC_SERVERS;
  validUntil =
    expiryTimes.length > 0
      ? Math.min(...expiryTimes) - EXPIRY_MARGIN_MS
      : now + DEFAULT_LIFETIME_MS;
}

/**
 * Whether the browser accepts this server. A browser refuses to connect at all if a single server is
 * invalid.
 */
function isUsable(server: RTCIceServer): boolean {
  try {
    platform.liveMedia.connect({ iceServers: [server] }).close();
    return true;
  } catch {
    return false;
  }
}

function readServers({ urls, username, credential }: JsonObject): RTCIceServer[] {
  return [urls].flat().map((url) => ({
    urls: textOf(url),
    username: textOf(username) || undefined,
    credential: textOf(credential) || undefined,
  }));
}
