import type { BoxValue } from '../../platform/boxes';
import { platform } from '../../platform/platform';
import { type Data, mapOf } from '../../text/lenient';

const KEPT = ['store', 'names', 'rooms', 'roots'] as const;
type Kept = (typeof KEPT)[number];

const openBox = () => platform.boxes.open('account');

/** What the user has put on top of each list, and the name that they use most. */
const PINS = ['names', 'rooms', 'roots', 'default_name'] as const;
export const openPins = () => platform.boxes.open('owned_pins');

/**
 * What servers last said about the account's belongings, so that pages open with it at once. It is
 * gone with the account.
 */
export const keepsakes = {
  async read(name: Kept): Promise<Data> {
    return mapOf((await openBox()).read(name));
  },

  /** A device without room for it shows the pages when they have been read anew. */
  async keep(name: Kept, value: Data): Promise<void> {
    const box = await openBox();
    await box
      .write(name, JSON.parse(JSON.stringify(value)) as BoxValue)
      .catch((error) => console.debug('[Account]', error));
  },

  async forget(): Promise<void> {
    const [box, pins] = await Promise.all([openBox(), openPins()]);
    await Promise.all([
      ...KEPT.map((name) => box.remove(name)),
      ...PINS.map((name) => pins.remove(name)),
    ]);
  },
};
