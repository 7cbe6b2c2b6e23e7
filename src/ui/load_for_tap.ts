import { tr } from '../i18n/translations';
import { MissingChunkError } from '../platform/retry';
import { pendingTasks } from './pending_tasks';
import { rememberScreen } from './remember_screen';
import { offerRestart } from './restart_prompt';
import { showFailure } from './snack_bars';

let latestTap = {};

/**
 * Loads a part of the app after a tap, and displays a loading indicator. If loading fails, informs
 * the user and resolves with undefined. Also resolves with undefined if in the meantime the user has
 * left the screen, or tapped something else that is loaded this way.
 */
export async function loadForTap<Part>(load: () => Promise<Part>): Promise<Part | undefined> {
  const tap = {};
  latestTap = tap;
  const isStillHere = rememberScreen();
  let loaded: Part | undefined;
  try {
    await pendingTasks.run(tap, async () => {
      loaded = await load();
    });
  } catch (error) {
    console.debug('[Loading]', error);
    if (error instanceof MissingChunkError) void offerRestart();
    else showFailure(tr('error'), tr('screen_failed'));
  }
  return tap === latestTap && isStillHere() ? loaded : undefined;
}
