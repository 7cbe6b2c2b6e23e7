import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { account } from '../../account/account';
import { openAccount } from '../../account/lock/unlock';
import {
  type OrderForm as Form,
  hasUnconfirmedOrder,
  isOrdering,
  type OrderOutcome,
  placeOrder,
  purchase,
  renewal,
  type Wanted,
} from '../../account/store/ordering';
import {
  COINS_A_DOLLAR,
  localized,
  type Plan,
  type Product,
  roundedPrice,
} from '../../account/store/products';
import { type Renewed, store } from '../../account/store/store';
import { tr, withColon } from '../../i18n/translations';
import { bidiIsolate } from '../../text/bidi';
import { showDialog } from '../../ui/dialogs';
import { Name } from '../../ui/name';
import { Note } from '../../ui/note';
import { RequestForm, type Trouble } from '../../ui/request_form';
import { useRefreshOnShow } from '../../ui/screen_visibility';
import { showNotice } from '../../ui/snack_bars';
import { useDoubt } from '../shared/request_feedback';
import { useAccountForm } from '../shared/unsaved_form';
import { KINDS, planLabel } from './kinds';
import { Details, type DetailTexts, isNamed, startOf } from './order_details';
import { showOrderResult } from './order_result';

/**
 * Asks for the details of a product, orders it, and shows the result. If something is
 * renewed, no details are needed.
 */
export async function showOrderDialog(
  product: Product,
  plan: Plan,
  renewed: Renewed | null,
): Promise<void> {
  if (!(await openAccount()) || !account.user) return;
  let order: Promise<OrderOutcome> | undefined;
  const form: Form = {};
  const send = (wanted: Wanted) => {
    order = placeOrder(wanted, form);
    return order;
  };
  await showDialog({
    label: localized(product.names),
    dismissible: false,
    content: (close) => (
      <OrderForm onClose={close} plan={plan} product={product} renewed={renewed} send={send} />
    ),
  });
  // The user closed the dialog while the request was pending: says that the order continues.
  if (isOrdering()) showNotice(localized(product.names), tr('order_under_way'));
  const outcome = await order;
  if (!outcome?.done) return;
  if (renewed) store.choose(renewed.kind);
  await showOrderResult(outcome, product, renewed !== null);
}

interface OrderFormProps {
  readonly product: Product;
  readonly plan: Plan;
  readonly renewed: Renewed | null;
  readonly send: (wanted: Wanted) => Promise<OrderOutcome>;
  readonly onClose: () => void;
}

const OrderForm = observer(({ product, plan, renewed, send, onClose }: OrderFormProps) => {
  const { kind } = product;
  const [details, setDetails] = useAccountForm(`order ${product.id}`, () => startOf(kind));
  const trimmedEntries = Object.entries(details).map(([name, text]) => [name, text.trim()]);
  const trimmedDetails: DetailTexts = Object.fromEntries(trimmedEntries);
  const wanted = renewed
    ? renewal(renewed, product, plan)
    : purchase(product, plan, trimmedDetails);
  // "" because the form has its own warning about other orders, which it also shows before this one is sent.
  const explainRefusal = useDoubt(trimmedDetails, '');
  const arePricesCurrent = useCurrentPrices();

  async function order(): Promise<Trouble | undefined> {
    if (!renewed && kind === 'root' && !/^\d{6}$/.test(details.password ?? '')) {
      return tr('store_root_password_digits');
    }
    const outcome = await send(wanted);
    if (outcome.done || !outcome.refusal) return undefined;
    return outcome.isRefused ? outcome.refusal : explainRefusal(outcome.refusal);
  }

  return (
    <RequestForm
      actions={[
        {
          label: tr(renewed ? 'panel_renew' : 'store_continue'),
          send: order,
          disabled: !arePricesCurrent,
        },
      ]}
      icon={KINDS[kind].icon}
      onClose={onClose}
      title={localized(product.names)}
    >
      <p aria-busy={!arePricesCurrent}>
        {planLabel(plan)} • {arePricesCurrent ? priceOf(product, plan) : '…'}
      </p>
      {arePricesCurrent && store.isOutdated && <p role="status">{tr('store_price_old')}</p>}
      {renewed ? (
        <p>
          {withColon(tr('service_renew_target'))} <Name>{renewed.title}</Name>
        </p>
      ) : (
        <Details
          details={details}
          kind={kind}
          onChange={(change) => setDetails((before) => ({ ...before, ...change }))}
        />
      )}
      {(renewed || isNamed(trimmedDetails)) && hasUnconfirmedOrder(wanted) && (
        <div role="alert">
          <Note>{tr('paid_besides')}</Note>
        </div>
      )}
    </RequestForm>
  );
});

/** Requests the prices whenever the dialog becomes visible. True once the request has ended, even if it failed. */
function useCurrentPrices(): boolean {
  const [areCurrent, setCurrent] = useState(false);
  useRefreshOnShow(() => {
    setCurrent(false);
    void store.refresh().then(() => setCurrent(true));
  });
  return areCurrent;
}

function priceOf({ id }: Product, plan: Plan): string {
  const product = store.products.find((one) => one.id === id);
  const price = product?.offers.find((offer) => offer.plan === plan)?.price;
  if (price === undefined) return tr('service_plan_unavailable');
  const coins = tr('store_price', { price: roundedPrice(price) });
  return `${coins} • ${bidiIsolate(`$${roundedPrice(price / COINS_A_DOLLAR)}`)}`;
}
