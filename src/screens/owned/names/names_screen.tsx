/*
 * Shows the account's names as tiles inside OwnedPage and connects them to one OwnNames object.
 * That object holds the list, the selection, the pins and the sort order; the observer components
 * read from it and render again when it changes. Taps, long presses and buttons call it directly
 * or through the menu helpers. Each tile ends with a detail that depends on how close the name is
 * to its end date.
 */
import add from '@material-symbols/svg-400/rounded/add.svg';
import uses from '@material-symbols/svg-400/rounded/bar_chart.svg';
import error from '@material-symbols/svg-400/rounded/error.svg';
import calendar from '@material-symbols/svg-400/rounded/event.svg';
import history from '@material-symbols/svg-400/rounded/history.svg';
import person from '@material-symbols/svg-400/rounded/person.svg';
import clock from '@material-symbols/svg-400/rounded/schedule.svg';
import sort from '@material-symbols/svg-400/rounded/swap_vert.svg';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { ageText, daysLeft, isExpired, isRenewalDue } from '../../../account/owned/expiry';
import type { OwnName } from '../../../account/owned/own_name';
import { NAME_ORDERS, OwnNames } from '../../../account/owned/own_names';
import { tr } from '../../../i18n/translations';
import { platform } from '../../../platform/platform';
import { firstLetterOf } from '../../../text/first_letter';
import { chooseSortOrder } from '../choose_sort_order';
import { OwnedPage } from '../owned_page';
import { Tile, TileDetail } from '../tile';
import { askToDelete, createName, showNameMenu } from './name_menu';

/** Lists the protected names that the account owns. */
export const NamesScreen = observer(() => {
  // The initialiser runs once per mounted screen, so the search and the selection stay in the same
  // object from one render to the next.
  const [names] = useState(() => new OwnNames());
  return (
    <OwnedPage
      add={{ label: tr('names_add'), icon: add, run: () => createName(names) }}
      renderItem={(name) => <NameTile name={name} names={names} />}
      empty={{ icon: person, title: tr('names_none'), text: tr('names_none_hint') }}
      list={names.list}
      searchLabel={tr('names_search')}
      onDelete={(ids) => askToDelete(names, ids)}
      visibleItems={names.visibleNames}
      title={tr('names_title')}
      tools={[
        {
          label: tr('owned_sort'),
          icon: sort,
          // OwnNames has the order and the sort method that the menu needs, so it is passed as the
          // page itself. An order such as "az" is labelled by names_order_az.
          run: () => chooseSortOrder(names, NAME_ORDERS, (order) => tr(`names_order_${order}`)),
        },
      ]}
    />
  );
});

const NameTile = observer(({ name, names }: { name: OwnName; names: OwnNames }) => {
  const { id, nickname, createdAt } = name;
  // One selected name is enough to change what a tap does on all tiles: it then toggles the name
  // instead of opening the menu. A long press toggles in either state, which is how a selection
  // can start.
  const isSelecting = names.list.selected.size > 0;
  const isDefault = id === names.defaultId;
  return (
    <Tile
      badge={<span data-first={isDefault || undefined}>{firstLetterOf(nickname)}</span>}
      isPinned={names.list.pinned.has(id)}
      isWaiting={names.isPending(name)}
      isSelected={names.list.selected.has(id)}
      labels={isDefault ? [tr('names_default')] : []}
      onLongPress={() => names.list.toggle(name)}
      onMore={(at) => showNameMenu(names, name, at)}
      onTap={(at) => (isSelecting ? names.list.toggle(name) : showNameMenu(names, name, at))}
      title={nickname}
    >
      {createdAt && <TileDetail icon={history} text={ageText(createdAt)} />}
      <TileDetail icon={uses} text={tr('names_uses', { count: name.uses })} />
      <ExpiryDetail name={name} />
    </Tile>
  );
});

/** How long the server reserves an expired name for its owner before others can take it. */
const GRACE_DAYS = 7;

/**
 * The expired case is tested before the renewal, so a name gets at most one of the three details.
 */
function ExpiryDetail({ name }: { name: OwnName }) {
  const { endsAt } = name;
  // A name without an end date gets no detail about expiry.
  if (!endsAt) return null;
  if (isExpired(endsAt)) {
    const sinceMs = platform.clock.now() - endsAt.getTime();
    // Counts whole days since the end: after two and a half days it is 7 - 2 = 5, and during the
    // first day still 7. After eight days 7 - 8 would be -1, so the lower limit makes it 0.
    const days = Math.max(GRACE_DAYS - Math.floor(sinceMs / 86_400_000), 0);
    return <TileDetail icon={error} text={tr('names_over_kept', { days })} tone="bad" />;
  }
  const days = daysLeft(endsAt);
  if (isRenewalDue(endsAt))
    return <TileDetail icon={clock} text={tr('names_soon_over', { days })} tone="soon" />;
  return <TileDetail icon={calendar} text={tr('owned_days_left', { days })} tone="good" />;
}
