import { tr } from '../i18n/translations';
import { GonePart } from '../platform/patiently';
import { offerNewStart } from './new_start';
import { showFailure } from './snack_bars';
import { underWay } from './under_way';
import { whereabouts } from './whereabouts';

let newest = {};

/**
 * Loads a part of the app that the user has tapped for, who sees that it is on its way. Undefined when
 * the network doesn't deliver it, which the user has been told, and when they have tapped for something
 * else or gone elsewhere meanwhile.
 */
export async function loadForTap<Part>(load: () => Promise<Part>): Promise<Part | undefined> {
  const tap = {};
  newest = tap;
  const isStillHere = whereabouts();
  let part: Part | undefined;
  try {
    await underWay.run(tap, async () => {
      part = await load();
    });
  } catch (error) {
    console.debug('[Loading]', error);
    if (error instanceof GonePart) void offerNewStart();
    else showFailure(tr('error'), tr('screen_failed'));
  }
  return tap === newest && isStillHere() ? part : undefined;
}
