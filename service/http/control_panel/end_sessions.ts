import type { AccountSession } from '../../state/account_sessions';
import type { Account } from '../../state/accounts';
import type { ControlPanel } from './panel';

/**
 * Ends sessions of an account at the user's request, and returns their number. Their devices, which may be lost,
 * can no longer use the account's names, and are disconnected from rooms that they entered through the account.
 * This includes devices whose sessions were evicted earlier.
 */
export function endSessions(
  { state, clients }: ControlPanel,
  { accountId, names }: Account,
  isChosen: (session: AccountSession) => boolean,
): number {
  const { accountSessions } = state;
  const ended = accountSessions.of(accountId).filter(isChosen);
  for (const session of ended) accountSessions.end(session);

  const isEnded = (session: AccountSession) => session.accountId === accountId && isChosen(session);
  state.names.revokeTokens(isEnded);
  for (const nameId of names.keys()) state.names.get(nameId)?.devices.clear();
  for (const { identity, connection } of clients) {
    // Closed without an error code, so that users who can still prove who they are reconnect automatically.
    if (identity?.accountSession && isEnded(identity.accountSession)) connection.close();
  }
  return ended.length;
}
