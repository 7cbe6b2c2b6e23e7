/*
 * Serves what clients need before they sign in: the lists of networks and rooms, the ports to
 * connect to, public names and static pictures. The handlers read the shared service state at each
 * request, so member counts are current and nothing is cached here. Field names and number strings
 * follow the format that clients expect.
 */
import { fileURLToPath } from 'node:url';
import fastifyStatic from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import { HEARTBEAT_MS, MAX_FRAME_BYTES } from '../protocol/connection';
import { FEATURED_NETWORK_ID, type Room } from '../rooms/room';
import type { ServiceState } from '../state/service_state';

/** The paths from which clients load pictures and clips, each with its folder. */
const PICTURE_FOLDERS = [
  ['/assets/legacy/network-icons/', 'network-icons'],
  ['/uploadsRoom/entrances/', 'entrances'],
  ['/uploadsRoom/', 'rooms'],
  ['/users/uploadsRoom/', 'rooms'],
  ['/assets/store/', 'store'],
  ['/users/messages/', 'messages'],
] as const;

interface Ports {
  host: string;
  tcp: number;
  voice: number;
}

/**
 * Sent as `prc`; a room whose lock is `door` gets "2".
 */
const LOCKS = { open: '0', closed: '1', door: '2' };

function describeRoom(room: Room): object {
  const { disable_user1, url_setting, style_mob } = room.settings.toJSON();
  return {
    number: room.number,
    network_id: room.init.networkId,
    name_ar: room.init.nameAr,
    name_en: room.init.nameEn,
    title: room.init.nameEn,
    count: room.members.size,
    size: String(room.capacity),
    disable_user1,
    url_setting,
    style_mob,
    prc: LOCKS[room.settings.lock],
  };
}

/** The public HTTP API: rooms, networks, pictures, and the addresses of the servers. */
export async function serveDirectory(
  http: FastifyInstance,
  state: ServiceState,
  { host, tcp, voice }: Ports,
): Promise<void> {
  // The featured network has no rooms of its own but collects featured rooms from other networks.
  // Such a room counts in both, so the totals of all networks can add up to more than the number
  // of members.
  const roomsOf = (networkId: string) =>
    [...state.rooms.values()].filter(({ init }) =>
      networkId === FEATURED_NETWORK_ID ? init.isFeatured : init.networkId === networkId,
    );

  http.get('/v1/public/networks', () => ({
    data: state.networks.map(({ id, nameAr, nameEn, icon }) => {
      const rooms = roomsOf(id);
      return {
        id,
        name_ar: nameAr,
        name_en: nameEn,
        image: String(icon),
        type: '0',
        room_count: rooms.length,
        user_count: rooms.reduce((sum, room) => sum + room.members.size, 0),
      };
    }),
  }));

  http.get('/v1/public/rooms', () => ({ data: [...state.rooms.values()].map(describeRoom) }));

  // One TCP port is repeated under several keys, and one UDP port serves voice, video and calls,
  // so clients find it under whichever key they read.
  http.get('/v1/public/config', () => ({
    data: {
      tcp: {
        host,
        ports: [tcp, tcp],
        legacyPort: tcp,
        v2Port: tcp,
        v2: { port: tcp, maxFrameBytes: MAX_FRAME_BYTES, heartbeatMs: HEARTBEAT_MS },
      },
      relay: {
        host,
        udpPorts: { voice, video: voice, call: voice },
        mediaV2: { protocol: 'raw-udp', tagBytes: 8 },
      },
      support: { email: 'support@example.com' },
    },
  }));

  http.get('/v1/public/store_catalog', () => ({
    ok: true,
    data: { vdd: [], packs: [], entrances: state.store.entrances },
  }));

  // Returns only those details of an account's names that everybody in a room can see.
  http.get('/v1/public/names', ({ query }) => {
    // Without `cp`, the account id becomes 0 and the list is empty unless such an account exists.
    // A `limit` that isn't a number counts as 0 and also gives an empty list.
    const { cp = '', limit = '200' } = query as { cp?: string; limit?: string };
    const nameIds = [...(state.accounts.get(Number(cp))?.names.keys() ?? [])];
    return {
      ok: true,
      data: nameIds.slice(0, Number(limit) || 0).flatMap((nameId) => {
        // An id without a stored name is left out, since `flatMap` drops empty arrays.
        const name = state.names.get(nameId);
        return name ? { id: nameId, nickname: name.nickname } : [];
      }),
    };
  });

  // All clients are on this machine, so calls need no ICE servers.
  http.get('/api/web/bootstrap', () => ({ data: { realtime: { iceServers: [] } } }));

  for (const [prefix, folder] of PICTURE_FOLDERS) {
    // Resolved from this module's location, so the working directory doesn't matter.
    const root = fileURLToPath(new URL(`../pictures/${folder}`, import.meta.url));
    // The plugin would otherwise add `sendFile` to replies at each registration, and Fastify
    // throws when the same decorator is added twice.
    await http.register(fastifyStatic, { root, prefix, decorateReply: false });
  }
}
