import { chatOperations } from './chat';
import { chatControlOperations } from './chat_control';
import { doorOperations } from './door';
import { giftOperations } from './gifts';
import { lifecycle } from './lifecycle';
import { muteOperations } from './mic_mutes';
import { micOperations } from './mic_requests';
import { moderationOperations } from './moderation';
import { setAppVisibility, syncPersonalRealtimeState } from './personal_state';
import { photoOperations } from './photos';
import { refreshPresenceFromServer } from './presence';
import { privateMessageOperations } from './private_messages';
import { roomSettingsOperations } from './room_settings';
import {
  canBypassRoomWarningPolicy,
  canOwnerEmergencyWriteLock,
  canSendRoomAnnouncement,
  selfAuthorityRank,
  selfAuthoritySource,
} from './self';
import { selfStateOperations } from './self_state';
import { appendReconnectNotice } from './system_lines';
import { typingOperations } from './typing';
import { voiceOperations } from './voice';
import { warningOperations } from './warnings';

/** All that the rest of the app asks of the live room, each family from its own file. */
export const KestroV2RoomBridge = Object.assign(lifecycle, {
  setAppVisibility,
  syncPersonalRealtimeState,
  refreshPresenceFromServer,
  appendReconnectNotice,
  selfAuthorityRank,
  selfAuthoritySource,
  canBypassRoomWarningPolicy,
  canOwnerEmergencyWriteLock,
  canSendRoomAnnouncement,
  ...chatOperations,
  ...chatControlOperations,
  ...photoOperations,
  ...privateMessageOperations,
  ...typingOperations,
  ...micOperations,
  ...muteOperations,
  ...voiceOperations,
  ...roomSettingsOperations,
  ...doorOperations,
  ...moderationOperations,
  ...warningOperations,
  ...selfStateOperations,
  ...giftOperations,
});
