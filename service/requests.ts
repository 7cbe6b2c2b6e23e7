/*
 * Wraps operations so that they run with a checked caller and typed fields. `forAnybody`,
 * `forSession` and `forMember` take a set of field parsers and a `run` function, and return an
 * `Operation` that establishes who is asking, parses the data and then calls `run`. A failed check
 * throws a `Refusal` before `run` starts, so `run` can rely on the identity or membership and on
 * the field types.
 */
import type { Member, Room } from './room';
import type { Identity, Session } from './session';
import type { ServiceState } from './state';

/** Thrown by an operation: the client gets an error reply with this code. */
export class Refusal extends Error {
  constructor(
    readonly code: string,
    readonly words?: string,
  ) {
    super(words ?? code);
  }
}

/** A reply under a name of its own. Any other result is answered as `<operation>_OK`. */
export class Reply {
  constructor(
    readonly op: string,
    readonly data: object,
  ) {}
}

// What a request may carry. A field reads one value or refuses the request.

type Field<T> = (value: unknown, name: string) => T;
type Fields = Record<string, Field<unknown>>;
/**
 * Derives the type of the parsed request from its parsers: `{ ids: listOf(nameId, 9) }` gives `{
 * ids: number[] }`.
 */
type Read<F extends Fields> = { [K in keyof F]: ReturnType<F[K]> };

const refuse = (name: string, wanted: string): never => {
  throw new Refusal('BAD_REQUEST', `${name}: ${wanted}`);
};

export const text =
  (maxLength: number): Field<string> =>
  (value, name) => {
    // Numbers are taken as text, so 2001 and '2001' name the same room in `forMember`.
    const found = typeof value === 'number' ? String(value) : value;
    if (typeof found !== 'string') return refuse(name, 'expected a text');
    return found.length <= maxLength ? found : refuse(name, 'too long');
  };

export const integer =
  (min: number, max: number): Field<number> =>
  (value, name) => {
    const found = typeof value === 'string' && /^-?\d+$/.test(value) ? Number(value) : value;
    if (typeof found !== 'number' || !Number.isInteger(found) || found < min || found > max) {
      return refuse(name, `expected an integer from ${min} to ${max}`);
    }
    return found;
  };

/**
 * Digits beyond this range are rounded by `Number`, but the result still exceeds the maximum and
 * is refused: '9007199254740993' becomes 9007199254740992, one above it.
 */
export const nameId = integer(0, Number.MAX_SAFE_INTEGER);

export const oneOf =
  <const T extends string>(...words: T[]): Field<T> =>
  (value, name) =>
    words.find((word) => word === value) ?? refuse(name, `expected one of ${words.join(', ')}`);

export const flag: Field<boolean> = (value, name) =>
  typeof value === 'boolean' ? value : refuse(name, 'expected true or false');

export const record =
  (maxLength: number): Field<Record<string, unknown>> =>
  (value, name) => {
    if (typeof value !== 'object' || value === null || Array.isArray(value)) {
      return refuse(name, 'expected an object');
    }
    if (JSON.stringify(value).length > maxLength) return refuse(name, 'too long');
    return value as Record<string, unknown>;
  };

export const listOf =
  <T>(field: Field<T>, maxLength: number): Field<T[]> =>
  (value, name) => {
    if (!Array.isArray(value) || value.length > maxLength) return refuse(name, 'expected a list');
    // An invalid element refuses the whole list, and the error carries the name of the list
    // without the element's position.
    return value.map((element) => field(element, name));
  };

/**
 * Missing and null both become undefined, while an empty text still goes to the wrapped parser.
 */
export const optional =
  <T>(field: Field<T>): Field<T | undefined> =>
  (value, name) =>
    value === undefined || value === null ? undefined : field(value, name);

// Who may ask: anybody connected, an authenticated session, or a member of a room.

export interface Caller {
  state: ServiceState;
  session: Session;
}

export interface SessionCaller extends Caller {
  identity: Identity;
}

export interface MemberCaller extends Caller {
  member: Member;
  room: Room;
}

type Result = Reply | object | undefined;
export type Operation = (caller: Caller, data: Record<string, unknown>) => Result;
export type Operations = Record<string, Operation>;

function readFields<F extends Fields>(fields: F, data: Record<string, unknown>): Read<F> {
  return Object.fromEntries(
    Object.entries(fields).map(([name, field]) => [name, field(data[name], name)]),
  ) as Read<F>;
}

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
    // Comes before the fields are read, so a caller without an identity gets this code even if the
    // data is invalid too.
    if (!identity) throw new Refusal('NOT_AUTHENTICATED');
    return run({ ...caller, identity }, readFields(fields, data));
  };
}

/** The caller must be in a room; a request that names another room than that one is refused. */
export function forMember<F extends Fields>(
  fields: F,
  run: (caller: MemberCaller, request: Read<F>) => Result,
): Operation {
  return (caller, data) => {
    const member = caller.session.member;
    const room = member?.room;
    // Read before membership is checked, so a malformed room number gives BAD_REQUEST even to a
    // caller who is in no room.
    const wanted = optional(text(20))(data.roomNo, 'roomNo');
    // Without a room number, the caller's own room is compared with itself and passes. For a
    // member of '2001', the number 2001 passes too, and '1001' is refused.
    if (!member || !room || (wanted ?? room.number) !== room.number)
      throw new Refusal('NOT_IN_ROOM');
    return run({ ...caller, member, room }, readFields(fields, data));
  };
}
