import { useEffect, useState } from 'react';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { SelectField, TextField } from '../../ui/fields';
import { NewDigits } from '../../ui/new_digits';
import { askOwnRooms, type OwnRoom, readOwnRoom, titleOf } from '../owned/rooms/own_room';
import { networkName } from '../shared/names';
import type { Product } from './products';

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
      return { nameAr: '', nameEn: '', networkId: networks()[0]?.value ?? '', size: '50' };
    default:
      return {};
  }
}

/** Those that a room can belong to; the first one has the featured rooms of all others. */
function networks() {
  return model.directory.regularNetworks
    .filter(({ id }) => id.trim() !== '' && id.trim() !== '1')
    .map((network) => ({ value: network.id.trim(), label: networkName(network) }));
}

const SIZES = ['50', '100', '150'].map((size) => ({ value: size, label: size }));

interface DetailsProps {
  readonly kind: Product['kind'];
  readonly details: DetailTexts;
  readonly onChange: (change: DetailTexts) => void;
}

/** The fields for what a good of this kind is to be. */
export function Details({ kind, details, onChange }: DetailsProps) {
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
