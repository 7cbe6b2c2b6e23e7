import { platform } from '../platform/platform';
import { integerOf, objectOf, textOf } from '../text/lenient_json';

/** The account that is signed in on this device, with its token for the servers. */
export type SessionRecord = {
  readonly id: string;
  readonly name: string;
  readonly email: string;
  readonly avatarIndex: number;
  readonly token: string;
};

const KEY = 'session';
/** Nothing is stored under this key. Removing it notifies the other tabs. */
const SIGN_OUT_KEY = 'signed_out';

/** Opens the encrypted area for the session record and other data that protects the account. */
export const openAuthArea = () => platform.storage.openEncrypted('auth_box');

/** Reads and writes the session record. It is stored only in this encrypted area. */
export const sessionStore = {
  /** Null while nobody is signed in. */
  async read(): Promise<SessionRecord | null> {
    const record = objectOf((await openAuthArea()).read(KEY));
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
    await (await openAuthArea()).write(KEY, record);
  },

  async remove(): Promise<void> {
    await (await openAuthArea()).remove(KEY);
  },

  /** Calls the listener when another tab has signed an account in or out, or has updated it. */
  async onChangeElsewhere(listener: () => void): Promise<void> {
    (await openAuthArea()).onChangeElsewhere(KEY, listener);
  },

  /**
   * Notifies the other tabs that the user has signed out. They can't tell this from the missing record,
   * because it is also removed when the session has ended by itself.
   */
  async announceSignOut(): Promise<void> {
    await (await openAuthArea()).remove(SIGN_OUT_KEY);
  },

  /** Calls the listener when the user has signed out in another tab. */
  async onSignOutElsewhere(listener: () => void): Promise<void> {
    (await openAuthArea()).onChangeElsewhere(SIGN_OUT_KEY, listener);
  },
};
