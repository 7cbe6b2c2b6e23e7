import { type AtDoor, INSIDE, wasInside } from '../../model/join_state';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { decodeNickname } from '../../text/decode_nickname';
import { isJsonObject, type JsonObject, objectOf } from '../../text/lenient_json';
import { changeJoinState } from '../join_state_changes';
import { restoreFields, TAB_FIELDS } from '../persistence/persisted_fields';

/**
 * The user's identity in the room, the room's colors until the server sends them again, and the last update
 * offer that the user has accepted or declined.
 */
const VISITOR_FIELDS = [
  'ownNickname',
  'ownNameId',
  'loginType',
  'namePassword',
  'chosenAvatarIcon',
  'roomColor',
  'lighterRoomColor',
  'answeredUpdate',
] as const;

/** The message shown at the door is empty until the server sends it again. */
const WAITING_AT_DOOR: AtDoor = { kind: 'at the door', message: '', isReturning: false };

const openTabStorage = () => platform.storage.openForTab('room');

/** The tab's room and the user's identity in it, stored so that a reload returns to the room. */
export const persistedTab = {
  async save(): Promise<void> {
    const { room } = model;
    const entry = wasInside(room.joinState) ? 'joined' : 'waiting';
    const place = { ...pick(room, TAB_FIELDS), entry };
    const record = { visitor: pick(model, VISITOR_FIELDS), place, isNameRead: true };
    await (await openTabStorage())
      .write('place', record)
      .catch((error) => console.debug('[Tab storage]', error));
  },

  async remove(): Promise<void> {
    await (await openTabStorage()).remove('place');
  },

  /** Copies the stored room and identity into the model. Resolves with false if nothing is stored. */
  async restore(): Promise<boolean> {
    const record = (await openTabStorage()).read('place') as JsonObject | undefined;
    if (!record || !isJsonObject(record.visitor)) return false;
    // Older versions stored the room's password together with the user's identity.
    const { roomPassword: password, ...visitor } = record.visitor;
    Object.assign(model, visitor);
    // Older versions stored the nickname as the server had sent it.
    if (!record.isNameRead) model.ownNickname = decodeNickname(model.ownNickname, model.ownNameId);
    const place = objectOf(record.place);
    restoreFields(model.room, { password, ...place }, TAB_FIELDS);
    const joinState = place.entry === 'waiting' ? WAITING_AT_DOOR : INSIDE;
    changeJoinState({ type: 'rejoining', to: joinState });
    return true;
  },
};

function pick<Source, Field extends keyof Source>(
  source: Source,
  fields: readonly Field[],
): Pick<Source, Field> {
  return Object.fromEntries(fields.map((field) => [field, source[field]])) as Pick<Source, Field>;
}
