/*
 * Lays out the page that lists owned items: a header with tools, a search field or selection bar,
 * a status line, the rows and a button to add an item. The query, the selection and the loading
 * state live in the OwnedList that the caller passes in; this page reads them as an observer and
 * sends user input back to the list. The caller also supplies the items to show and how to draw
 * each one. Only when there are none to show does Empty decide what the user sees instead.
 */
import { observer } from 'mobx-react-lite';
import { Fragment, type ReactNode, useRef } from 'react';
import { Virtualizer } from 'virtua';
import type { OwnedList } from '../../account/owned/owned_list';
import { tr } from '../../i18n/translations';
import { BackButton } from '../../ui/back_button';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { MainButton } from '../../ui/main_button';
import { RefreshButton } from '../../ui/refresh_button';
import { roomAccent } from '../../ui/room_accent';
import { useRefreshOnShow } from '../../ui/screen_visibility';
import { SearchField } from '../../ui/search_field';
import { useAutoRetry } from '../../ui/use_auto_retry';
import styles from './owned_page.module.css';
import { SelectionBar } from './selection';

/**
 * The label is also the React key in the header, so the tools of one page need different labels.
 */
interface Tool {
  readonly label: string;
  readonly icon: string;
  readonly run: () => void;
}

interface OwnedPageProps<Item extends { readonly id: string }> {
  readonly title: string;
  readonly searchLabel: string;
  readonly list: OwnedList<Item>;
  /**
   * What remains after the search, in display order. It may be empty while list.items is not, and
   * the page relies on that difference to recognise a search without results.
   */
  readonly visibleItems: readonly Item[];
  readonly renderItem: (item: Item) => ReactNode;
  /** The message shown if the account owns no items of this kind. */
  readonly empty: { readonly icon: string; readonly title: string; readonly text: string };
  readonly tools?: readonly Tool[];
  /** The button that adds an item. */
  readonly add: Tool;
  /** Shows two columns if the screen is wide enough. */
  readonly isGrid?: boolean;
  /** Explains which items are shown instead if the account's items could not be loaded. */
  readonly standInNote?: string;
  /** Says which items could not be loaded; "" if none are missing. */
  readonly missingNote?: string;
  /** Deletes the selected items. If this is missing, items can't be selected. */
  readonly onDelete?: (ids: readonly string[]) => void;
}

/** A page that lists the account's items of one kind. */
export const OwnedPage = observer(
  <Item extends { readonly id: string }>(props: OwnedPageProps<Item>) => {
    const { title, searchLabel, list, visibleItems, renderItem, empty, tools = [], add } = props;
    const { isGrid = false, standInNote, missingNote = '', onDelete } = props;
    // Shared by the scrolling element and the Virtualizer, which must watch that same element to
    // know which rows to render.
    const scroller = useRef<HTMLDivElement>(null);
    // follow returns a function that stops it again, and the arrow function passes this on to the
    // hook.
    useRefreshOnShow(() => list.follow(), list);
    // Uses the same flag as the status line, so retrying goes together with the message that the
    // list is outdated.
    useAutoRetry(list.isOutdated, () => list.refresh());
    return (
      <main aria-label={title} className={styles.screen} style={roomAccent()}>
        <header className={styles.bar}>
          <BackButton />
          <h1>{title}</h1>
          {tools.map(({ label, icon, run }) => (
            <IconButton icon={icon} key={label} label={label} onClick={run} />
          ))}
          <RefreshButton isBusy={list.isBusy} onClick={() => list.refresh()} />
        </header>
        <div className={styles.search}>
          {onDelete && list.selected.size > 0 ? (
            <SelectionBar list={list} onDelete={onDelete} visibleItems={visibleItems} />
          ) : (
            <SearchField
              label={searchLabel}
              onChange={(query) => list.search(query)}
              text={list.query}
            />
          )}
        </div>
        {(list.isOutdated || missingNote) && (
          <p className={styles.outdated} role="status">
            {list.isOutdated
              ? (list.showsFallbackItems && visibleItems.length > 0 && standInNote) ||
                tr('account_no_answer')
              : missingNote}
          </p>
        )}
        <div aria-busy={list.isBusy} className={styles.scroller} ref={scroller}>
          {visibleItems.length > 0 ? (
            <Virtualizer
              as="ul"
              data={rowsOf(visibleItems, isGrid ? 2 : 1)}
              item="li"
              scrollRef={scroller}
            >
              {(row) => (
                <div className={styles.row} data-grid={isGrid} key={row[0]?.id}>
                  {row.map((item) => (
                    <Fragment key={item.id}>{renderItem(item)}</Fragment>
                  ))}
                </div>
              )}
            </Virtualizer>
          ) : (
            <Empty
              {...empty}
              isBusy={list.isBusy}
              isSearch={list.items.length > 0}
              isUnknown={list.isOutdated || missingNote !== ''}
            />
          )}
        </div>
        <footer className={styles.footer}>
          <MainButton icon={add.icon} onClick={add.run}>
            {add.label}
          </MainButton>
        </footer>
      </main>
    );
  },
);

/**
 * Cuts the items into rows for the Virtualizer. Five items at length 2 give ceil(2.5) = 3 rows,
 * the last with one item, because slice stops at the end of the array. No row is ever empty, so
 * the first item's id can serve as the row's key.
 */
function rowsOf<Item>(items: readonly Item[], length: number): readonly (readonly Item[])[] {
  const count = Math.ceil(items.length / length);
  return Array.from({ length: count }, (_, i) => items.slice(i * length, (i + 1) * length));
}

interface EmptyProps {
  readonly icon: string;
  readonly title: string;
  readonly text: string;
  readonly isBusy: boolean;
  /**
   * True whenever the list has items at all: if none of them is visible, the search has hidden
   * them.
   */
  readonly isSearch: boolean;
  /**
   * True if the list is outdated or some items are missing, so that having no items proves
   * nothing.
   */
  readonly isUnknown: boolean;
}

/**
 * The order of the checks matters. A search without results is reported even during a refresh,
 * because the items are already known. Placeholders appear only while loading with nothing known
 * yet, and the message that the account owns nothing comes last, when no other explanation is
 * left.
 */
function Empty({ icon, title, text, isBusy, isSearch, isUnknown }: EmptyProps) {
  if (isSearch) return <p className={styles.empty}>{tr('owned_not_found')}</p>;
  if (isBusy) {
    return (
      <div className={styles.placeholders}>
        <span />
        <span />
        <span />
      </div>
    );
  }
  // The status line already tells the user about the failed load; saying here that there are no
  // items could be false.
  if (isUnknown) return null;
  return (
    <div className={styles.empty}>
      <Icon size={56} src={icon} />
      <strong>{title}</strong>
      <p>{text}</p>
    </div>
  );
}
