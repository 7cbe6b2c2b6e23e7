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
/** For the API server, where the others are known from before. */
const PATIENCE_MS = 3000;
const UNUSABLE_HOSTS = ['', '0.0.0.0', '127.0.0.1', 'localhost'];

/** Where the realtime and media servers are and what they accept. */
export class ServerConfig {
  /** As the service has named them. What it hasn't is where the settings say. */
  private namedHost: string | null = null;
  private namedRelay: string | null = null;
  socketPort = 41_000;
  maxFrameBytes = 262_144;
  heartbeatMs = 25_000;
  voiceRelayPort = 43_000;
  private hasAnswered = false;
  private lastConfigAt = 0;
  /** While the API server is being asked: over once its answer is no longer worth waiting for. */
  private asked: Promise<void> | null = null;

  get socketHost(): string {
    return this.namedHost ?? platform.network.servers.realtimeHost;
  }

  get relayHost(): string {
    return this.namedRelay ?? this.socketHost;
  }

  /** Asks the API server again when its last answer is old. Never fails: what is known stays. */
  async ensureConfig(): Promise<void> {
    if (timeSince(platform.clock, this.lastConfigAt) < CONFIG_TTL_MS) {
      return;
    }
    this.asked ??= this.askPatiently();
    await this.asked;
  }

  /** The others may be back before the API server, or never have gone. */
  private askPatiently(): Promise<void> {
    const answer = this.ask().finally(() => {
      if (this.asked === asked) this.asked = null;
    });
    const asked = this.hasAnswered
      ? Promise.race([answer, sleep(platform.clock, PATIENCE_MS)])
      : answer;
    return asked;
  }

  private async ask(): Promise<void> {
    try {
      const { data } = objectOf(await fetchPublicConfig());
      if (isJsonObject(data)) {
        this.apply(data);
        this.hasAnswered = true;
        this.lastConfigAt = platform.clock.now();
      }
    } catch (error) {
      console.debug('[Server configuration]', error);
    }
  }

  /** The servers may be elsewhere by now: the next connection asks anew. */
  expire(): void {
    this.lastConfigAt = 0;
    this.asked = null;
  }

  /**
   * A server that is being started leaves much out: that stays as it was. What it names counts alone, since the
   * last answer may have named the same in another form. A relay moves with its host.
   */
  private apply(data: JsonObject): void {
    const tcp = objectOf(data.tcp);
    const v2 = objectOf(tcp.v2);
    const relay = objectOf(data.relay);
    const [firstPort, secondPort] = listOf(tcp.ports);

    const host = pickHost(tcp.host, relay.host, data.baseUrl) ?? this.namedHost;
    if (host !== this.namedHost) this.namedRelay = null;
    this.namedHost = host;
    this.namedRelay = pickHost(relay.host) ?? this.namedRelay;
    this.socketPort =
      port(v2.port ?? tcp.v2Port) ??
      port(secondPort) ??
      port(tcp.legacyPort) ??
      port(firstPort) ??
      this.socketPort;
    this.maxFrameBytes = positive(v2.maxFrameBytes) ?? this.maxFrameBytes;
    this.heartbeatMs = positive(v2.heartbeatMs) ?? this.heartbeatMs;
    this.voiceRelayPort = port(objectOf(relay.udpPorts).voice) ?? this.voiceRelayPort;
  }
}

export const serverConfig = new ServerConfig();

/** The first candidate that other devices can reach; an address counts by its host. */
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

function port(value: unknown): number | null {
  const number = positive(value);
  return number !== null && number <= 65_535 ? number : null;
}

function positive(value: unknown): number | null {
  const number = integerOrNull(value);
  return number !== null && number >= 1 ? number : null;
}
