import receipt from '@material-symbols/svg-400/rounded/receipt_long.svg';
import type { Ordered } from '../../account/store/ordering';
import type { Product } from '../../account/store/products';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { stripIsolateMarks } from '../../text/bidi';
import { copyText } from '../../ui/copy_text';
import { showDialog } from '../../ui/dialogs';
import { NoticeCard } from '../../ui/notice_card';
import { showNotice } from '../../ui/snack_bars';

/**
 * Tells the buyer what has become of their order; only then is it over. What they must not miss stays until
 * they have read it.
 */
export async function showOrderResult(
  order: Ordered,
  { kind }: Pick<Product, 'kind'>,
  isRenewal = false,
): Promise<void> {
  const { isRepeated, isPending, password, code } = order;
  const news = isPending ? 'service_order_pending' : 'service_purchase_done';
  const title = tr(isRenewal ? 'done' : news);
  const words = tr(isRenewal ? 'service_renew_done_desc' : `${news}_desc`);
  const lines = [
    tr('store_password', { value: password || '-' }),
    tr('store_code', { value: code || '-' }),
  ];
  const secrets = password || code ? lines.map(stripIsolateMarks).join('\n') : '';
  if (secrets || isRepeated || !model.isAppInForeground) {
    const told = { title, kind, secrets, words: isRepeated ? tr('order_repeated') : words };
    await showDialog({
      label: title,
      backCloses: !secrets,
      content: (close) => <OrderNews {...told} onRead={close} />,
    });
  } else showNotice(title, words);
  await order.end();
}

interface OrderNewsProps {
  readonly title: string;
  readonly kind: Product['kind'];
  readonly words: string;
  /** The server tells them until they have been read. "" for none. */
  readonly secrets: string;
  readonly onRead: () => void;
}

function OrderNews({ title, kind, words, secrets, onRead }: OrderNewsProps) {
  const copyAll = async () => {
    if (await copyText(secrets)) showNotice(tr('done'), tr('store_copied'));
  };
  const copy = { label: tr('store_copy'), run: copyAll };
  return (
    <NoticeCard
      actions={[...(secrets ? [copy] : []), { label: tr('ok'), run: () => onRead() }]}
      icon={receipt}
      isSecret={secrets !== ''}
      title={secrets ? tr('service_credentials_title') : title}
    >
      <p>{words}</p>
      {secrets && (
        <>
          <p style={{ userSelect: 'text', fontSize: 18 }}>{secrets}</p>
          {kind === 'root' && <p>{tr('root_way_in')}</p>}
          <p>{tr('service_credentials_note')}</p>
        </>
      )}
    </NoticeCard>
  );
}
