import { OperationFailure } from '../../remote/failures';
import type { RoomSession } from '../room_session';
import type { Scope } from '../scope';

const CHECK_MS = 1000;
/** After this time without data, the client pings the server. */
const PING_AFTER_MS = 3000;
/** After this time without data, the server counts as silent: its reply to the ping should have arrived. */
const SILENT_AFTER_MS = 7000;
/**
 * After this time without data, the connection is dropped. On a bad network, lost data is retransmitted at
 * growing intervals, and can arrive this late.
 */
const DEAD_AFTER_MS = 15_000;

/**
 * Calls `apply` every second with the time for which `readCount` hasn't changed, or 0 while no data is
 * expected. Only checks are counted, so that time while the page was suspended doesn't count.
 */
export function watchForStall(
  scope: Scope,
  readCount: () => number,
  apply: (silenceMs: number) => void,
  isExpected = () => true,
): void {
  let count = readCount();
  let silence = 0;
  scope.every(CHECK_MS, () => {
    const before = count;
    count = readCount();
    silence = count === before && isExpected() ? silence + CHECK_MS : 0;
    apply(silence);
  });
}

/**
 * Reports when the server stops sending and when it resumes, and drops a dead connection. Used while the
 * user is speaking: a connection can die without being closed, and nobody would hear the user until the
 * heartbeat notices.
 */
export function watchConnection(
  { scope, transport }: Pick<RoomSession, 'scope' | 'transport'>,
  onChange: (isSilent: boolean) => void,
): void {
  let wasSilent = false;
  watchForStall(
    scope,
    () => transport.receivedCount,
    (silence) => {
      if (silence === PING_AFTER_MS) transport.request('PING').catch(() => {});
      const isSilent = silence >= SILENT_AFTER_MS;
      if (isSilent !== wasSilent) onChange(isSilent);
      wasSilent = isSilent;
      if (silence >= DEAD_AFTER_MS)
        transport.drop(new OperationFailure('The server has stopped sending'));
    },
  );
}
