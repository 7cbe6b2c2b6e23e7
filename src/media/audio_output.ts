import type { OutputRoute } from '../platform/live_sound';
import { platform } from '../platform/platform';

async function switchTo(route: OutputRoute): Promise<boolean> {
  const isThere = await platform.liveSound.routeTo(route);
  if (isThere) audioOutput.preferredRoute = route;
  return isThere;
}

/**
 * Where the voices of the others come out. Until the user chooses, the phone decides. A switch is
 * false, and changes nothing, where the device or the browser has no such output.
 */
export const audioOutput = {
  preferredRoute: 'default' as OutputRoute | 'default',
  switchToSpeaker: () => switchTo('speaker'),
  switchToReceiver: () => switchTo('receiver'),
  switchToBluetooth: () => switchTo('bluetooth'),
};
