import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { namesFor } from '../../account/owned/binding';
import { askOwnRooms, type OwnRoom, readOwnRoom, titleOf } from '../../account/owned/own_rooms';
import type { ServiceKind } from '../../account/possessions';
import type { Product } from '../../account/store/products';
import { networkName } from '../../i18n/room_names';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { withLatinDigits } from '../../text/digits';
import { SelectField, TextField } from '../../ui/fields';
import { NewDigits } from '../../ui/new_digits';
import { Note } from '../../ui/note';

/** What is asked about a good, by the names that the server has for it. */
export type DetailTexts = Readonly<Record<string, string>>;

/** What the fields have before anybody has written in them. */
export function startOf(kind: Product['kind']): DetailTexts {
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

/** Whether the good has the name that it needs: without one it may still become any that was ordered before. */
export function isNamed({ nickname, name, nameAr, nameEn }: DetailTexts): boolean {
  const names = [nickname, name, nameAr, nameEn].filter((text) => text !== undefined);
  return names.length === 0 || names.some(Boolean);
}

/** Those that a room can belong to; the first one has the featured rooms of all others. */
function networks() {
  return model.directory.regularNetworks
    .filter(({ id }) => id.trim() !== '' && id.trim() !== '1')
    .map((network) => ({ value: network.id.trim(), label: networkName(network) }));
}

const ROOM_SIZES = ['50', '100', '150'].map((size) => ({ value: size, label: size }));

interface DetailsProps {
  readonly kind: Product['kind'];
  readonly details: DetailTexts;
  readonly onChange: (change: DetailTexts) => void;
}

/** The fields for what a good of this kind is to be, or what it needs that the user doesn't have. */
export const Details = observer(({ kind, details, onChange }: DetailsProps) => {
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
        <OwnRoomField {...field('roomNumber')} />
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
  if (kind === 'coins' || kind === 'sound_emoji') return null;
  if (kind !== 'room') return <MissingNameNote kind={kind} />;
  return (
    <>
      <TextField isFirst label={tr('service_room_name_ar')} {...field('nameAr')} />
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

/** It can still be bought for a name that is yet to come. */
const MissingNameNote = observer(
  ({ kind }: { readonly kind: Exclude<ServiceKind, 'sound_emoji'> }) =>
    namesFor(kind)?.length === 0 ? (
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
 * One of the choices. As long as there are none it has to be typed, and who has begun to type goes on:
 * choices that come late must not show something else than what was typed.
 */
function ChoiceOrTextField({ label, textLabel, text, onChange, choices }: ChoiceOrTextFieldProps) {
  const [isTyped, setIsTyped] = useState(false);
  // Until the user chooses another one.
  const first = choices[0]?.value;
  useEffect(() => {
    if (first && !text && !isTyped) onChange(first);
  }, [first, text, isTyped, onChange]);
  if (!isTyped && first) {
    return <SelectField choices={choices} label={label} onChange={onChange} value={text} />;
  }
  const handleTyping = (typed: string) => {
    setIsTyped(true);
    onChange(withLatinDigits(typed));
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
    void askOwnRooms().then((rows) => setRooms(rows?.flatMap(readOwnRoom) ?? []));
  }, []);
  const choices = rooms.map((room) => ({
    value: room.number,
    label: `${room.number} – ${titleOf(room)}`,
  }));
  const label = tr('service_room_number');
  return <ChoiceOrTextField {...field} choices={choices} label={label} textLabel={label} />;
}
