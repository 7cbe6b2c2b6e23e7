/*
 * Shows one tab per product kind below a banner with the user's coins. The shared store object
 * holds the section, products, orders and renewal target; tabs, swipes and the cancel button of a
 * renewal all change the section through store.selectSection. Each tab's Section lists the
 * products that fit the renewal target first, then recent orders, then the other products. Without
 * a signed-in user, a request to sign in takes its place.
 */
import { Tabs } from '@base-ui/react/tabs';
import walletIcon from '@material-symbols/svg-400/rounded/account_balance_wallet.svg';
import cancel from '@material-symbols/svg-400/rounded/close.svg';
import empty from '@material-symbols/svg-400/rounded/inventory_2.svg';
import receipt from '@material-symbols/svg-400/rounded/receipt_long.svg';
import waiting from '@material-symbols/svg-400/rounded/schedule.svg';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import { Virtualizer } from 'virtua';
import { account } from '../../account/account';
import { openAccount } from '../../account/lock/unlock';
import { cancelOrder, isOrdering } from '../../account/store/ordering';
import {
  localizedText,
  type Order,
  PENDING,
  PLANS,
  PRODUCT_KINDS,
  type Product,
  type ProductKind,
  statusText,
} from '../../account/store/products';
import { type RenewalTarget, store } from '../../account/store/store';
import { dirAndLang } from '../../i18n/direction';
import { tr } from '../../i18n/translations';
import { wallet } from '../../session/wallet';
import { BackButton } from '../../ui/back_button';
import { homePages } from '../../ui/home_pages';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { IconTile } from '../../ui/icon_tile';
import { listKey } from '../../ui/list_key';
import { LoadFailure } from '../../ui/load_failure';
import { LoadingLines } from '../../ui/loading';
import { MainButton } from '../../ui/main_button';
import { navigation } from '../../ui/navigation';
import { Note } from '../../ui/note';
import { pendingTasks } from '../../ui/pending_tasks';
import { RefreshButton } from '../../ui/refresh_button';
import { useRefreshOnShow } from '../../ui/screen_visibility';
import { sidewaysSwipe } from '../../ui/sideways_swipe';
import { TabStrip } from '../../ui/tab_strip';
import { useAutoRetry } from '../../ui/use_auto_retry';
import { runWithFeedback } from '../shared/request_feedback';
import { ProductCard } from './product_card';
import { KIND_DISPLAY, planLabel } from './product_kinds';
import styles from './store_screen.module.css';

/**
 * Tells the store as a screen of its own from the store inside the home screen. The answer changes
 * while another screen covers the store.
 */
const isOwnScreen = () => navigation.currentRoute === '/StoreScr';

/** The store: the products by kind, and the user's coins. */
export const StoreScreen = observer(() => {
  const { section } = store;
  // Undefined while nobody is signed in. It both triggers the reload on a change of user and
  // decides between the products and the sign-in request.
  const userId = account.user?.id;
  // Also reloads the store when another user signs in.
  useRefreshOnShow(() => {
    void store.open();
    // Updates which products the user already has.
    void account.refresh();
  }, userId);
  // Outdated orders alone also cause a retry. Without any catalogue there is no automatic retry
  // here; LoadFailure below lets the user ask for one.
  const isAnyOutdated = store.isOutdated || store.areOrdersOutdated;
  useAutoRetry(isAnyOutdated && store.hasCatalogue, () => store.refresh());
  // Leaves the renewal view when the user leaves the store.
  useEffect(() => () => store.selectSection(store.section), []);

  // Selecting a section also ends a renewal, even if the section stays the same. The effect above
  // and the cancel button in Renewal rely on that.
  const choose = (kind: ProductKind) => store.selectSection(kind);
  // Uses the same list as the tabs, so that swiping follows their order.
  const swipe = sidewaysSwipe(PRODUCT_KINDS, section, choose);
  // The home screen already has a <main> element around the store. Decided only once, because the route changes
  // when another screen covers the store.
  const [Page] = useState<'main' | 'div'>(() => (isOwnScreen() ? 'main' : 'div'));
  return (
    <Page className={styles.page}>
      <WalletBanner />
      {store.isOutdated && !store.hasCatalogue && (
        <LoadFailure onRetry={() => void store.refresh()} errorMessage={tr('store_not_loaded')} />
      )}
      {store.isOutdated && store.hasCatalogue && (
        <p className={styles.outdated} role="status">
          {tr('store_catalog_cached')}
        </p>
      )}
      <Tabs.Root className={styles.tabs} onValueChange={choose} value={section}>
        <TabStrip
          chosen={section}
          label={tr('store')}
          look="line"
          tabs={PRODUCT_KINDS.map((id) => {
            const { icon, label } = KIND_DISPLAY[id];
            return { id, icon, label: tr(label) };
          })}
        />
        {PRODUCT_KINDS.map((kind) => (
          <Tabs.Panel className={styles.panel} key={kind} value={kind} {...swipe}>
            {userId ? <Section kind={kind} /> : <SignInFirst />}
          </Tabs.Panel>
        ))}
      </Tabs.Root>
    </Page>
  );
});

