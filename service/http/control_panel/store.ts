/*
 * Connects the store's HTTP routes to the store in the service's state, which carries out the
 * orders. The panel passes each handler the owner's account and the fields declared for the route.
 * Replies start with the account's coins, so that a client can update its balance after any of
 * these requests.
 */
import { integer, record, text } from '../../protocol/fields';
import type { Account } from '../../state/accounts';
import type { ControlPanel } from './panel';

/**
 * Shared by purchases and renewals. A repeated `clientRequestId` marks a repeated order, which
 * isn't charged again.
 */
const order = { productId: text(60), planCode: text(10), clientRequestId: text(100) };

/** The products for sale, and the account's orders. */
export function serveStore(panel: ControlPanel): void {
  const { store } = panel.state;

  panel.forOwner('GET', '/service-catalog', {}, ({ account }) => ({
    data: { ...walletOf(account), products: store.products },
  }));

  panel.forOwner('GET', '/service-orders', {}, ({ account }) => ({
    data: {
      ...walletOf(account),
      items: store.ordersOf(account).map(({ orderId, product, planCode, status }) => ({
        id: orderId,
        serviceKind: product.kind,
        productId: product.id,
        planCode,
        status,
      })),
    },
  }));

  panel.forOwner(
    'POST',
    '/service-orders/redeem',
    { ...order, payload: record(2000) },
    ({ account, fields }) => {
      // Must run before `walletOf`, which copies the numbers at that moment; otherwise the reply
      // would show the balance from before the purchase.
      const sold = store.redeem(account, fields);
      return { data: { ...walletOf(account), ...sold } };
    },
  );

  panel.forOwner(
    'POST',
    '/service-orders/renew',
    { ...order, targetKind: text(40), targetId: integer(0, Number.MAX_SAFE_INTEGER) },
    ({ account, fields }) => {
      const renewed = store.renew(account, fields);
      return { data: { ...walletOf(account), ...renewed } };
    },
  );

  panel.forOwner(
    'POST',
    '/service-orders/:orderId/cancel',
    { orderId: integer(1, Number.MAX_SAFE_INTEGER) },
    ({ account, fields }) => {
      store.cancel(account, fields.orderId);
      return { data: walletOf(account) };
    },
  );
}

/**
 * Coins held for pending orders still count in the balance but can't be spent: with 1500 coins and
 * 300 held, 1200 are available.
 */
function walletOf({ wallet }: Account) {
  return {
    walletBalance: wallet.coins,
    pendingCommitmentCoins: wallet.held,
    availableForServices: wallet.available,
  };
}
