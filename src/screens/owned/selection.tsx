/*
 * Draws the bar for a selection in an `OwnedList`: the count, and buttons to select everything
 * visible, cancel or delete. The selection itself lives in the list, so the bar holds no state and
 * follows the list as an observer.
 */
import cancel from '@material-symbols/svg-400/rounded/close.svg';
import remove from '@material-symbols/svg-400/rounded/delete.svg';
import selectAll from '@material-symbols/svg-400/rounded/select_all.svg';
import { observer } from 'mobx-react-lite';
import type { OwnedList } from '../../account/owned/owned_list';
import { tr } from '../../i18n/translations';
import { IconButton } from '../../ui/icon_button';
import styles from './selection.module.css';

/**
 * An id is all that the bar needs from an item, so it works for any kind of owned list.
 */
interface SelectionProps<Item extends { readonly id: string }> {
  readonly list: OwnedList<Item>;
  /**
   * Selecting all takes the ids from here, so items hidden by a search aren't added.
   */
  readonly visibleItems: readonly Item[];
  /**
   * Gets a new array of the selected ids, which stays the same if the selection changes later. The
   * bar neither asks for confirmation nor clears the selection; both are up to the caller.
   */
  readonly onDelete: (ids: readonly string[]) => void;
}

/** Shows the number of selected items, and the actions for them. */
export const SelectionBar = observer(
  <Item extends { readonly id: string }>({
    list,
    visibleItems,
    onDelete,
  }: SelectionProps<Item>) => (
    <div className={styles.selection}>
      <strong>{tr('owned_selected', { count: list.selected.size })}</strong>
      <IconButton
        icon={selectAll}
        label={tr('owned_select_all')}
        onClick={() => list.select(visibleItems.map(({ id }) => id))}
      />
      <IconButton icon={cancel} label={tr('cancel')} onClick={() => list.deselect(list.selected)} />
      <IconButton
        className={styles.delete}
        icon={remove}
        label={tr('delete')}
        onClick={() => onDelete([...list.selected])}
      />
    </div>
  ),
);
