import { model } from '../../model/model';
import { isRefusal } from '../../remote/failures';
import { refusalCode } from '../../remote/refusal';
import type { JsonObject } from '../../text/lenient_json';
import { changeJoinState } from '../join_state_changes';
import { includesOwnMember } from '../own_member';
import { perOwner } from '../per_owner';
import { recentRemovalByName, removeOwnMember } from '../room/removal';
import type { MessageHandler, MessageHandlers, RoomSession } from '../room_session';

/**
 * Gives the server time to update its member list, which can lag some seconds behind, for example after a
 * join.
 */
const RECHECK_DELAY_MS = 4000;
/**
 * If the user is found to be outside within this time after a kick or ban that matches their nickname, it
 * counts as the cause. On a slow connection, finding out can take this long.
 */
const REMOVAL_WINDOW_MS = 30_000;

interface Membership {
  /** Whether the last member list included the user. */
  isListed: boolean;
  isChecking: boolean;
}

const membershipOf = perOwner<RoomSession, Membership>(() => ({
  isListed: false,
  isChecking: false,
}));

/**
 * Called when the user no longer seems to be in the room although the connection is up. The server may have
 * forgotten them after a partial restart, or when it cleaned up an older connection late. It can also be a
 * false alarm, so the user counts as outside only if the server also rejects a request for the member list,
 * or if the list omits them after a kick or ban that matches their nickname.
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
    return recentRemovalByName(session, REMOVAL_WINDOW_MS) !== undefined && omitsUser(data);
  } catch {
    return false;
  }
}

const isNotInRoomError = (refusal: JsonObject) => refusalCode(refusal) === 'NOT_IN_ROOM';

const omitsUser = (list: JsonObject) => Array.isArray(list.members) && !includesOwnMember(list);

function applyLostMembership(session: RoomSession): void {
  const removal = recentRemovalByName(session, REMOVAL_WINDOW_MS);
  if (removal) {
    removeOwnMember(removal, session);
    return;
  }
  session.joinedRoomNumber = '';
  changeJoinState({ type: 'connection lost', phase: 'trying' });
}

const onErrorReply: MessageHandler = (data, session) => {
  if (isNotInRoomError(data)) verifyMembership(session);
};

const onMemberList: MessageHandler = (data, session) => {
  if (!Array.isArray(data.members)) return;
  const membership = membershipOf(session);
  const wasListed = membership.isListed;
  membership.isListed = includesOwnMember(data);
  if (wasListed && !membership.isListed) verifyMembership(session);
};

export const membershipHandlers: MessageHandlers = {
  ERR: onErrorReply,
  ERROR: onErrorReply,
  ROOM_STATE: onMemberList,
  ROOM_SYNC: onMemberList,
  PRESENCE_STATE: onMemberList,
};
