import type { LookupAddress } from 'node:dns';
import { text } from 'node:stream/consumers';
import type { Servers } from '../src/platform/network';
import { hostOf } from './addresses';
import { Failure } from './failure';
import { findAddresses } from './name_lookup';
import { ask } from './upstream';

const REFRESH_INTERVAL_MS = 5_000;
const DEFAULT_TCP_PORT = 41000;
const DEFAULT_UDP_PORTS = [43000, 43100, 43200];

interface Places {
  hosts: Set<string>;
  tcpPorts: Set<number>;
  udpPorts: Set<number>;
}

/** The places that pages may reach: those of the settings and of the service's public configuration. */
export class Targets {
  private readonly origins: Set<string>;
  private readonly hostsInSettings: Set<string>;
  private places: Places;
  private configured = false;
  private refreshedAt = Number.NEGATIVE_INFINITY;
  private refreshing: Promise<void> | undefined;

  constructor(private readonly servers: Servers) {
    this.origins = new Set([servers.api, servers.web, servers.panel]);
    const hosts = [...this.origins].map((origin) => hostOf(new URL(origin)));
    this.hostsInSettings = new Set([servers.realtimeHost, ...hosts]);
    this.places = readPlaces({}, servers.realtimeHost);
  }

  readonly allowsUrl = (url: URL): boolean => this.origins.has(url.origin);

  /** Where a realtime server is; throws a `Failure` when it is none of the service. */
  findTcp(host: string, port: number): Promise<LookupAddress[]> {
    return this.find(host, ({ hosts, tcpPorts }) => hosts.has(host) && tcpPorts.has(port));
  }

  /** Datagrams cannot wait for the configuration, so it is there before the first one. */
  async findUdp(host: string): Promise<LookupAddress[]> {
    if (!this.configured) await this.refresh();
    return this.find(host, ({ hosts }) => hosts.has(host));
  }

  allowsUdpPort(port: number): boolean {
    const known = this.places.udpPorts.has(port);
    if (!known) void this.refresh();
    return known;
  }

  private async find(host: string, isKnown: (places: Places) => boolean): Promise<LookupAddress[]> {
    if (!isKnown(this.places)) await this.refresh();
    if (!isKnown(this.places)) throw new Failure('denied', `Not a server of the service: ${host}`);
    return findAddresses(host, this.hostsInSettings.has(host) ? 'settings' : 'service');
  }

  private refresh(): Promise<void> | undefined {
    if (!this.refreshing && performance.now() - this.refreshedAt >= REFRESH_INTERVAL_MS) {
      this.refreshing = this.load().finally(() => {
        this.refreshedAt = performance.now();
        this.refreshing = undefined;
      });
    }
    return this.refreshing;
  }

  private async load(): Promise<void> {
    try {
      const url = new URL('/v1/public/config', this.servers.api);
      const reply = await ask(url, {
        headers: { accept: 'application/json' },
        signal: AbortSignal.timeout(15_000),
        mayFollow: this.allowsUrl,
      });
      const { data } = JSON.parse(await text(reply));
      if (reply.statusCode === 200 && isRecord(data)) {
        this.places = readPlaces(data, this.servers.realtimeHost);
        this.configured = true;
      }
    } catch {
      // The places known so far stay; the next unknown one asks again.
    }
  }
}

type Json = Record<string, unknown>;

function readPlaces(config: Json, realtimeHost: string): Places {
  const tcp = record(config.tcp);
  const v2 = record(tcp.v2);
  const relay = record(config.relay);
  const udp = record(relay.udpPorts);
  const list = Array.isArray(tcp.ports) ? tcp.ports : [];
  const tcpPorts = [tcp.legacyPort, ...list, v2.port, tcp.v2Port].flatMap(port);
  const udpPorts = [udp.voice, udp.video, udp.call].flatMap(port);
  return {
    hosts: new Set([realtimeHost, ...[tcp.host, relay.host, config.baseUrl].flatMap(host)]),
    tcpPorts: new Set(tcpPorts.length ? tcpPorts : [DEFAULT_TCP_PORT]),
    udpPorts: new Set(udpPorts.length ? udpPorts : DEFAULT_UDP_PORTS),
  };
}

function host(value: unknown): string[] {
  let name = String(value ?? '').trim();
  if (/^https?:\/\//.test(name)) name = URL.canParse(name) ? hostOf(new URL(name)) : '';
  return name === '' ? [] : [name.toLowerCase()];
}

function port(value: unknown): number[] {
  const text = String(value ?? '').trim();
  const number = Number(text);
  return /^\d+$/.test(text) && number >= 1 && number <= 65535 ? [number] : [];
}

function isRecord(value: unknown): value is Json {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function record(value: unknown): Json {
  return isRecord(value) ? value : {};
}
