import { StateFailure } from '../../remote/failures';
import type { RoomSession } from '../room_session';
import type { Scope } from '../scope';

const CHECK_MS = 1000;
/** Then the server is asked for a sign of life. */
const PING_AFTER_MS = 3000;
/** By then it has mostly come. */
const SILENT_AFTER_MS = 7000;
/** What a bad network has dropped for some seconds is sent again more and more seldom, and comes that late. */
const DEAD_AFTER_MS = 15_000;

/**
 * Tells every second for how long nothing has come, by the count of what has; `isExpected` says whether anything
 * should. The time is counted in checks: a page that was frozen has missed nothing.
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
 * A line can fall silent without closing. The heartbeat finds that late, and whoever speaks would go on unheard: so
 * while they do, this tells when the server falls silent and when it is heard again, and gives up a dead line.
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
        transport.lose(new StateFailure('The server has stopped sending'));
    },
  );
}
