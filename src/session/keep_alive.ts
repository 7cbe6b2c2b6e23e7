import { DEFAULT_BOX } from '../platform/boxes';
import { platform } from '../platform/platform';

export interface RoomNotice {
  readonly roomNumber: string;
  readonly roomName: string;
  readonly body: string;
  /** The address of the room's picture, "" without one. */
  readonly roomImage: string;
}

interface MediaState {
  readonly micActive: boolean;
  readonly cameraActive: boolean;
}

/** Set once the phone has opened its question about the app's battery use. */
const BATTERY_ASKED = 'kestro_battery_optimization_prompt_v1';

const SILENT: MediaState = { micActive: false, cameraActive: false };
let mediaState = SILENT;

/** The device's answer; a device without the service, or one that fails, answers no. */
async function ask(method: string, args?: Readonly<Record<string, string | boolean>>) {
  try {
    return (await platform.keepAlive.call(method, args)) === true;
  } catch {
    return false;
  }
}

/** The phone's service that keeps the current room connected while the app is in the background. */
export const keepAlive = {
  /** Starts the service, or gives a running one the current texts. */
  start({ roomNumber, roomName, body, roomImage }: RoomNotice): Promise<boolean> {
    return ask('start', {
      roomNo: roomNumber.trim(),
      roomName: roomName.trim(),
      body: body.trim(),
      roomImage: roomImage.trim(),
    });
  },

  async stop(): Promise<void> {
    mediaState = SILENT;
    await ask('stop');
  },

  /** Says which of the user's devices are live; what is not given stays as it was. */
  async setMediaState(change: Partial<MediaState>): Promise<void> {
    mediaState = { ...mediaState, ...change };
    await ask('setMediaState', { ...mediaState });
  },

  clearMediaState(): Promise<void> {
    return keepAlive.setMediaState(SILENT);
  },

  isIgnoringBatteryOptimizations(): Promise<boolean> {
    return ask('isIgnoringBatteryOptimizations');
  },

  /** True when the system's question was opened, whatever the user answers. */
  requestIgnoreBatteryOptimizations(): Promise<boolean> {
    return ask('requestIgnoreBatteryOptimizations');
  },

  /** Asks that the phone lets the app run in the background, unless it has asked before. */
  async requestProtectionOnce(): Promise<void> {
    if (await keepAlive.isIgnoringBatteryOptimizations()) return;
    const box = await platform.boxes.open(DEFAULT_BOX);
    if (box.read(BATTERY_ASKED) === true) return;
    if (await keepAlive.requestIgnoreBatteryOptimizations()) {
      await box.write(BATTERY_ASKED, true);
    }
  },

  /** False where there are no such settings to open. */
  async openBatteryOptimizationSettings(): Promise<boolean> {
    try {
      await platform.keepAlive.call('openBatteryOptimizationSettings');
      return true;
    } catch {
      return false;
    }
  },
};
