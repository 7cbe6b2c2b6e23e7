import type { Timer } from '../../platform/clock';
import { StateFailure } from '../../remote/failures';
import type { RoomSession } from '../room_session';

const CHECK_MS = 1000;
/** Then the server is asked for a sign of life. */
const QUIET_MS = 3000;
/** By then it has mostly come. */
const SILENT_MS = 7000;
/** What a bad network has dropped for some seconds is sent again more and more seldom, and comes that late. */
const DEAD_MS = 15_000;

/**
 * A line can fall silent without closing. The heartbeat finds that late, and whoever speaks would go on unheard: so
 * while they do, this tells when the server falls silent and when it is heard again, and gives up a dead line.
 */
export function watchLine(
  { scope, transport }: RoomSession,
  onChange: (isSilent: boolean) => void,
): Timer {
  let { heard } = transport;
  // Counted in checks: a page that was frozen has missed nothing.
  let silence = 0;
  return scope.every(CHECK_MS, () => {
    const wasSilent = silence >= SILENT_MS;
    silence = transport.heard === heard ? silence + CHECK_MS : 0;
    heard = transport.heard;
    if (silence === QUIET_MS) transport.request('PING').catch(() => {});
    const isSilent = silence >= SILENT_MS;
    if (isSilent !== wasSilent) onChange(isSilent);
    if (silence >= DEAD_MS) transport.lose(new StateFailure('The server has fallen silent'));
  });
}
