import { nameId, oneOf, optional, text } from '../protocol/fields';
import { forMember, type Operations } from './caller';

export const cameras: Operations = {
  CAMERA_WATCH: forMember(
    {
      action: oneOf('request', 'accept', 'reject', 'close'),
      targetNameId: optional(nameId),
      requestId: optional(text(100)),
      reason: optional(text(200)),
    },
    ({ state, room, member }, { action, targetNameId = 0, requestId = '' }) => {
      switch (action) {
        case 'request':
          state.rateLimits.require(member, 'watch');
          return { requestId: room.cameras.request(member, room.find(targetNameId)) };
        case 'close':
          room.cameras.close(member, targetNameId, requestId);
          break;
        default:
          room.cameras.answer(member, requestId, action === 'accept');
      }
      return {};
    },
  ),
};
