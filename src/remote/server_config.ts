import { sleep, timeSince } from '../platform/clock';
import { platform } from '../platform/platform';
import {
  integerOrNull,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  textOf,
} from '../text/lenient_json';
import { fetchPublicConfig } from './public_config';

const CONFIG_TTL_MS = 300_000;
/** How long to wait for the API server if the addresses of the other servers are already known. */
const REFRESH_TIMEOUT_MS = 3000;
const UNUSABLE_HOSTS = ['', '0.0.0.0', '127.0.0.1', 'localhost'];

/** The addresses of the realtime and media servers, and their limits. */
export class ServerConfig {
  /** The host that the API server has sent. Until then, the configured one is used. */
  private reportedHost: string | null = null;
  private reportedRelay: string | null = null;
  socketPort = 41_000;
  maxFrameBytes = 262_144;
  heartbeatMs = 25_000;
  voiceRelayPort = 43_000;
  private hasLoaded = false;
  private loadedAt = 0;
  /** Set while the configuration is being loaded. Resolves early if the API server takes too long. */
  private pendingLoad: Promise<void> | null = null;

  get socketHost(): string {
    return this.reportedHost ?? platform.network.servers.realtimeHost;
  }

  get relayHost(): string {
    return this.reportedRelay ?? this.socketHost;
  }

  /**
   * Loads the configuration again if it is outdated. Never rejects: if loading fails, the previous
   * values are kept.
   */
  async ensureConfig(): Promise<void> {
    if (timeSince(platform.clock, this.loadedAt) < CONFIG_TTL_MS) {
      return;
    }
    this.pendingLoad ??= this.loadWithTimeout();
    await this.pendingLoad;
  }

  /**
   * Stops waiting after `REFRESH_TIMEOUT_MS` if the configuration was loaded before: the other servers
   * may be up even if the API server is down.
   */
  private loadWithTimeout(): Promise<void> {
    const loading = this.load().finally(() => {
      if (this.pendingLoad === pending) this.pendingLoad = null;
    });
    const pending = this.hasLoaded
      ? Promise.race([loading, sleep(platform.clock, REFRESH_TIMEOUT_MS)])
      : loading;
    return pending;
  }

  private async load(): Promise<void> {
    try {
      const { data } = objectOf(await fetchPublicConfig());
      if (isJsonObject(data)) {
        this.apply(data);
        this.hasLoaded = true;
        this.loadedAt = platform.clock.now();
      }
    } catch (error) {
      console.debug('[Server configuration]', error);
    }
  }

  /** Makes the next connection load the configuration again, since the servers may have moved. */
  expire(): void {
    this.loadedAt = 0;
    this.pendingLoad = null;
  }

  /**
   * Missing values keep their previous value, since a server that is just starting leaves out many. If
   * a value can be in several fields, only those in this reply count. If the host changes, the previous
   * relay is no longer valid.
   */
  private apply(data: JsonObject): void {
    const tcp = objectOf(data.tcp);
    const v2 = objectOf(tcp.v2);
    const relay = objectOf(data.relay);
    const [firstPort, secondPort] = listOf(tcp.ports);

    const host = pickHost(tcp.host, relay.host, data.baseUrl) ?? this.reportedHost;
    if (host !== this.reportedHost) this.reportedRelay = null;
    this.reportedHost = host;
    this.reportedRelay = pickHost(relay.host) ?? this.reportedRelay;
    this.socketPort =
      parsePort(v2.port ?? tcp.v2Port) ??
      parsePort(secondPort) ??
      parsePort(tcp.legacyPort) ??
      parsePort(firstPort) ??
      this.socketPort;
    this.maxFrameBytes = parsePositive(v2.maxFrameBytes) ?? this.maxFrameBytes;
    this.heartbeatMs = parsePositive(v2.heartbeatMs) ?? this.heartbeatMs;
    this.voiceRelayPort = parsePort(objectOf(relay.udpPorts).voice) ?? this.voiceRelayPort;
  }
}

export const serverConfig = new ServerConfig();

/** The first host that other devices can reach; a candidate may also be a URL. */
function pickHost(...candidates: readonly unknown[]): string | undefined {
  const hosts = candidates.map((candidate) => {
    const text = textOf(candidate);
    return /^https?:\/\//.test(text) ? hostOf(text) : text;
  });
  return hosts.find((host) => !UNUSABLE_HOSTS.includes(host));
}

function hostOf(url: string): string {
  try {
    return new URL(url).hostname;
  } catch {
    return '';
  }
}

function parsePort(value: unknown): number | null {
  const number = parsePositive(value);
  return number !== null && number <= 65_535 ? number : null;
}

function parsePositive(value: unknown): number | null {
  const number = integerOrNull(value);
  return number !== null && number >= 1 ? number : null;
}
