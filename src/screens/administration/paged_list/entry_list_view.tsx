import { observer } from 'mobx-react-lite';
import { memo, type ReactNode, type RefObject, useDeferredValue, useEffect, useRef } from 'react';
import { Virtualizer, type VirtualizerHandle } from 'virtua';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { LoadFailure } from '../../../ui/load_failure';
import { Loading } from '../../../ui/loading';
import { Note } from '../../../ui/note';
import { SearchField } from '../../../ui/search_field';
import type { EntryGroup, EntryList } from './entry_list';
import styles from './entry_list_view.module.css';

interface EntryListViewProps<Entry> {
  readonly list: EntryList<Entry>;
  readonly label: string;
  readonly searchLabel: string;
  /** The message shown while the list has no entries. */
  readonly empty: {
    readonly icon: string;
    readonly title: string;
    readonly note?: string | undefined;
    /** The message shown if a search finds nothing. */
    readonly noneFound?: string;
  };
  /** Renders an entry. Must not set a `key`, so that React can reuse the card for another entry. */
  readonly children: (entry: Entry) => ReactNode;
  /** A button shown next to the search field. */
  readonly button?: ReactNode;
  /** The filter controls, shown above the entries. */
  readonly filterControls?: ReactNode;
  /** Whether an entry matches the selected filter. By default, all entries are shown. */
  readonly filter?: (entry: Entry) => boolean;
  /** General information about the entries. */
  readonly note?: string | undefined;
}

/** A searchable list on the administration screens. Only the visible entries are rendered. */
export const EntryListView = observer(
  <Entry,>({
    list,
    label,
    searchLabel,
    button,
    filterControls,
    filter,
    note,
    ...rest
  }: EntryListViewProps<Entry>) => {
    const virtualizer = useRef<VirtualizerHandle>(null);
    useEffect(() => list.follow(), [list]);
    // Deferred, so that rendering the results doesn't delay the letters that the user types.
    const shownMatches = useDeferredValue(list.matches);
    return (
      <div className={styles.panel}>
        <div className={styles.tools}>
          <SearchField
            label={searchLabel}
            onChange={(text) => {
              list.query = text;
              // Only scroll if necessary, because scrolling causes a layout on every keystroke.
              if (virtualizer.current?.scrollOffset) virtualizer.current.scrollTo(0);
            }}
            text={list.query}
          />
          {button}
        </div>
        {filterControls}
        {note && (
          <div className={styles.note}>
            <Note>{note}</Note>
          </div>
        )}
        <OutdatedNotice list={list} />
        <Entries
          renderEntry={rest.children}
          virtualizer={virtualizer}
          empty={rest.empty}
          shownMatches={shownMatches}
          label={label}
          list={list}
          filter={filter}
        />
      </div>
    );
  },
);

interface EntriesProps<Entry>
  extends Pick<EntryListViewProps<Entry>, 'list' | 'label' | 'empty' | 'filter'> {
  readonly shownMatches: readonly Entry[];
  readonly renderEntry: (entry: Entry) => ReactNode;
  readonly virtualizer: RefObject<VirtualizerHandle | null>;
}

const Entries = observer(
  <Entry,>({
    list,
    label,
    empty,
    filter,
    shownMatches,
    renderEntry,
    virtualizer,
  }: EntriesProps<Entry>) => {
    const scroller = useRef<HTMLDivElement>(null);
    const entries = filter ? shownMatches.filter(filter) : shownMatches;
    const isLoaded = list.entries.length > 0 || (!list.isReading && !list.failure);
    const isSearch = list.query.trim() !== '';
    const { groups } = list.source;
    const visible = groups && isLoaded ? withHeadings(entries, groups, isSearch) : entries;
    // Null stands for the placeholder at the end, which loads the next page when it is rendered.
    const rows = list.hasNext ? [...visible, null] : visible;
    return (
      <section aria-label={label} className={styles.scroller} ref={scroller}>
        {rows.length > 0 ? (
          <Virtualizer
            as="ul"
            data={rows}
            item="li"
            itemSize={84}
            ref={virtualizer}
            scrollRef={scroller}
          >
            {(entry) => (
              <div className={styles.row}>
                {entry === null && <NextPage list={list} />}
                {entry instanceof Heading && <HeadingRow heading={entry} />}
                {entry !== null && !(entry instanceof Heading) && (
                  <Row renderEntry={renderEntry} entry={entry} />
                )}
              </div>
            )}
          </Virtualizer>
        ) : (
          <NoEntries empty={empty} shownMatches={shownMatches} list={list} />
        )}
      </section>
    );
  },
);

class Heading {
  constructor(
    readonly title: TranslationKey,
    readonly count: number,
    readonly none?: TranslationKey,
  ) {}
}

/** Arranges the entries under the headings of their groups. During a search, empty groups are left out. */
function withHeadings<Entry>(
  entries: readonly Entry[],
  groups: readonly EntryGroup<Entry>[],
  isSearch: boolean,
): readonly (Entry | Heading)[] {
  return groups.flatMap(({ title, none, has }) => {
    const members = has ? entries.filter(has) : entries;
    if (members.length > 0) return [new Heading(title, members.length), ...members];
    return isSearch || !none ? [] : new Heading(title, 0, none);
  });
}

function HeadingRow({ heading: { title, count, none } }: { readonly heading: Heading }) {
  return (
    <div className={styles.heading}>
      <h2>{`${tr(title)} (${count})`}</h2>
      {none && <p>{tr(none)}</p>}
    </div>
  );
}

interface RowProps<Entry> {
  readonly entry: Entry;
  readonly renderEntry: (entry: Entry) => ReactNode;
}

/** Memoized, since most entries stay the same while the user types. */
const Row = memo(<Entry,>({ entry, renderEntry }: RowProps<Entry>) => renderEntry(entry)) as <
  Entry,
>(
  props: RowProps<Entry>,
) => ReactNode;

/** Explains why the list isn't up to date, and lets the user reload it. */
const OutdatedNotice = observer(<Entry,>({ list }: { readonly list: EntryList<Entry> }) => {
  const refresh = () => void list.refresh();
  if (list.failure) return <LoadFailure onRetry={refresh} errorMessage={list.failure} />;
  if (!list.isOutdated) return null;
  return (
    <div className={styles.outdated} role="status">
      <span>{tr('administration_list_changed')}</span>
      <button disabled={list.isReading} onClick={refresh} type="button">
        {tr('refresh')}
      </button>
    </div>
  );
});

const NextPage = observer(<Entry,>({ list }: { readonly list: EntryList<Entry> }) => {
  const { entries } = list;
  // Loads one page after another for as long as the placeholder is visible.
  useEffect(() => void list.readNextPage(), [list, entries]);
  return <div aria-busy="true" className={styles.next} />;
});

interface NoEntriesProps<Entry> {
  readonly list: EntryList<Entry>;
  readonly shownMatches: readonly Entry[];
  readonly empty: EntryListViewProps<Entry>['empty'];
}

const NoEntries = observer(<Entry,>({ list, shownMatches, empty }: NoEntriesProps<Entry>) => {
  // Show nothing yet, because new results are about to be rendered.
  if (shownMatches !== list.matches) return null;
  if (list.entries.length > 0) {
    return <p className={styles.none}>{empty.noneFound ?? tr('administration_nothing_found')}</p>;
  }
  if (list.isReading) return <Loading />;
  if (list.failure) return null;
  return (
    <div className={styles.none}>
      <Icon size={44} src={empty.icon} />
      <strong>{empty.title}</strong>
      {empty.note && <span>{empty.note}</span>}
    </div>
  );
});
