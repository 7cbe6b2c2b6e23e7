import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { tr } from '../i18n/translations';
import styles from './load_for_tap.module.css';
import { LoadingLines } from './loading';
import { showFailure } from './snack_bars';
import { whereabouts } from './whereabouts';

const taps = observable({ waiting: 0 });
let newest = {};

/**
 * Loads a part of the app that the user has tapped for, who sees at once that it is on its way.
 * Undefined when the network doesn't deliver it, which the user has been told, and when they have
 * tapped for something else or gone elsewhere meanwhile.
 */
export async function loadForTap<Part>(load: () => Promise<Part>): Promise<Part | undefined> {
  const tap = {};
  newest = tap;
  const isStillHere = whereabouts();
  taps.waiting += 1;
  try {
    const part = await load();
    return tap === newest && isStillHere() ? part : undefined;
  } catch (error) {
    console.debug('[Loading]', error);
    showFailure(tr('error'), tr('screen_failed'));
    return undefined;
  } finally {
    runInAction(() => {
      taps.waiting -= 1;
    });
  }
}

/** Shows over everything that a tap is being answered. */
export const TapAnswer = observer(
  () =>
    taps.waiting > 0 && (
      <div aria-busy="true" className={styles.answer}>
        <LoadingLines />
      </div>
    ),
);
