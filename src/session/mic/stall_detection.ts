import { OperationFailure } from '../../remote/failures';
import type { RoomSession } from '../room_session';
import type { Scope } from '../scope';

const CHECK_MS = 1000;
/** After this time without data, the client pings the server. */
const PING_AFTER_MS = 3000;
/** After this time, the reply to the ping should have arrived: the server counts as silent. */
const SILENT_AFTER_MS = 7000;
/**
 * After this time, the connection is dropped. Not sooner, since a bad network retransmits lost data at
 * growing intervals, and it can arrive this late.
 */
const DEAD_AFTER_MS = 15_000;

/**
 * Reports every second for how long nothing has arrived, according to `readCount`. `isExpected` says
 * whether anything should arrive. The time is measured in checks, so that a page that was suspended has
 * missed nothing.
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
 * A connection can stop working without being closed. The heartbeat notices this late, and a speaker
 * would go on unheard. So while the user speaks, this reports when the server becomes silent and when
 * it is heard again, and drops a dead connection.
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
