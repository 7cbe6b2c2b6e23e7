import cancel from '@material-symbols/svg-400/rounded/close.svg';
import remove from '@material-symbols/svg-400/rounded/delete.svg';
import selectAll from '@material-symbols/svg-400/rounded/select_all.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import type { OwnedList } from './owned_list';
import styles from './selection.module.css';

interface SelectionProps<Item extends { readonly id: string }> {
  readonly list: OwnedList<Item>;
  readonly shown: readonly Item[];
  readonly onDelete: (ids: readonly string[]) => void;
}

/** How many are selected, and what can be done with them. */
export const Selection = observer(
  <Item extends { readonly id: string }>({ list, shown, onDelete }: SelectionProps<Item>) => (
    <div className={styles.selection}>
      <strong>{tr('owned_selected', { count: list.selected.size })}</strong>
      <button
        aria-label={tr('owned_select_all')}
        onClick={() => list.select(shown.map(({ id }) => id))}
        type="button"
      >
        <Icon src={selectAll} />
      </button>
      <button aria-label={tr('cancel')} onClick={() => list.deselect(list.selected)} type="button">
        <Icon src={cancel} />
      </button>
      <button
        aria-label={tr('delete')}
        className={styles.delete}
        onClick={() => onDelete([...list.selected])}
        type="button"
      >
        <Icon src={remove} />
      </button>
    </div>
  ),
);
