/*
 * Offers smiles by group or from the recent list and edits the message field directly, as the
 * keyboard would. Each edit changes the text area first and then copies its value to the
 * `composer`, so the two agree. A picked smile is also reported to the composer and to
 * `recentSmiles`, which saves it on the device. What the grid shows depends on the chosen tab and
 * on the groups that the user may use.
 */
import backspace from '@material-symbols/svg-400/rounded/backspace.svg';
import celebration from '@material-symbols/svg-400/rounded/celebration.svg';
import cup from '@material-symbols/svg-400/rounded/coffee.svg';
import heart from '@material-symbols/svg-400/rounded/favorite.svg';
import face from '@material-symbols/svg-400/rounded/mood.svg';
import clock from '@material-symbols/svg-400/rounded/schedule.svg';
import star from '@material-symbols/svg-400/rounded/star.svg';
import hand from '@material-symbols/svg-400/rounded/waving_hand.svg';
import { observer } from 'mobx-react-lite';
import { type RefObject, useEffect, useState } from 'react';
import { smileName } from '../../../../i18n/smile_names/smile_names';
import { tr } from '../../../../i18n/translations';
import { platform } from '../../../../platform/platform';
import { canUseSmileGroup } from '../../../../session/members/rights';
import { smilePath } from '../../../../text/smiles';
import { AdaptiveImage } from '../../../../ui/adaptive_image';
import { Icon } from '../../../../ui/icon';
import { useRoom } from '../../room_context';
import { deleteBackward, insertSmile, scrollToCursor } from './field_editing';
import { recentSmiles } from './recent_smiles';
import { groupOf, SMILE_GROUPS, type SmileGroup, smilesOf } from './smile_groups';
import styles from './smile_panel.module.css';

/**
 * Typed by `SmileGroup`, so a group added to `SMILE_GROUPS` without an icon here doesn't compile.
 */
const GROUP_ICONS: Readonly<Record<SmileGroup, string>> = {
  1: face,
  2: hand,
  3: heart,
  4: cup,
  5: celebration,
  6: star,
};

interface SmilePanelProps {
  /** The text field into which smiles are inserted. */
  readonly field: RefObject<HTMLTextAreaElement | null>;
}

/** The panel for picking smiles, shown instead of the keyboard. */
export const SmilePanel = observer(({ field }: SmilePanelProps) => {
  const { composer } = useRoom();
  // `InputBar` unmounts the panel when it closes, so each opening starts at group 1, even if that
  // group can't be used.
  const [tab, setTab] = useState<SmileGroup | 'recent'>(1);
  // `void` discards the promise, because React accepts just a cleanup function or nothing from an
  // effect.
  useEffect(() => void recentSmiles.load(), []);
  useEffect(() => {
    const { current: textArea } = field;
    if (!textArea) return;
    // Buttons that reappear beside the field make its text wrap differently, which can move the
    // cursor out of view.
    const resizeObserver = new ResizeObserver(() => scrollToCursor(textArea));
    // The observer also reports once when it starts observing, so the cursor is scrolled into view
    // when the panel opens.
    resizeObserver.observe(textArea);
    return () => resizeObserver.disconnect();
  }, [field]);

  // Runs a change on the text area and then passes the result on. The order matters:
  // `MessageField` writes `composer.text` back to the field whenever they differ. Here it finds
  // them equal and doesn't assign the value again, which could move the cursor.
  const edit = (change: (field: HTMLTextAreaElement) => void) => {
    if (!field.current) return;
    change(field.current);
    composer.text = field.current.value;
    platform.phone.selectionClick();
  };
  // On the recent tab, the picked smile jumps to the front of the grid at once, because `remember`
  // replaces the list that the grid is drawn from.
  const pick = (smile: number) => {
    edit((textArea) => insertSmile(textArea, smile));
    composer.rememberPickedSmile(smile);
    recentSmiles.remember(smile);
  };
  const smiles = tab === 'recent' ? recentSmiles.smiles : smilesOf(tab);
  // The recent list can contain smiles of groups that can't be used in this room. They are hidden
  // here but stay stored. Smile 60, for example, belongs to group 2, since 60 / 48 is rounded up,
  // and disappears while group 2 is unavailable. The text for an empty tab and the clear button go
  // by this filtered list.
  const usableSmiles = smiles.filter((smile) => canUseSmileGroup(groupOf(smile)));
  return (
    <section aria-label={tr('emoji_classic_hint')} className={styles.panel}>
      <div className={styles.tabs}>
        <button
          aria-label={tr('emoji_recent_tab')}
          aria-pressed={tab === 'recent'}
          onClick={() => setTab('recent')}
          type="button"
        >
          <Icon src={clock} />
        </button>
        {SMILE_GROUPS.map((group) => (
          <button
            aria-label={tr('emoji_classic_group_title', { idx: group })}
            aria-pressed={tab === group}
            disabled={!canUseSmileGroup(group)}
            key={group}
            onClick={() => setTab(group)}
            type="button"
          >
            <Icon src={GROUP_ICONS[group]} />
          </button>
        ))}
        <button aria-label={tr('delete')} onClick={() => edit(deleteBackward)} type="button">
          <Icon src={backspace} />
        </button>
      </div>
      <div className={styles.content} key={tab}>
        {usableSmiles.length === 0 && (
          <p>{tr(tab === 'recent' ? 'recent_usage_empty' : 'emoji_group_empty')}</p>
        )}
        <div className={styles.grid}>
          {usableSmiles.map((smile) => (
            <button
              aria-label={smileName(smile) || `:${smile}.`}
              key={smile}
              onClick={() => pick(smile)}
              type="button"
            >
              <AdaptiveImage
                fallback="🙂"
                fit="contain"
                height={32}
                isLazy
                sources={[`/${smilePath(smile)}`]}
                width={32}
              />
            </button>
          ))}
        </div>
        {tab === 'recent' && usableSmiles.length > 0 && (
          <button className={styles.clear} onClick={() => recentSmiles.clear()} type="button">
            {tr('emoji_recent_clear')}
          </button>
        )}
      </div>
    </section>
  );
});
