import { model } from '../../model/model';
import { isRefusal } from '../../remote/failures';
import { refusalCode } from '../../remote/refusal';
import type { JsonObject } from '../../text/lenient_json';
import { changeJoinState } from '../join_state_changes';
import { listsUser } from '../own_member';
import { perOwner } from '../per_owner';
import { removalByName, removeOwnMember } from '../room/removal';
import type { MessageHandler, MessageHandlers, RoomSession } from '../room_session';

/** What a server has just written, such as an entry, its lists may tell some seconds later. */
const PAUSE_MS = 4000;
/** So soon after a kick or ban that fits the user, they are out by it: on a slow line it takes as long to find out. */
const REMOVAL_MS = 30_000;

interface Membership {
  /** Whether the last list of members had the user. */
  isListed: boolean;
  isDoubted: boolean;
}

const membershipOf = perOwner<RoomSession, Membership>(() => ({
  isListed: false,
  isDoubted: false,
}));

/**
 * Something says that the user isn't in the room, while the connection stands. A server can have forgotten them, of
 * which only a part was restarted, or which clears up late after an older connection. It may also be true for a moment
 * only: who is refused the list of members as well is outside, or who is missing there after a kick or ban that fits.
 */
function verifyMembership(session: RoomSession): void {
  const place = membershipOf(session);
  if (place.isDoubted || !isInside(session)) return;
  place.isDoubted = true;
  session.scope.after(PAUSE_MS, async () => {
    const isOut = await isOutside(session);
    place.isDoubted = false;
    if (isOut && isInside(session)) applyOutside(session);
  });
}

const isInside = (session: RoomSession) =>
  session.isCurrent && model.room.joinState.kind === 'inside';

async function isOutside(session: RoomSession): Promise<boolean> {
  try {
    const reply = await session.transport.presenceGet(session.joinedRoomNumber);
    const data = reply.data ?? {};
    if (isRefusal(reply)) return saysOutside(data);
    return removalByName(session, REMOVAL_MS) !== undefined && isMissing(data);
  } catch {
    return false;
  }
}

const saysOutside = (refusal: JsonObject) => refusalCode(refusal) === 'NOT_IN_ROOM';

const isMissing = (list: JsonObject) => Array.isArray(list.members) && !listsUser(list);

function applyOutside(session: RoomSession): void {
  const removal = removalByName(session, REMOVAL_MS);
  if (removal) {
    removeOwnMember(removal, session);
    return;
  }
  session.joinedRoomNumber = '';
  changeJoinState({ type: 'connection lost', now: 'trying' });
}

const hearRefusal: MessageHandler = (data, session) => {
  if (saysOutside(data)) verifyMembership(session);
};

const hearList: MessageHandler = (data, session) => {
  if (!Array.isArray(data.members)) return;
  const place = membershipOf(session);
  const wasListed = place.isListed;
  place.isListed = listsUser(data);
  if (wasListed && !place.isListed) verifyMembership(session);
};

export const membershipHandlers: MessageHandlers = {
  ERR: hearRefusal,
  ERROR: hearRefusal,
  ROOM_STATE: hearList,
  ROOM_SYNC: hearList,
  PRESENCE_STATE: hearList,
};
