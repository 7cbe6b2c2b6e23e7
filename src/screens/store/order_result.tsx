import receipt from '@material-symbols/svg-400/rounded/receipt_long.svg';
import type { PlacedOrder } from '../../account/store/ordering';
import type { Product } from '../../account/store/products';
import { tr, withColon } from '../../i18n/translations';
import { model } from '../../model/model';
import { stripIsolateMarks } from '../../text/bidi';
import { copyText } from '../../ui/copy_text';
import { showDialog } from '../../ui/dialogs';
import { Name } from '../../ui/name';
import { NoticeCard } from '../../ui/notice_card';
import { showNotice } from '../../ui/snack_bars';

/**
 * Shows the result of an order, and acknowledges the order once the user has seen it. Until then, placing the same
 * order again counts as a repetition of this one. Important results stay until the user closes them; others appear
 * as a short notice.
 */
export async function showOrderResult(
  order: PlacedOrder,
  { kind }: Pick<Product, 'kind'>,
  isRenewal = false,
): Promise<void> {
  const { isRepeated, isPending, name, password, code } = order;
  const messageKey = isPending ? 'service_order_pending' : 'service_purchase_done';
  const title = tr(isRenewal ? 'done' : messageKey);
  const text = tr(isRenewal ? 'service_renew_done_desc' : `${messageKey}_desc`);
  const lines = [
    tr('store_password', { value: password || '-' }),
    tr('store_code', { value: code || '-' }),
  ];
  const secrets = password || code ? lines.map(stripIsolateMarks).join('\n') : '';
  if (secrets || isRepeated || !model.isAppInForeground) {
    const cardProps = {
      title,
      kind,
      name,
      secrets,
      text: isRepeated ? tr('order_repeated') : text,
    };
    await showDialog({
      label: title,
      backCloses: !secrets,
      content: (close) => <OrderResultCard {...cardProps} onRead={close} />,
    });
  } else showNotice(title, text);
  await order.acknowledge();
}

interface OrderResultCardProps {
  readonly title: string;
  readonly kind: Product['kind'];
  readonly text: string;
  /** The name for which the secrets are valid; "" for none. */
  readonly name: string;
  /** The password and code; "" for none. The server sends them again until the order is acknowledged. */
  readonly secrets: string;
  readonly onRead: () => void;
}

function OrderResultCard({ title, kind, text, name, secrets, onRead }: OrderResultCardProps) {
  const nameLabel = withColon(tr(kind === 'root' ? 'service_root_name' : 'service_nickname'));
  const copiedText = name ? `${nameLabel} ${name}\n${secrets}` : secrets;
  const copy = {
    label: tr('store_copy'),
    run: () => void copyText(copiedText, tr('done'), tr('store_copied')),
  };
  return (
    <NoticeCard
      actions={[...(secrets ? [copy] : []), { label: tr('ok'), run: () => onRead() }]}
      icon={receipt}
      isSecret={secrets !== ''}
      title={secrets ? tr('service_credentials_title') : title}
    >
      <p>{text}</p>
      {secrets && (
        <>
          <p style={{ userSelect: 'text', fontSize: 18 }}>
            {name && (
              <>
                {nameLabel} <Name>{name}</Name>
                <br />
              </>
            )}
            {secrets}
          </p>
          {kind === 'root' && <p>{tr('root_way_in')}</p>}
          <p>{tr('service_credentials_note')}</p>
        </>
      )}
    </NoticeCard>
  );
}
