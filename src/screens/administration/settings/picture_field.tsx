import { useState } from 'react';
import { tr } from '../../../i18n/translations';
import { TextField } from '../../../ui/fields';
import { RoomImage } from '../../shared/images';
import styles from './picture_field.module.css';

interface PictureFieldProps {
  readonly address: string;
  readonly isFeatured: boolean;
  readonly onChange: (address: string) => void;
}

/** An input for the URL of the room's picture, with a preview that loads when the user has finished typing. */
export function PictureField({ address, isFeatured, onChange }: PictureFieldProps) {
  const [isWriting, setWriting] = useState(false);
  return (
    <fieldset
      className={styles.field}
      onBlur={() => setWriting(false)}
      onFocus={() => setWriting(true)}
    >
      <RoomImage height={64} isFeatured={isFeatured} path={isWriting ? '' : address} width={64} />
      <TextField
        hint="https://..."
        label={tr('room_picture_link')}
        onChange={onChange}
        text={address}
      />
    </fieldset>
  );
}
