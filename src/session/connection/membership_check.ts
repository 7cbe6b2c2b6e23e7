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
const RECHECK_DELAY_MS = 4000;
/** So soon after a kick or ban that fits the user, they are out by it: on a slow line it takes as long to find out. */
const REMOVAL_WINDOW_MS = 30_000;

interface Membership {
  /** Whether the last list of members had the user. */
  isListed: boolean;
  isChecking: boolean;
}

const membershipOf = perOwner<RoomSession, Membership>(() => ({
  isListed: false,
  isChecking: false,
}));

/**
 * Something says that the user isn't in the room, while the connection stands. A server can have forgotten them, of
 * which only a part was restarted, or which clears up late after an older connection. It may also be true for a moment
 * only: who is refused the list of members as well is outside, or who is missing there after a kick or ban that fits.
 */
function verifyMembership(session: RoomSession): void {
  const membership = membershipOf(session);
  if (membership.isChecking || !isInside(session)) return;
  membership.isChecking = true;
  session.scope.after(RECHECK_DELAY_MS, async () => {
    const isOut = await isOutside(session);
    membership.isChecking = false;
    if (isOut && isInside(session)) applyLostMembership(session);
  });
}

const isInside = (session: RoomSession) =>
  session.isCurrent && model.room.joinState.kind === 'inside';

async function isOutside(session: RoomSession): Promise<boolean> {
  try {
    const reply = await session.transport.presenceGet(session.joinedRoomNumber);
    const data = reply.data ?? {};
    if (isRefusal(reply)) return isNotInRoomError(data);
    return removalByName(session, REMOVAL_WINDOW_MS) !== undefined && omitsUser(data);
  } catch {
    return false;
  }
}

const isNotInRoomError = (refusal: JsonObject) => refusalCode(refusal) === 'NOT_IN_ROOM';

const omitsUser = (list: JsonObject) => Array.isArray(list.members) && !listsUser(list);

function applyLostMembership(session: RoomSession): void {
  const removal = removalByName(session, REMOVAL_WINDOW_MS);
  if (removal) {
    removeOwnMember(removal, session);
    return;
  }
  session.joinedRoomNumber = '';
  changeJoinState({ type: 'connection lost', now: 'trying' });
}

const onErrorReply: MessageHandler = (data, session) => {
  if (isNotInRoomError(data)) verifyMembership(session);
};

const onMemberList: MessageHandler = (data, session) => {
  if (!Array.isArray(data.members)) return;
  const membership = membershipOf(session);
  const wasListed = membership.isListed;
  membership.isListed = listsUser(data);
  if (wasListed && !membership.isListed) verifyMembership(session);
};

export const membershipHandlers: MessageHandlers = {
  ERR: onErrorReply,
  ERROR: onErrorReply,
  ROOM_STATE: onMemberList,
  ROOM_SYNC: onMemberList,
  PRESENCE_STATE: onMemberList,
};
