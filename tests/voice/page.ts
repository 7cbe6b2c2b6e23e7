/*
 * Puts the live room's actions on `globalThis.phone`, so that a test can drive the page by script.
 * `enter` stores the nickname and room in the shared model before logging in, and the mic calls
 * read the room number back from there, so it has to come first.
 */
import { model } from '../../src/model/model';
import { usePlatform } from '../../src/platform/platform';
import { webPlatform } from '../../src/platform/web/web_platform';
import { KestroV2RoomBridge } from '../../src/session/kestro_v2_room_bridge';
import { SocketService } from '../../src/session/socket_service';
import { GeneralSetCtrl } from '../../src/settings/general_set_ctrl';

/** The app's live room without its screens. */
const controls = {
  async enter(nickname: string, roomNo: string): Promise<void> {
    model.MyNickname = nickname;
    model.InstallId = `phone of ${nickname}`;
    model.room.RoomNo = roomNo;
    await SocketService.loginAuto();
  },
  takeMic: () => KestroV2RoomBridge.micRequest(model.room.RoomNo),
  leaveMic: () => KestroV2RoomBridge.micLeave(model.room.RoomNo),
  mute: (muted: boolean) => KestroV2RoomBridge.setRoomMicSelfMuted(muted),
  level: () => KestroV2RoomBridge.roomMicInputLevel(),
  lines: () => model.room.publicLines.rows.map((line) => line.Pup_Msg || line.Pup_Name),
};

declare global {
  var phone: typeof controls;
}

// The platform is set before `phone` exists, so no call through it can come too early.
usePlatform(webPlatform());
// Tests speak in tones, which the processing for voices takes for noise.
GeneralSetCtrl.current.audioProcessingMode = 'music';
globalThis.phone = controls;
