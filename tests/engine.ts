import { vi } from 'vitest';
import type { RunningService } from '../service/service';
import { nodePlatform, openUdp } from './node_platform';

/** A client without its screens. Each has modules of its own, since an app is one user's. */
export async function startEngine(service: RunningService, nickname: string) {
  vi.resetModules();
  const { usePlatform } = await import('../src/platform/platform');
  const { model } = await import('../src/model/model');
  const { KestroV2RoomBridge } = await import('../src/session/kestro_v2_room_bridge');
  const { TestScreen } = await import('../src/session/testing');
  const { runVoiceLinesHere } = await import('../src/media/testing');
  usePlatform(nodePlatform(service));
  runVoiceLinesHere(openUdp);
  model.MyNickname = nickname;
  model.InstallId = `phone of ${nickname}`;
  return {
    bridge: KestroV2RoomBridge,
    model,
    screen: new TestScreen(),
    /** Enters the room, or comes back to it. */
    async enter(roomNo: string): Promise<boolean> {
      model.room.RoomNo = roomNo;
      return KestroV2RoomBridge.ensureCurrentRoomConnected(model.MyNameId, nickname, roomNo);
    },
    members: () => model.room.members.rows.map((row) => row.USnickname).sort(),
    lines: () => model.room.publicLines.rows.map((line) => line.Pup_Msg || line.Pup_Name),
  };
}
