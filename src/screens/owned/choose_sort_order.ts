/*
 * Builds one menu entry for each order, gives the page's current order the checked radio icon, and
 * passes the tapped one to the page's own sort.
 */
import chosen from '@material-symbols/svg-400/rounded/radio_button_checked.svg';
import other from '@material-symbols/svg-400/rounded/radio_button_unchecked.svg';
import { tr } from '../../i18n/translations';
import { showMenu } from '../../ui/menu/menu';

interface SortedPage<Order> {
  readonly order: Order;
  sort(order: Order): void | Promise<void>;
}

/** Lets the user choose how a page of owned items is sorted. */
export function chooseSortOrder<Order extends string>(
  page: SortedPage<Order>,
  orders: readonly Order[],
  labelOf: (order: Order) => string,
): void {
  // The checked icon is picked while the entries are built, so it shows the order at opening time.
  void showMenu({
    label: tr('owned_sort'),
    header: tr('owned_sort'),
    entries: orders.map((order) => ({
      label: labelOf(order),
      icon: order === page.order ? chosen : other,
      run: () => page.sort(order),
    })),
  });
}
