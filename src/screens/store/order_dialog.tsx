import key from '@material-symbols/svg-400/rounded/key.svg';
import { useState } from 'react';
import { account } from '../../account/account';
import { openAccount } from '../../account/lock/unlock';
import { type OrderOutcome, purchaseOf, renewalOf } from '../../account/store/ordering';
import {
  COINS_A_DOLLAR,
  localized,
  type Offer,
  type Product,
  roundedPrice,
} from '../../account/store/products';
import { type Renewed, store } from '../../account/store/store';
import { tr } from '../../i18n/translations';
import { visible } from '../../text/isolated';
import { copyText } from '../../ui/copy_text';
import { showDialog } from '../../ui/dialogs';
import { NoticeCard } from '../../ui/notice_card';
import { RequestForm } from '../../ui/request_form';
import { showNotice } from '../../ui/snack_bars';
import { KINDS, planLabel } from './kinds';
import { Details, type DetailTexts, startOf } from './order_details';

/**
 * Asks what the good is to be, orders it, and shows what its owner must know. With something to renew
 * it is clear what the order is for.
 */
export async function showOrderDialog(
  product: Product,
  offer: Offer,
  renewed: Renewed | null,
): Promise<void> {
  if (!(await openAccount()) || !account.user) return;
  let order: Promise<OrderOutcome> | undefined;
  const place = renewed ? renewalOf(renewed, product, offer.plan) : purchaseOf(product, offer.plan);
  const send = (details: DetailTexts) => {
    order = place(details);
    return order;
  };
  await showDialog({
    label: localized(product.names),
    dismissible: false,
    content: (close) => (
      <OrderForm offer={offer} onClose={close} product={product} renewed={renewed} send={send} />
    ),
  });
  // Who closes the dialog while the order is on its way hears of it all the same.
  const bought = await order;
  if (!bought?.done) return;
  if (renewed) {
    store.choose(renewed.kind);
    return showNotice(tr('done'), tr('service_renew_done_desc'));
  }
  const news = bought.isPending ? 'service_order_pending' : 'service_purchase_done';
  showNotice(tr(news), tr(`${news}_desc`));
  if (bought.password || bought.code) await showSecrets(bought);
}

interface OrderFormProps {
  readonly product: Product;
  readonly offer: Offer;
  readonly renewed: Renewed | null;
  readonly send: (details: DetailTexts) => Promise<OrderOutcome>;
  readonly onClose: () => void;
}

function OrderForm({ product, offer, renewed, send, onClose }: OrderFormProps) {
  const { kind } = product;
  const [details, setDetails] = useState(() => startOf(kind));
  const { plan, price } = offer;

  async function order(): Promise<string | undefined> {
    if (!renewed && kind === 'root' && !/^\d{6}$/.test(details.password ?? '')) {
      return tr('store_root_password_digits');
    }
    const trimmed = Object.entries(details).map(([name, text]) => [name, text.trim()]);
    const outcome = await send(Object.fromEntries(trimmed));
    return outcome.done ? undefined : outcome.refusal;
  }

  return (
    <RequestForm
      actions={[{ label: tr(renewed ? 'panel_renew' : 'store_continue'), send: order }]}
      icon={KINDS[kind].icon}
      onClose={onClose}
      title={localized(product.names)}
    >
      <p>
        {planLabel(plan)} • {tr('store_price', { price: roundedPrice(price) })} •{' '}
        <bdi>${roundedPrice(price / COINS_A_DOLLAR)}</bdi>
      </p>
      {renewed ? (
        <p>
          {tr('service_renew_target')}: <bdi>{renewed.title}</bdi>
        </p>
      ) : (
        <Details
          details={details}
          kind={kind}
          onChange={(change) => setDetails((before) => ({ ...before, ...change }))}
        />
      )}
    </RequestForm>
  );
}

/** The server tells them this once, and the device keeps them nowhere. */
async function showSecrets({ password, code }: Extract<OrderOutcome, { done: true }>) {
  const lines = [
    tr('store_password', { value: password || '-' }),
    tr('store_code', { value: code || '-' }),
  ].map(visible);
  const copyAll = async () => {
    if (!(await copyText(lines.join('\n')))) return;
    showNotice(tr('done'), tr('store_copied'));
  };
  await showDialog({
    label: tr('service_credentials_title'),
    dismissible: false,
    backCloses: false,
    content: (close) => (
      <NoticeCard
        actions={[
          { label: tr('store_copy'), run: copyAll },
          { label: tr('ok'), run: () => close() },
        ]}
        icon={key}
        title={tr('service_credentials_title')}
      >
        <p style={{ userSelect: 'text', fontSize: 18 }}>{lines.join('\n')}</p>
        <p>{tr('service_credentials_note')}</p>
      </NoticeCard>
    ),
  });
}
