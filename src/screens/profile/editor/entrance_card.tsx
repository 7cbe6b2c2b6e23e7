/*
 * Offers the entrance effects as a row of toggle buttons, at most one of them pressed, to tiers
 * that may choose one. A tap hands the new value to `editor.edit`, and the pressed state follows
 * from the editor's profile, so the card keeps no state of its own.
 */
import celebration from '@material-symbols/svg-400/rounded/celebration.svg';
import { observer } from 'mobx-react-lite';
import { type TranslationKey, tr } from '../../../i18n/translations';
import styles from './facts_form.module.css';
import type { ProfileEditor } from './profile_editor';
import { Section } from './section';
import { canChooseEntrance } from './tier_rights';

/** The entrance effects, with the names under which the service stores them. */
const ENTRANCES: readonly (readonly [string, TranslationKey])[] = [
  ['car', 'entrance_car'],
  ['dragon', 'entrance_dragon'],
  ['fireworks', 'entrance_fireworks'],
  ['butterfly', 'entrance_butterfly'],
  ['sparkles', 'entrance_sparkles'],
];

/** Lets the user choose the effect that announces them in a room. */
export const EntranceCard = observer(({ editor }: { readonly editor: ProfileEditor }) => {
  const { tier, entranceEffect } = editor.profile;
  // Other tiers see no card at all, rather than disabled buttons.
  if (!canChooseEntrance(tier)) return null;
  return (
    <Section icon={celebration} title={tr('edit_profile_entry_fx_title')}>
      <div className={styles.buttons}>
        {ENTRANCES.map(([effect, label]) => {
          // Tapping the pressed effect clears it. With "car" stored, a tap on the car stores an
          // empty string, and a tap on the dragon stores "dragon". A stored name that isn't in the
          // list leaves all buttons unpressed.
          const isChosen = effect === entranceEffect;
          return (
            <button
              aria-pressed={isChosen}
              key={effect}
              onClick={() => editor.edit({ entranceEffect: isChosen ? '' : effect })}
              type="button"
            >
              {tr(label)}
            </button>
          );
        })}
      </div>
      <p className={styles.note}>{tr('edit_profile_entry_fx_hint')}</p>
    </Section>
  );
});
