import period from '@material-symbols/svg-400/rounded/event_repeat.svg';
import { when } from 'mobx';
import { account } from '../../account/account';
import type { AccountService } from '../../account/entitlements';
import { hasUnconfirmedOrder, placeOrder, renewalRequest } from '../../account/store/ordering';
import { type Plan, type Product, roundedPrice } from '../../account/store/products';
import { store } from '../../account/store/store';
import { tr } from '../../i18n/translations';
import { SERVER_LAG_MS } from '../../remote/lagging_value';
import { showMenu } from '../../ui/menu/menu';
import { pendingTasks } from '../../ui/pending_tasks';
import { rememberScreen } from '../../ui/remember_screen';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { openStore } from './open_store';
import { showOrderResult } from './order_result';
import { planLabel } from './product_kinds';

const taskName = ({ id }: AccountService) => `renew service ${id}`;

export const isRenewing = (service: AccountService): boolean => pendingTasks.has(taskName(service));

/**
 * Asks the user how long to renew a service for, and orders the renewal. Opens the store instead if the service
 * can't be renewed with coins.
 */
export async function renewService(service: AccountService): Promise<void> {
  if (isRenewing(service)) return;
  const isStillHere = rememberScreen();
  await pendingTasks.run(taskName(service), () => store.open());
  if (!isStillHere()) return;
  const product = store.productOf(service);
  if (product?.isInDollars) showRenewalNotice(tr('renewal_in_dollars'));
  if (!product && service.productId && store.isCatalogueLoaded)
    showRenewalNotice(tr('renewal_not_sold'));
  if (!product || product.isInDollars) return openStore(service.kind);
  const offers = product.offers.filter(({ plan }) => plan !== 'once');
  if (offers.length === 0) return showRenewalNotice(tr('renewal_no_period'));
  await showMenu({
    label: tr('renewal_period'),
    header: tr(store.isOutdated ? 'store_price_old' : 'renewal_period'),
    entries: offers.map(({ plan, price }) => ({
      label: planLabel(plan),
      icon: period,
      hint: [
        tr('store_price', { price: roundedPrice(price) }),
        ...(hasUnconfirmedOrder(renewalRequest(service, product, plan))
          ? [tr('paid_besides')]
          : []),
      ].join(' • '),
      run: () => pendingTasks.run(taskName(service), () => renewFor(service, product, plan)),
    })),
  });
}

async function renewFor(service: AccountService, product: Product, plan: Plan): Promise<void> {
  const outcome = await placeOrder(renewalRequest(service, product, plan));
  if (outcome.done) {
    await showOrderResult(outcome, service, true);
    return waitForNewEnd(service);
  }
  // If the reply was lost, the service may have been renewed, so the title doesn't say that it failed.
  if (outcome.refusal) {
    showFailure(tr(outcome.isRefused ? 'service_renew_failed' : 'renewal'), outcome.refusal);
  }
}

/**
 * Waits until the account shows the new expiry date. Otherwise users might think that the renewal had failed, and
 * pay again.
 */
async function waitForNewEnd({ id, endsAt }: AccountService): Promise<void> {
  const isUpdated = () =>
    account.entitlements?.services.find((service) => service.id === id)?.endsAt !== endsAt;
  await when(isUpdated, { timeout: SERVER_LAG_MS }).catch(() => {});
}

function showRenewalNotice(message: string): void {
  showNotice(tr('renewal'), message);
}
