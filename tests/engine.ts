/*
 * Builds a client for tests from the app's own modules and connects it to a running service
 * through the Node platform. The platform and the voice workers are set before the room screen
 * opens, and the nickname and install id before the caller enters a room. The caller then acts
 * through the returned modules and reads the results from `model`, `members` and `lines`.
 */
import { vi } from 'vitest';
import type { RunningService } from '../service/service';
import { nodePlatform, openUdp } from './node_platform';

/** Starts a client without screens. Each client gets its own instances of the modules, which hold its state. */
export async function startEngine(service: RunningService, nickname: string) {
  // Clients have to be started one after another: a second reset during the awaits below would
  // give this client a mix of module instances.
  vi.resetModules();
  await import('../src/i18n/testing');
  const { setPlatform } = await import('../src/platform/platform');
  const { model } = await import('../src/model/model');
  const { roomEngine } = await import('../src/session/connection/room_engine');
  const { persistedStay } = await import('../src/session/persistence/persisted_stay');
  const { openRoomScreen } = await import('../src/session/room_screen');
  const { roomTexts } = await import('../src/session/testing');
  const { runVoiceWorkersInline } = await import('../src/media/testing');
  setPlatform(nodePlatform(service));
  runVoiceWorkersInline(openUdp);
  openRoomScreen();
  model.ownNickname = nickname;
  model.installId = `phone of ${nickname}`;
  return {
    roomEngine,
    mic: await import('../src/session/mic/mic_requests'),
    typing: await import('../src/session/members/typing'),
    warnings: await import('../src/session/members/warnings'),
    moderation: await import('../src/session/members/moderation'),
    publicMessages: await import('../src/session/chat/public_messages'),
    conversations: (await import('../src/session/chat/conversations')).conversations,
    outbox: await import('../src/session/chat/outbox'),
    door: await import('../src/session/room/door'),
    model,
    /** Enters the room, or returns to it after a disconnect. */
    async enter(roomNumber: string) {
      model.room.number = roomNumber;
      await persistedStay.begin();
      const { kind } = await roomEngine.returnToRoom(model.ownNameId, nickname, roomNumber);
      return kind;
    },
    // Sorted, so the result doesn't depend on the order in which people entered.
    members: () => model.room.members.all.map((member) => member.nickname).sort(),
    lines: roomTexts,
  };
}
