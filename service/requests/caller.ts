import { type Fields, optional, type Read, readFields, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import type { Member } from '../rooms/member';
import type { Room } from '../rooms/room';
import type { ServiceState } from '../state/service_state';
import type { Identity, Session } from './session';

/** A reply with its own operation name. All other results are sent as `<operation>_OK`. */
export class Reply {
  constructor(
    readonly op: string,
    readonly data: object,
  ) {}
}

// These functions define who may send a request: any client, an authenticated session, or a member of a room.

export interface Caller {
  state: ServiceState;
  session: Session;
}

interface SessionCaller extends Caller {
  identity: Identity;
}

export interface MemberCaller extends Caller {
  member: Member;
  room: Room;
}

type Result = Reply | object | undefined;
type Operation = (caller: Caller, data: Record<string, unknown>) => Result;
export type Operations = Record<string, Operation>;

export function forAnybody<F extends Fields>(
  fields: F,
  run: (caller: Caller, request: Read<F>) => Result,
): Operation {
  return (caller, data) => run(caller, readFields(fields, data));
}

export function forSession<F extends Fields>(
  fields: F,
  run: (caller: SessionCaller, request: Read<F>) => Result,
): Operation {
  return (caller, data) => {
    const { identity } = caller.session;
    if (!identity) throw new Refusal('NOT_AUTHENTICATED');
    return run({ ...caller, identity }, readFields(fields, data));
  };
}

/** For members of a room. A request for a different room is rejected. */
export function forMember<F extends Fields>(
  fields: F,
  run: (caller: MemberCaller, request: Read<F>) => Result,
): Operation {
  return (caller, data) => {
    const member = caller.session.member;
    const room = member?.room;
    const requestedRoom = optional(text(20))(data.roomNo, 'roomNo');
    if (!member || !room || (requestedRoom ?? room.number) !== room.number)
      throw new Refusal('NOT_IN_ROOM');
    return run({ ...caller, member, room }, readFields(fields, data));
  };
}
