import { KestroV2RoomBridge } from './kestro_v2_room_bridge';
import { RoomConnection } from './room_connection';
import { useRoomVoice } from './room_voice';
import { SessionVoice } from './voice';

useRoomVoice((session) => new SessionVoice(session));

const connection = new RoomConnection(KestroV2RoomBridge);

/** How the connection is, and what keeps it up to date. */
export const SocketServiceV2: Pick<
  RoomConnection,
  'connectionStage' | 'lastError' | 'reconnectAttempt' | 'syncRoomPresence'
> = connection;

/** Entering and leaving. */
export const SocketService: Pick<
  RoomConnection,
  'loginAuto' | 'sendRoomExit' | 'leaveRoomSession'
> = connection;
