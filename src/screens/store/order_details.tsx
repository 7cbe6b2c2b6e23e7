import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import type { ServiceKind } from '../../account/entitlements';
import { namesEligibleFor } from '../../account/owned/binding';
import { fetchOwnRooms, type OwnRoom, readOwnRoom, roomTitle } from '../../account/owned/own_rooms';
import type { Product } from '../../account/store/products';
import { FEATURED_NETWORK } from '../../directory/room_list';
import { networkName } from '../../i18n/room_names';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { toLatinDigits } from '../../text/digits';
import { DigitsField } from '../../ui/digits_field';
import { SelectField, TextField } from '../../ui/fields';
import { Note } from '../../ui/note';

/** The user's input for a product, keyed by the server's field names. */
export type DetailTexts = Readonly<Record<string, string>>;

/** The initial values of the order form's fields. */
export function initialDetails(kind: Product['kind']): DetailTexts {
  switch (kind) {
    case 'name':
      return { nickname: '' };
    case 'root':
      return { roomNumber: '', name: '', password: '' };
    case 'room':
      return { nameAr: '', nameEn: '', networkId: '', size: '50' };
    default:
      return {};
  }
}

/**
 * Whether the user has entered the name that the product needs. Until then, it isn't known whether the form
 * repeats an earlier order.
 */
export function hasRequiredName({ nickname, name, nameAr, nameEn }: DetailTexts): boolean {
  const names = [nickname, name, nameAr, nameEn].filter((text) => text !== undefined);
  return names.length === 0 || names.some(Boolean);
}

/** The networks to which a room can belong: not `FEATURED_NETWORK`, which lists rooms of the others. */
function networks() {
  return model.directory.regularNetworks
    .filter(({ id }) => id.trim() !== '' && id.trim() !== FEATURED_NETWORK)
    .map((network) => ({ value: network.id.trim(), label: networkName(network) }));
}

const ROOM_SIZES = ['50', '100', '150'].map((size) => ({ value: size, label: size }));

interface DetailsProps {
  readonly kind: Product['kind'];
  readonly details: DetailTexts;
  readonly onChange: (change: DetailTexts) => void;
}

/** The input fields for a product of this kind, or a note if the user has no suitable name for it. */
export const OrderDetails = observer(({ kind, details, onChange }: DetailsProps) => {
  const field = (name: string) => ({
    text: details[name] ?? '',
    onChange: (text: string) => onChange({ [name]: text }),
  });
  if (kind === 'name') {
    return <TextField hasInitialFocus label={tr('service_nickname')} {...field('nickname')} />;
  }
  if (kind === 'root') {
    return (
      <>
        <OwnRoomField {...field('roomNumber')} />
        <TextField hasInitialFocus label={tr('service_root_name')} {...field('name')} />
        <DigitsField
          count={6}
          digits={details.password ?? ''}
          label={tr('store_root_password')}
          onChange={(password) => onChange({ password })}
        />
      </>
    );
  }
  if (kind === 'coins' || kind === 'sound_emoji') return null;
  if (kind !== 'room') return <MissingNameNote kind={kind} />;
  return (
    <>
      <TextField hasInitialFocus label={tr('service_room_name_ar')} {...field('nameAr')} />
      <TextField label={tr('service_room_name_en')} {...field('nameEn')} />
      <ChoiceOrTextField
        choices={networks()}
        label={tr('service_network')}
        textLabel={tr('service_network_id')}
        {...field('networkId')}
      />
      <SelectField
        choices={ROOM_SIZES}
        label={tr('store_room_size')}
        onChange={(size) => onChange({ size })}
        value={details.size ?? '50'}
      />
    </>
  );
});

/** Says that none of the user's names is suitable for the product. They can still buy it, and add a name later. */
const MissingNameNote = observer(
  ({ kind }: { readonly kind: Exclude<ServiceKind, 'sound_emoji'> }) =>
    namesEligibleFor(kind)?.length === 0 ? (
      <Note>
        {tr('panel_no_name_qualifies')}
        <br />
        {tr(`panel_${kind}_note`)}
      </Note>
    ) : null,
);

interface ChoiceOrTextFieldProps {
  readonly label: string;
  readonly textLabel: string;
  readonly text: string;
  readonly onChange: (text: string) => void;
  readonly choices: readonly { readonly value: string; readonly label: string }[];
}

/**
 * A list of choices, or a text field until the choices are loaded. If the user has typed something by then, the
 * text field stays, because the list would not show the typed text.
 */
function ChoiceOrTextField({ label, textLabel, text, onChange, choices }: ChoiceOrTextFieldProps) {
  const [isTyped, setIsTyped] = useState(false);
  // Selects the first choice until the user selects another one.
  const first = choices[0]?.value;
  useEffect(() => {
    if (first && !text && !isTyped) onChange(first);
  }, [first, text, isTyped, onChange]);
  if (!isTyped && first) {
    return <SelectField choices={choices} label={label} onChange={onChange} value={text} />;
  }
  const handleTyping = (typed: string) => {
    setIsTyped(true);
    onChange(toLatinDigits(typed));
  };
  return <TextField label={textLabel} onChange={handleTyping} text={text} />;
}

interface OwnRoomFieldProps {
  readonly text: string;
  readonly onChange: (number: string) => void;
}

function OwnRoomField(field: OwnRoomFieldProps) {
  const [rooms, setRooms] = useState<readonly OwnRoom[]>([]);
  useEffect(() => {
    void fetchOwnRooms().then((rows) => setRooms(rows?.flatMap(readOwnRoom) ?? []));
  }, []);
  const choices = rooms.map((room) => ({
    value: room.number,
    label: `${room.number} – ${roomTitle(room)}`,
  }));
  const label = tr('service_room_number');
  return <ChoiceOrTextField {...field} choices={choices} label={label} textLabel={label} />;
}