/**
 * A balance of null is unknown and leaves its line out, whereas a balance of 0 is shown. Held
 * coins appear only above 0.
 */
const WalletBanner = observer(() => (
  <header className={styles.wallet}>
    {isOwnScreen() && <BackButton />}
    <Icon size={28} src={walletIcon} />
    <div className={styles.text}>
      <h1>{tr('store_wallet')}</h1>
      {wallet.balance !== null && <p>{tr('store_balance', { coins: wallet.balance })}</p>}
      {wallet.held > 0 && <p>{tr('store_held', { coins: wallet.held })}</p>}
    </div>
    <RefreshButton isBusy={store.isRefreshing} onClick={() => store.refresh()} />
  </header>
));

function SignInFirst() {
  return (
    <div className={styles.empty}>
      <Icon size={44} src={walletIcon} />
      <strong>{tr('service_login_required')}</strong>
      <p>{tr('service_login_required_desc')}</p>
      <MainButton onClick={goToAccount}>{tr('store_sign_in')}</MainButton>
    </div>
  );
}

/**
 * Goes back only if the store is its own screen. Inside the home screen, going back would leave
 * the very screen whose page is chosen next.
 */
function goToAccount(): void {
  // The account page is on the home screen.
  if (isOwnScreen()) navigation.back();
  homePages.choose('dashboard');
}

/**
 * Counted per kind, because Section filters the orders before it cuts the list.
 */
const MAX_ORDERS_SHOWN = 6;
const KINDS_WITH_ORDERS: readonly ProductKind[] = ['name', 'room', 'root'];

/**
 * The scroller ref goes to both the scrolling element and the Virtualizer, which has to follow the
 * scroll position of that same element.
 */
