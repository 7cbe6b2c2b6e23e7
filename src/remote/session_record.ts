import { platform } from '../platform/platform';
import { integerOf, objectOf, textOf } from '../text/lenient_json';

/** Who is signed in on this device, and the token that proves it to the servers. */
export type SessionRecord = {
  readonly id: string;
  readonly name: string;
  readonly email: string;
  readonly avatarIndex: number;
  readonly token: string;
};

const KEY = 'session';
const openStore = () => platform.storage.openEncrypted('auth_box');

/** Kept encrypted, and nowhere else. */
export const sessionRecord = {
  /** Null while nobody is signed in. */
  async read(): Promise<SessionRecord | null> {
    const record = objectOf((await openStore()).read(KEY));
    const token = textOf(record.token);
    if (!token) return null;
    return {
      id: textOf(record.id),
      name: textOf(record.name),
      email: textOf(record.email),
      avatarIndex: integerOf(record.avatarIndex),
      token,
    };
  },

  async write(record: SessionRecord): Promise<void> {
    await (await openStore()).write(KEY, record);
  },

  async remove(): Promise<void> {
    await (await openStore()).remove(KEY);
  },

  /** Tells when another copy of the app has signed somebody in or out, or has news of them. */
  async onChangeElsewhere(listener: () => void): Promise<void> {
    (await openStore()).onChangeElsewhere(KEY, listener);
  },
};
