import key from '@material-symbols/svg-400/rounded/key.svg';
import { useEffect, useState } from 'react';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { showDialog } from '../../ui/dialogs';
import { SelectField, TextField } from '../../ui/fields';
import { NewDigits } from '../../ui/new_digits';
import { NoticeCard } from '../../ui/notice_card';
import { RequestForm } from '../../ui/request_form';
import { showSnackBar } from '../../ui/snack_bars';
import { tell } from '../account/tell';
import { askOwnRooms, type OwnRoom, readOwnRoom, titleOf } from '../owned/rooms/own_room';
import { KINDS, planLabel } from './kinds';
import { buy, type OrderOutcome } from './ordering';
import { COINS_A_DOLLAR, localized, type Offer, type Product, priceText } from './products';

/** Asks what the good is to be, orders it, and shows what its owner must know. */
export async function showOrderDialog(product: Product, offer: Offer): Promise<void> {
  let order: Promise<OrderOutcome> | undefined;
  const send = (details: DetailTexts) => {
    order = buy(product, offer.plan, details);
    return order;
  };
  await showDialog({
    label: localized(product.names),
    dismissible: false,
    content: (close) => <OrderForm offer={offer} onClose={close} product={product} send={send} />,
  });
  // Who closes the dialog while the order is on its way hears of it all the same.
  const bought = await order;
  if (!bought?.done) return;
  const news = bought.isPending ? 'service_order_pending' : 'service_purchase_done';
  showSnackBar({
    title: tr(news),
    message: tr(`${news}_desc`),
    position: 'bottom',
    durationMs: 4000,
  });
  if (bought.password || bought.code) await showSecrets(bought);
}

interface OrderFormProps {
  readonly product: Product;
  readonly offer: Offer;
  readonly send: (details: DetailTexts) => Promise<OrderOutcome>;
  readonly onClose: () => void;
}

function OrderForm({ product, offer, send, onClose }: OrderFormProps) {
  const { kind } = product;
  const [details, setDetails] = useState(() => startOf(kind));
  const { plan, price } = offer;

  async function order(): Promise<string | undefined> {
    if (kind === 'root' && !/^\d{6}$/.test(details.password ?? '')) {
      return tr('store_root_password_digits');
    }
    const trimmed = Object.entries(details).map(([name, text]) => [name, text.trim()]);
    const outcome = await send(Object.fromEntries(trimmed));
    return outcome.done ? undefined : outcome.refusal;
  }

  return (
    <RequestForm
      actions={[{ label: tr('store_continue'), send: order }]}
      icon={KINDS[kind].icon}
      onClose={onClose}
      title={localized(product.names)}
    >
      <p>
        {planLabel(plan)} • {tr('store_price', { price: priceText(price) })} •{' '}
        <bdi>${priceText(price / COINS_A_DOLLAR)}</bdi>
      </p>
      <Details
        details={details}
        kind={kind}
        onChange={(change) => setDetails({ ...details, ...change })}
      />
    </RequestForm>
  );
}

type DetailTexts = Readonly<Record<string, string>>;

/** What is asked about a good, by the names that the server has for it. */
function startOf(kind: Product['kind']): DetailTexts {
  switch (kind) {
    case 'name':
      return { nickname: '' };
    case 'root':
      return { roomNumber: '', name: '', password: '' };
    case 'room':
      return { nameAr: '', nameEn: '', networkId: networks()[0]?.value ?? '', size: '50' };
    default:
      return {};
  }
}

/** Those that a room can belong to; the first one has the featured rooms of all others. */
function networks() {
  return model.directory.regularNetworks
    .filter(({ id }) => id.trim() !== '' && id.trim() !== '1')
    .map(({ id, nameAr, nameEn }) => ({
      value: id.trim(),
      label: localized({ ar: nameAr, en: nameEn || nameAr }),
    }));
}

const SIZES = ['50', '100', '150'].map((size) => ({ value: size, label: size }));

interface DetailsProps {
  readonly kind: Product['kind'];
  readonly details: DetailTexts;
  readonly onChange: (change: DetailTexts) => void;
}

function Details({ kind, details, onChange }: DetailsProps) {
  const field = (name: string) => ({
    text: details[name] ?? '',
    onChange: (text: string) => onChange({ [name]: text }),
  });
  if (kind === 'name') {
    return <TextField isFirst label={tr('service_nickname')} {...field('nickname')} />;
  }
  if (kind === 'root') {
    return (
      <>
        <OwnRoomField
          number={details.roomNumber ?? ''}
          onChange={(roomNumber) => onChange({ roomNumber })}
        />
        <TextField isFirst label={tr('service_root_name')} {...field('name')} />
        <NewDigits
          count={6}
          digits={details.password ?? ''}
          label={tr('store_root_password')}
          onChange={(password) => onChange({ password })}
        />
      </>
    );
  }
  if (kind !== 'room') return null;
  const choices = networks();
  return (
    <>
      <TextField isFirst label={tr('service_room_name_ar')} {...field('nameAr')} />
      <TextField label={tr('service_room_name_en')} {...field('nameEn')} />
      {choices.length > 0 ? (
        <SelectField
          choices={choices}
          label={tr('service_network')}
          onChange={(networkId) => onChange({ networkId })}
          value={details.networkId ?? ''}
        />
      ) : (
        <TextField label={tr('service_network_id')} {...field('networkId')} />
      )}
      <SelectField
        choices={SIZES}
        label={tr('store_room_size')}
        onChange={(size) => onChange({ size })}
        value={details.size ?? '50'}
      />
    </>
  );
}

interface OwnRoomFieldProps {
  readonly number: string;
  readonly onChange: (number: string) => void;
}

/** One of the user's rooms; its number has to be typed where the server doesn't tell them. */
function OwnRoomField({ number, onChange }: OwnRoomFieldProps) {
  const [rooms, setRooms] = useState<readonly OwnRoom[]>([]);
  useEffect(() => {
    void askOwnRooms().then((rows) => setRooms(rows?.flatMap(readOwnRoom) ?? []));
  }, []);
  // Until the user chooses another one.
  const first = rooms[0]?.number;
  useEffect(() => {
    if (first && !number) onChange(first);
  }, [first, number, onChange]);
  const label = tr('service_room_number');
  if (rooms.length === 0) return <TextField label={label} onChange={onChange} text={number} />;
  const choices = rooms.map((room) => ({
    value: room.number,
    label: `${room.number} – ${titleOf(room)}`,
  }));
  return <SelectField choices={choices} label={label} onChange={onChange} value={number} />;
}

/** The server tells them this once, and the device keeps them nowhere. */
async function showSecrets({ password, code }: Extract<OrderOutcome, { done: true }>) {
  const lines = [
    tr('store_password', { value: password || '-' }),
    tr('store_code', { value: code || '-' }),
  ];
  const copyAll = async () => {
    await platform.phone.copyText(lines.join('\n'));
    tell('done', tr('store_copied'));
  };
  await showDialog({
    label: tr('service_credentials_title'),
    dismissible: false,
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
