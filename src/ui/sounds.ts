import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';

const IM = 'waves/im.wav';
const ADD = 'waves/add.wav';
const DEL = 'waves/del.wav';
const DING = 'waves/ding.mp3';
const ONLINE = 'waves/online.wav';

const SOUNDS: ReadonlyMap<string, string> = new Map([
  ...named(IM, 'newchat', 'private', 'pm', 'im'),
  ...named(ADD, 'add', 'join', 'online', 'mic_start', 'start'),
  ...named(DEL, 'del', 'leave', 'mic_stop', 'stop'),
  ...named(DING, 'gift', 'send_gift', 'receive_gift', 'door', 'doorbell', 'notice', 'ding'),
  ...named('waves/call_start.wav', 'call_start'),
  ...named('waves/call_end.wav', 'call_end'),
  ...named('waves/call_ring.wav', 'call_ring'),
  ...named('waves/call_bussy.wav', 'call_bussy', 'call_busy', 'error'),
]);

function named(sound: string, ...names: string[]): [string, string][] {
  return names.map((name) => [name, sound]);
}

const MIN_GAP_MS = 180;
const lastSoundAt = new Map<string, number>();

/**
 * Plays one of the app's short sounds, unless the same sound has just been played. Never rejects,
 * because callers don't await it. Callers must check whether the user wants sounds.
 */
export async function playSound(name: string): Promise<void> {
  const sound = SOUNDS.get(name.trim().toLowerCase()) ?? ONLINE;
  const sinceLast = timeSince(platform.clock, lastSoundAt.get(sound) ?? Number.NEGATIVE_INFINITY);
  if (sinceLast < MIN_GAP_MS) return;
  lastSoundAt.set(sound, platform.clock.now());
  const { phone } = platform;
  await phone
    .playSound(sound, 1)
    .catch(() => phone.playSound(ONLINE, 0.85))
    .catch(() => {});
}
