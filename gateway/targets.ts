import type { LookupAddress } from 'node:dns';
import type { Servers } from '../src/platform/network';
import { isJsonObject, type JsonObject, listOf, objectOf } from '../src/text/lenient_json';
import { hostOf } from './addresses';
import { CachedServiceData } from './cached_service_data';
import { findAddresses, type HostSource } from './dns_lookup';
import { Failure } from './failure';
import { logOutages } from './outages';

/** The ports that pages use if the configuration doesn't contain any. */
const DEFAULT_TCP_PORT = 41000;
const DEFAULT_UDP_PORTS = [43000, 43100, 43200];
/** Each seat in a room has a port for its older audio: the room's number plus the seat's offset. */
const SEAT_PORT_OFFSETS = [5000, 10000, 15000, 20000];

interface AllowedTargets {
  hosts: Set<string>;
  tcpPorts: Set<number>;
  udpPorts: Set<number>;
}

interface TcpTarget {
  hostSource: HostSource;
  /** Whether this is the audio port of a seat, which only sends, and not the realtime server. */
  isSeat: boolean;
}

/** The servers that pages may reach: those in the settings and in the service's public configuration. */
export class Targets {
  private readonly origins: Set<string>;
  private readonly hostsInSettings: Set<string>;
  private readonly allowed: CachedServiceData<AllowedTargets>;
  private readonly roomNumbers: CachedServiceData<Set<number>>;

  /** `directory` stores the last known data of the service. */
  constructor(servers: Servers, directory: string) {
    this.origins = new Set([servers.api, servers.web, servers.panel]);
    const hosts = [...this.origins].map((origin) => hostOf(new URL(origin)));
    this.hostsInSettings = new Set([servers.realtimeHost, ...hosts]);
    const read = (data: unknown) =>
      isJsonObject(data) ? readAllowed(data, servers.realtimeHost) : undefined;
    this.allowed = new CachedServiceData(
      new URL('/v1/public/config', servers.api),
      this.serviceHostSource,
      directory,
      read,
      readAllowed({}, servers.realtimeHost),
    );
    this.roomNumbers = new CachedServiceData(
      new URL('/v1/public/rooms', servers.api),
      this.serviceHostSource,
      directory,
      readRoomNumbers,
      new Set(),
    );
  }

  /** The source of the URL's host, if it may receive any kind of request; otherwise undefined. */
  readonly serviceHostSource = (url: URL): HostSource | undefined =>
    this.origins.has(url.origin) ? 'settings' : undefined;

  /**
   * The source of the URL's host, if pictures and videos may be loaded from there; otherwise undefined. Any
   * website is allowed, since members post links to all kinds of sites.
   */
  readonly mediaHostSource = (url: URL): HostSource | undefined =>
    this.serviceHostSource(url) ??
    (/^https?:$/.test(url.protocol) && !url.port ? 'anybody' : undefined);

  /**
   * Checks whether pages may connect to a TCP server. Rejects with a `Failure` if it doesn't
   * belong to the service.
   */
  async findTcpTarget(host: string, port: number): Promise<TcpTarget> {
    const isRealtime = () => {
      const { hosts, tcpPorts } = this.allowed.current;
      return hosts.has(host) && tcpPorts.has(port);
    };
    if (!isRealtime()) await this.allowed.refresh();
    const isSeat = !isRealtime() && (await this.isSeat(host, port));
    if (!isSeat && !isRealtime()) throw unknownHost(host);
    return { hostSource: this.hostSourceOf(host), isSeat };
  }

  /**
   * Returns a single address for the relay, since UDP can't show which of several responds. Loads the
   * configuration first, because datagrams can't wait for it.
   */
  async findRelayAddress(host: string): Promise<LookupAddress> {
    const isKnown = () => this.allowed.current.hosts.has(host);
    if (!this.allowed.isFromService || !isKnown()) await this.allowed.refresh();
    if (!isKnown()) throw unknownHost(host);
    const addresses = await logOutages(
      'The voice relay',
      findAddresses(host, this.hostSourceOf(host)),
    );
    return addresses.find(({ family }) => family === 4) ?? addresses[0]!;
  }

  allowsUdpPort(port: number): boolean {
    const known = this.allowed.current.udpPorts.has(port);
    if (!known) void this.allowed.refresh();
    return known;
  }

  private hostSourceOf(host: string): HostSource {
    return this.hostsInSettings.has(host) ? 'settings' : 'service';
  }

  /** Whether a port belongs to a seat of an existing room: pages must not reach other ports of the host. */
  private async isSeat(host: string, port: number): Promise<boolean> {
    if (!this.hostsInSettings.has(host) && !this.allowed.current.hosts.has(host)) return false;
    const numbers = SEAT_PORT_OFFSETS.map((offset) => port - offset).filter((number) => number > 0);
    const hasRoom = () => numbers.some((number) => this.roomNumbers.current.has(number));
    if (numbers.length && !hasRoom()) await this.roomNumbers.refresh();
    return hasRoom();
  }
}

function unknownHost(host: string): Failure {
  return new Failure('denied', `Not a server of the service: ${host}`);
}

function readAllowed(config: JsonObject, realtimeHost: string): AllowedTargets {
  const tcp = objectOf(config.tcp);
  const relay = objectOf(config.relay);
  const udp = objectOf(relay.udpPorts);
  const tcpPorts = [tcp.legacyPort, ...listOf(tcp.ports), objectOf(tcp.v2).port, tcp.v2Port];
  return {
    hosts: new Set([realtimeHost, ...[tcp.host, relay.host, config.baseUrl].flatMap(readHosts)]),
    tcpPorts: new Set([DEFAULT_TCP_PORT, ...tcpPorts.flatMap(readPorts)]),
    udpPorts: new Set([
      ...DEFAULT_UDP_PORTS,
      ...[udp.voice, udp.video, udp.call].flatMap(readPorts),
    ]),
  };
}

function readRoomNumbers(rooms: unknown): Set<number> | undefined {
  if (!Array.isArray(rooms)) return undefined;
  return new Set(rooms.flatMap((room) => readPorts(objectOf(room).number)));
}

function readHosts(value: unknown): string[] {
  let name = String(value ?? '').trim();
  if (/^https?:\/\//.test(name)) name = URL.canParse(name) ? hostOf(new URL(name)) : '';
  return name === '' ? [] : [name.toLowerCase()];
}

function readPorts(value: unknown): number[] {
  const text = String(value ?? '').trim();
  const number = Number(text);
  return /^\d+$/.test(text) && number >= 1 && number <= 65535 ? [number] : [];
}
