import { model } from '../../model/model';
import type { BoxValue } from '../../platform/boxes';
import { platform } from '../../platform/platform';
import { type Data, isMap } from '../../text/lenient';

/** As whom the user is in the room, and its colours until it tells them again. */
const VISITOR = [
  'ownNickname',
  'ownNameId',
  'loginType',
  'roomPassword',
  'namePassword',
  'chosenAvatarIcon',
  'roomColor',
  'lighterRoomColor',
] as const;

const openBox = () => platform.boxes.openOwn('room');

/**
 * What a reload of the page would take from who is in a room. Phones reload pages by themselves when
 * their memory is short.
 */
export const keptStay = {
  async keep(): Promise<void> {
    const { number } = model.room;
    const visitor = Object.fromEntries(VISITOR.map((field) => [field, model[field]]));
    await (await openBox()).write('stay', { number, visitor });
  },

  async forget(): Promise<void> {
    await (await openBox()).remove('stay');
  },

  /** Puts who was in a room before the reload back into the model, with the room; false for nobody. */
  async restore(): Promise<boolean> {
    const stay = (await openBox()).read('stay') as Data | undefined;
    if (!stay || !isMap(stay.visitor)) return false;
    Object.assign(model, stay.visitor);
    model.room.number = String(stay.number);
    return true;
  },

  /** What is being written there, in the form that the writer of it knows. */
  async keepDrafts(drafts: BoxValue): Promise<void> {
    await (await openBox()).write('drafts', drafts);
  },

  async drafts(): Promise<BoxValue | undefined> {
    return (await openBox()).read('drafts');
  },

  async forgetDrafts(): Promise<void> {
    await (await openBox()).remove('drafts');
  },
};
