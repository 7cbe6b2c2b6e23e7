/*
 * Lists the names, rooms or roots that the user owns, with the time left and buttons to manage or
 * renew each. `kind` steers everything: which entitlements are read, the title and icon, the page
 * behind the buttons and the product to renew. The text for an empty list is handed to
 * AccountDataGate, but the rows are drawn outside it, so they don't depend on what the gate shows.
 * The helpers below work out an item's title, its remaining time and whether renewal is offered.
 */
import add from '@material-symbols/svg-400/rounded/add.svg';
import renew from '@material-symbols/svg-400/rounded/autorenew.svg';
import { observer } from 'mobx-react-lite';
import { account } from '../../../account/account';
import type { Entitlements, OwnedItem } from '../../../account/entitlements';
import { RENEWAL_REMINDER_DAYS } from '../../../account/owned/expiry';
import { dirAndLang } from '../../../i18n/direction';
import { directoryNameOf } from '../../../i18n/room_names';
import { tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { listKey } from '../../../ui/list_key';
import { navigation } from '../../../ui/navigation';
import { openRoomOwner } from '../../room_owner/managed_room';
import { openStore } from '../../store/open_store';
import { AccountDataGate } from './account_data_gate';
import { sectionIcon } from './sections';
import styles from './sections.module.css';

type OwnedKind = 'names' | 'rooms' | 'roots';

/** The user's names, rooms or roots, with their remaining time. */
export const OwnedSection = observer(({ kind }: { kind: OwnedKind }) => {
  // Undefined means that the list hasn't arrived, an empty array that the user owns nothing. The
  // checks for `length === 0` hold for the latter alone, so "no items" can't show too early. The
  // heading follows the same rule: no number at first, then (0), as an empty array is truthy.
  const items = account.entitlements?.[kind];
  return (
    <div className={styles.section}>
      <div className={styles.head}>
        <Icon src={sectionIcon(kind)} />
        <h2>
          {tr(`panel_${kind}`)} {items && `(${items.length})`}
        </h2>
        <button onClick={() => navigation.open(PAGES[kind])} type="button">
          {tr('panel_manage_all')}
        </button>
      </div>
      <AccountDataGate>
        {items?.length === 0 && <p className={styles.empty}>{tr('panel_no_items')}</p>}
        {items?.length === 0 && kind === 'names' && (
          <button
            className={styles.action}
            onClick={() => navigation.open(PAGES.names)}
            type="button"
          >
            <Icon size={20} src={add} />
            {tr('names_add')}
          </button>
        )}
      </AccountDataGate>
      <ul className={styles.rows}>
        {items?.map((item, index) => (
          <li className={styles.row} key={listKey(item, index)}>
            <Icon src={sectionIcon(kind)} />
            <div className={styles.text}>
              <strong {...dirAndLang(titleOf(item))}>{titleOf(item)}</strong>
              <RemainingTime item={item} kind={kind} />
            </div>
            {isRenewalDue(item) && item.id && (
              <IconButton
                icon={renew}
                label={tr('panel_renew')}
                size={22}
                onClick={() => openStore(PRODUCTS[kind], { id: item.id, title: titleOf(item) })}
              />
            )}
            <button onClick={() => manage(kind, item)} type="button">
              {tr('panel_manage')}
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
});

/**
 * Both maps have one entry for each OwnedKind: the page that manages the whole list, and the
 * product kind under which the store renews an item.
 */
const PAGES = { names: '/MyNamesScr', rooms: '/MyRoomsScr', roots: '/MyRootsScr' } as const;
const PRODUCTS = { names: 'name', rooms: 'room', roots: 'root' } as const;

/**
 * An element of any of the three lists. The code tells a room from the others by its `number`
 * field.
 */
type Item = Entitlements[OwnedKind][number];

/** Servers may send a room's name in one language only, or just its number. */
function titleOf(item: Item): string {
  if (!('number' in item)) return item.title;
  // A directory name comes first. Without one, a title equal to the number counts as no title:
  // room 1234 titled "1234" gets the translated text with its number, while the title "Garden" is
  // shown as it is.
  const { number, title } = item;
  return directoryNameOf(number) || (title === number ? tr('rooms_number', { number }) : title);
}

/**
 * A room opens its own owner page under the title shown in the row, which replaces the server's
 * title because it comes after the spread. Names and roots open the page of their whole list.
 */
function manage(kind: OwnedKind, item: Item): void {
  if ('number' in item) openRoomOwner({ ...item, title: titleOf(item) });
  else navigation.open(PAGES[kind]);
}

function RemainingTime({ item, kind }: { item: OwnedItem; kind: OwnedKind }) {
  // The order of the checks matters. Expiry comes first, whatever `daysLeft` says, and null, which
  // means no end, is dealt with before the number is compared or put in a text.
  const { isExpired, daysLeft } = item;
  if (isExpired) {
    const text = tr(kind === 'names' ? 'panel_expired_name' : 'panel_expired');
    return <small data-tone="bad">{text}</small>;
  }
  if (daysLeft === null) return <small>{tr('panel_no_end')}</small>;
  if (isRenewalDue(item))
    return <small data-tone="soon">{tr('panel_ends_soon', { days: daysLeft })}</small>;
  return <small>{tr('panel_days_left', { days: daysLeft })}</small>;
}

/**
 * Decides both the "ends soon" tone and the renewal button, which also needs an item id. The limit
 * is included: if the reminder were set to 7 days, 7 would be due and 8 not. The null check is
 * needed because JavaScript counts null as 0 in `<=`, which would make endless items due.
 */
function isRenewalDue({ isExpired, daysLeft }: OwnedItem): boolean {
  return isExpired || (daysLeft !== null && daysLeft <= RENEWAL_REMINDER_DAYS);
}
