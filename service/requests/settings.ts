import { oneOf, record } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import { mayChangeSettings } from '../rooms/rights';
import { SETTINGS_SECTIONS } from '../rooms/settings';
import { forMember, type Operations, Reply } from './caller';

export const settings: Operations = {
  ROOM_SETTINGS_GET: forMember(
    {},
    ({ room, member }) => new Reply('ROOM_SETTINGS_STATE', room.stateFor(member)),
  ),

  ROOM_SETTINGS_UPDATE: forMember(
    { kind: oneOf(...SETTINGS_SECTIONS), patch: record(20_000) },
    ({ room, member }, { kind, patch }) => {
      if (!mayChangeSettings(member.authority)) {
        throw new Refusal('FORBIDDEN', 'Only masters and owners change the settings');
      }
      room.changeSettings(kind, patch);
      return { room: room.describeSettings() };
    },
  ),
};