const Section = observer(({ kind }: { kind: ProductKind }) => {
  const scroller = useRef<HTMLDivElement>(null);
  const products = store.products.filter((product) => product.kind === kind);
  // A target of another kind is ignored, so the renewal heading appears only in the tab it belongs
  // to.
  const renewed = store.renewalTarget?.kind === kind ? store.renewalTarget : null;
  // Empty outside a renewal, which puts all products below the orders. With products A, B and C
  // and a renewal that only B fits, the tab shows B, the orders, then A and C.
  const renewableProducts = products.filter((product) => store.renewalTargetFor(product));
  const otherProducts = products.filter((product) => !renewableProducts.includes(product));
  const orders = store.orders.filter((order) => order.kind === kind).slice(0, MAX_ORDERS_SHOWN);
  // The note that the product is no longer sold waits for the loaded catalogue, since the list of
  // matches is also empty before that. Likewise, the text for an empty tab needs a catalogue: if
  // loading failed without one, the tab stays blank and LoadFailure on the page explains why.
  return (
    <div className={styles.scroller} ref={scroller}>
      <Virtualizer scrollRef={scroller}>
        <div className={styles.intro}>
          <IconTile size={44} src={KIND_DISPLAY[kind].icon} />
          {renewed ? (
            <Renewal renewed={renewed} />
          ) : (
            <div>
              <h2>{tr(KIND_DISPLAY[kind].label)}</h2>
              <p>{tr(kind === 'coins' ? 'store_coins_hint' : 'store_hint')}</p>
            </div>
          )}
        </div>
        {renewed && store.isCatalogueLoaded && renewableProducts.length === 0 && (
          <div className={styles.product}>
            <Note>{tr('renewal_not_sold')}</Note>
          </div>
        )}
        {renewableProducts.map(renderProduct)}
        {KINDS_WITH_ORDERS.includes(kind) && orders.length > 0 && <Orders orders={orders} />}
        {otherProducts.map(renderProduct)}
        {products.length === 0 && (
          <div aria-busy={store.isRefreshing} className={styles.empty}>
            {store.isRefreshing && <LoadingLines />}
            {!store.isRefreshing && store.hasCatalogue && (
              <>
                <Icon size={44} src={empty} />
                <p>{tr('service_no_products')}</p>
              </>
            )}
          </div>
        )}
      </Virtualizer>
    </div>
  );
});

/**
 * The key ties a card's chosen period to its product when the list changes. Keys match only within
 * one list, so a card that moves between the renewable and the other products starts afresh.
 */
const renderProduct = (product: Product) => (
  <div className={styles.product} key={product.id}>
    <ProductCard product={product} />
  </div>
);

/** The item that is being renewed, and a button to return to the products. */
function Renewal({ renewed: { kind, title } }: { renewed: RenewalTarget }) {
  // Cancelling selects the target's own kind, so the user stays on the same tab and only the
  // renewal ends.
  return (
    <>
      <div>
        <h2>{tr('service_renew_target')}</h2>
        <p {...dirAndLang(title)}>{title}</p>
      </div>
      <IconButton icon={cancel} label={tr('cancel')} onClick={() => store.selectSection(kind)} />
    </>
  );
}

/** The product, period and status of an order. */
function orderText(order: Order): string {
  // Undefined if the catalogue has no such product; the text then has just the period and the
  // status.
  const product = store.productOf(order);
  // An order's plan may be one that the app doesn't know. Only a known plan has a label, so any
  // other is shown as received.
  const plan = PLANS.find((one) => one === order.plan);
  const details = [plan ? planLabel(plan) : order.plan, statusText(order)];
  if (product) details.unshift(localizedText(product.names));
  return details.join(' • ');
}

/**
 * Cancelling needs a pending order with an id, from which CancelButton builds its task name.
 */
function Orders({ orders }: { orders: readonly Order[] }) {
  return (
    <section className={styles.orders}>
      <h2>{tr('service_recent_orders')}</h2>
      <ul>
        {orders.map((order, index) => (
          <li key={listKey(order, index)}>
            <Icon size={20} src={order.status === PENDING ? waiting : receipt} />
            <span>{orderText(order)}</span>
            {order.status === PENDING && order.id && <CancelButton order={order} />}
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * The task name contains the order's id, so only the button of that order appears busy. In
 * contrast, isOrdering takes no order and disables the cancel buttons of all orders together.
 */
const CancelButton = observer(({ order }: { order: Order }) => {
  const task = `cancel order ${order.id}`;
  const run = async () => {
    // The user is checked after the wait, because the account may have changed in the meantime.
    if (!(await openAccount()) || !account.user) return;
    // Must get the same task name that aria-busy checks below, or the button wouldn't show that it
    // is working.
    await runWithFeedback({
      task: task,
      title: tr('store_cancel_order'),
      successText: tr('store_order_cancelled'),
      request: () => cancelOrder(order),
    });
  };
  return (
    <IconButton
      aria-busy={pendingTasks.has(task)}
      disabled={isOrdering()}
      icon={cancel}
      label={tr('store_cancel_order')}
      onClick={run}
      size={20}
    />
  );
});
