/*
 * Keeps the hosts, ports and limits for realtime and media connections in one shared object that
 * starts with built-in values. ensureConfig fetches the public configuration when the last applied
 * answer is too old, and apply copies it into the fields after the helpers at the end have checked
 * hosts and numbers. Code that needs the reported values has to await ensureConfig before it reads
 * them.
 */
import { platform } from '../platform/platform';
import { integerOrNull, isMap, listOf, mapOf, textOf } from '../text/lenient';
import { fetchPublicConfig } from './public_config';

const CONFIG_TTL_MS = 300_000;
const DEFAULT_TCP_PORT = 41_000;
const UNUSABLE_HOSTS = ['', '0.0.0.0', '127.0.0.1', 'localhost'];

/** Where the realtime and media servers are and what they accept. */
export class RuntimeDiscovery {
  private discoveredSocketHost: string | null = null;
  private discoveredRelayHost: string | null = null;
  tcpPort = DEFAULT_TCP_PORT;
  tcpV2Port = DEFAULT_TCP_PORT;
  tcpV2MaxFrameBytes = 262_144;
  tcpV2HeartbeatMs = 25_000;
  voiceRelayPort = 43_000;
  videoRelayPort = 43_100;
  callRelayPort = 43_200;
  mediaV2Protocol = 'raw-udp';
  mediaV2TagBytes = 8;
  /** What the older room audio adds to a room's port for its channels 1 to 4. */
  readonly audioOffsets: readonly number[] = [5000, 10_000, 15_000, 20_000];
  /**
   * Stays 0 until an answer has been applied.
   */
  private lastConfigAt = 0;

  get socketHost(): string {
    return this.discoveredSocketHost ?? platform.network.servers.realtimeHost;
  }

  get relayHost(): string {
    return this.discoveredRelayHost ?? platform.network.servers.realtimeHost;
  }

  /** Asks the API server again when its last answer is old. Never fails: what is known stays. */
  async ensureConfig(): Promise<void> {
    // An answer applied at 1,000,000 ms is reused until 1,299,999 ms and requested again from
    // 1,300,000 ms on.
    if (platform.clock.now() - this.lastConfigAt < CONFIG_TTL_MS) {
      return;
    }
    try {
      const { data } = mapOf(await fetchPublicConfig());
      if (isMap(data)) {
        this.apply(data);
        // Set only after apply, so a failed request or an answer without usable data doesn't start
        // the waiting time, and the next call asks again.
        this.lastConfigAt = platform.clock.now();
      }
    } catch (error) {
      console.debug(`RuntimeDiscoveryService.ensureConfig failed: ${error}`);
    }
  }

  private apply(data: Readonly<Record<string, unknown>>): void {
    const tcp = mapOf(data.tcp);
    const v2 = mapOf(tcp.v2);
    const relay = mapOf(data.relay);
    const udpPorts = mapOf(relay.udpPorts);
    const mediaV2 = mapOf(relay.mediaV2);
    const [firstPort, secondPort] = listOf(tcp.ports);

    // An answer without a usable host leads back to the configured one, not to the host discovered
    // earlier. This has to come before the relay host, which falls back to the value set here.
    this.discoveredSocketHost = pickHost(
      [tcp.host, relay.host, data.baseUrl],
      platform.network.servers.realtimeHost,
    );
    this.discoveredRelayHost = pickHost([relay.host], this.discoveredSocketHost);
    // If the ports 41,000 and 41,001 are listed and no other port field is sent, this becomes
    // 41,000 and the V2 port 41,001. With a single listed port, V2 shares it, so tcpPort must be
    // set first.
    this.tcpPort = port(tcp.legacyPort) ?? port(firstPort) ?? DEFAULT_TCP_PORT;
    this.tcpV2Port = port(v2.port ?? tcp.v2Port) ?? port(secondPort) ?? this.tcpPort;
    // From here on, a missing value leaves the field as it is, whereas the hosts and TCP ports
    // above start over from their defaults.
    this.tcpV2MaxFrameBytes = positive(v2.maxFrameBytes) ?? this.tcpV2MaxFrameBytes;
    this.tcpV2HeartbeatMs = positive(v2.heartbeatMs) ?? this.tcpV2HeartbeatMs;
    this.voiceRelayPort = port(udpPorts.voice) ?? this.voiceRelayPort;
    this.videoRelayPort = port(udpPorts.video) ?? this.videoRelayPort;
    this.callRelayPort = port(udpPorts.call) ?? this.callRelayPort;
    this.mediaV2TagBytes = integerOrNull(mediaV2.tagBytes) ?? this.mediaV2TagBytes;
    this.mediaV2Protocol = textOf(mediaV2.protocol ?? this.mediaV2Protocol);
  }
}

export const RuntimeDiscoveryService = new RuntimeDiscovery();

/** The first candidate that other devices can reach; an address counts by its host. */
function pickHost(candidates: readonly unknown[], fallback: string): string {
  const hosts = candidates.map((candidate) => {
    const text = textOf(candidate);
    return /^https?:\/\//.test(text) ? hostOf(text) : text;
  });
  return hosts.find((host) => !UNUSABLE_HOSTS.includes(host)) ?? fallback;
}

function hostOf(url: string): string {
  try {
    return new URL(url).hostname;
  } catch {
    // A malformed address makes pickHost go on to the next candidate instead of failing the whole
    // configuration.
    return '';
  }
}

/**
 * Gives null for 0 or 65,536, so that the fallbacks in apply move on to the next source.
 */
function port(value: unknown): number | null {
  const number = positive(value);
  return number !== null && number <= 65_535 ? number : null;
}

function positive(value: unknown): number | null {
  const number = integerOrNull(value);
  return number !== null && number >= 1 ? number : null;
}
