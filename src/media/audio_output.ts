import type { OutputRoute } from '../platform/live_sound';
import { platform } from '../platform/platform';

/** Where the voices of the others come out. */
export const audioOutput = {
  /** Until the user chooses, the phone decides. */
  preferredRoute: 'default' as OutputRoute | 'default',

  /** False, and changes nothing, where the device or the browser has no such output. */
  async switchTo(route: OutputRoute): Promise<boolean> {
    const isThere = await platform.liveSound.routeTo(route);
    if (isThere) audioOutput.preferredRoute = route;
    return isThere;
  },
};
