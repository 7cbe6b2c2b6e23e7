/*
 * Takes a product and plan through an order, from unlocking the account to showing what the order
 * brought. `showOrderDialog` keeps the promise of the latest attempt outside the dialog, so the
 * result is shown even if the form was closed before the reply. `OrderForm` builds a purchase or
 * renewal request from its current state on each render and hands it to `send`. Sending stays
 * disabled until the store's prices have been reloaded, and the price shown is read from the store
 * rather than from the product passed in.
 */
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { account } from '../../account/account';
import { openAccount } from '../../account/lock/unlock';
import {
  type OrderForm as Form,
  hasUnconfirmedOrder,
  isOrdering,
  type OrderOutcome,
  type OrderRequest,
  placeOrder,
  purchaseRequest,
  renewalRequest,
} from '../../account/store/ordering';
import {
  COINS_PER_DOLLAR,
  localizedText,
  type Plan,
  type Product,
  roundedPrice,
} from '../../account/store/products';
import { type RenewalTarget, store } from '../../account/store/store';
import { tr, withColon } from '../../i18n/translations';
import { bidiIsolate } from '../../text/bidi';
import { isSixDigits } from '../../text/digits';
import { showDialog } from '../../ui/dialogs';
import { Name } from '../../ui/name';
import { Note } from '../../ui/note';
import { type FormError, RequestForm } from '../../ui/request_form';
import { useRefreshOnShow } from '../../ui/screen_visibility';
import { showNotice } from '../../ui/snack_bars';
import { useUnconfirmedPaymentText } from '../shared/request_feedback';
import { useAccountForm } from '../shared/unsaved_form';
import { type DetailTexts, hasRequiredName, initialDetails, OrderDetails } from './order_details';
import { showOrderResult } from './order_result';
import { KIND_DISPLAY, planLabel } from './product_kinds';

/** Asks for a product's details, places the order and shows the result. Renewals need no details. */
export async function showOrderDialog(
  product: Product,
  plan: Plan,
  renewed: RenewalTarget | null,
): Promise<void> {
  if (!(await openAccount()) || !account.user) return;
  // Stays undefined if the user closes the form without sending. Awaiting it then gives undefined,
  // and the function ends without a result. A later attempt replaces an earlier one.
  let order: Promise<OrderOutcome> | undefined;
  // Created once per dialog, so repeated attempts pass the same object to `placeOrder`.
  const form: Form = {};
  const send = (request: OrderRequest) => {
    order = placeOrder(request, form);
    return order;
  };
  await showDialog({
    label: localizedText(product.names),
    dismissible: false,
    content: (close) => (
      <OrderForm onClose={close} plan={plan} product={product} renewed={renewed} send={send} />
    ),
  });
  // If the user closed the dialog while the request was pending, say that the order continues.
  if (isOrdering()) showNotice(localizedText(product.names), tr('order_under_way'));
  // Has to come after the dialog, which sets `order`. It may still wait here for a reply long
  // after the form is gone.
  const outcome = await order;
  if (!outcome?.done) return;
  // Called without a renewal target, just as `openStore` calls it when there is nothing to renew.
  if (renewed) store.selectSection(renewed.kind);
  await showOrderResult(outcome, product, renewed !== null);
}

interface OrderFormProps {
  readonly product: Product;
  readonly plan: Plan;
  readonly renewed: RenewalTarget | null;
  readonly send: (request: OrderRequest) => Promise<OrderOutcome>;
  readonly onClose: () => void;
}

const OrderForm = observer(({ product, plan, renewed, send, onClose }: OrderFormProps) => {
  const { kind } = product;
  // The key contains the product's id but not the plan, so two plans of one product share it.
  const [details, setDetails] = useAccountForm(`order ${product.id}`, () => initialDetails(kind));
  // The fields keep the text as typed; only the request and the checks for earlier orders use the
  // trimmed text. " Moon " and "Moon" therefore give the same request.
  const trimmedEntries = Object.entries(details).map(([name, text]) => [name, text.trim()]);
  const trimmedDetails: DetailTexts = Object.fromEntries(trimmedEntries);
  const request = renewed
    ? renewalRequest(renewed, product, plan)
    : purchaseRequest(product, plan, trimmedDetails);
  // "" because the form already warns about other unconfirmed orders, even before this order is sent.
  const explainRefusal = useUnconfirmedPaymentText(trimmedDetails, '');
  const arePricesCurrent = useCurrentPrices();

  // Returns the text of an error, or undefined if the order is done or came back without a refusal
  // text. A definite refusal is shown as it is; any other goes through `explainRefusal` first.
  async function order(): Promise<FormError | undefined> {
    // Renewals skip this check because they send no details.
    if (!renewed && kind === 'root' && !isSixDigits(details.password ?? '')) {
      return tr('store_root_password_digits');
    }
    const outcome = await send(request);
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
      icon={KIND_DISPLAY[kind].icon}
      onClose={onClose}
      title={localizedText(product.names)}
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
        <OrderDetails
          details={details}
          kind={kind}
          onChange={(change) => setDetails((before) => ({ ...before, ...change }))}
        />
      )}
      {(renewed || hasRequiredName(trimmedDetails)) && hasUnconfirmedOrder(request) && (
        <div role="alert">
          <Note>{tr('paid_besides')}</Note>
        </div>
      )}
    </RequestForm>
  );
});

/**
 * Reloads the prices whenever the dialog becomes visible. Returns true once the request has finished, even if it
 * failed.
 */
function useCurrentPrices(): boolean {
  const [areCurrent, setCurrent] = useState(false);
  useRefreshOnShow(() => {
    // Must precede the request: it disables the button and replaces the price with "…" each time
    // the dialog is shown again, not just the first time.
    setCurrent(false);
    void store.refresh().then(() => setCurrent(true));
  });
  return areCurrent;
}

function priceOf({ id }: Product, plan: Plan): string {
  // Looked up again by id, because `product` dates from when the dialog was opened and a refresh
  // may have changed its offers.
  const product = store.products.find((one) => one.id === id);
  const price = product?.offers.find((offer) => offer.plan === plan)?.price;
  // Reached if either the product or the plan is gone. A price of 0 is not undefined and would be
  // shown as a price.
  if (price === undefined) return tr('service_plan_unavailable');
  const coins = tr('store_price', { price: roundedPrice(price) });
  // Isolated so that the dollar sign and number keep their order within right-to-left text.
  return `${coins} • ${bidiIsolate(`$${roundedPrice(price / COINS_PER_DOLLAR)}`)}`;
}
