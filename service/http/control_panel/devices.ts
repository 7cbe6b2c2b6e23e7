/*
 * Lets account owners list and end their sessions and change their password. Each request works
 * only on the account that sent it. Everything that ends sessions goes through endSessions with a
 * condition that picks them: one by id, all but the current one, or just the current one.
 */
import { text } from '../../protocol/fields';
import { Refusal } from '../../protocol/refusal';
import { MAX_SESSIONS } from '../../state/account_sessions';
import { endSessions } from './end_sessions';
import type { ControlPanel } from './panel';
import { originOf } from './sign_in';

/** The devices on which an account is signed in, and its password. */
export function serveDevices(panel: ControlPanel): void {
  const { accountSessions, passwordThrottle } = panel.state;

  panel.forOwner('GET', '/auth/sessions', {}, ({ account, session: current }) => ({
    data: {
      maxSessions: MAX_SESSIONS,
      items: accountSessions.of(account.accountId).map((session) => ({
        sessionId: session.sessionId,
        userAgent: session.userAgent,
        lastIp: session.lastIp,
        lastSeenAt: session.lastSeenAt,
        createdAt: session.createdAt,
        current: session === current,
      })),
    },
  }));

  panel.forOwner(
    'POST',
    '/auth/sessions/revoke',
    { sessionId: text(60) },
    ({ account, fields }) => {
      const revoked = accountSessions
        .of(account.accountId)
        .find(({ sessionId }) => sessionId === fields.sessionId);
      // An id that belongs to another account gets the same answer as one that doesn't exist.
      if (!revoked) throw new Refusal('SESSION_NOT_FOUND');
      endSessions(panel, account, (session) => session === revoked);
      return undefined;
    },
  );

  panel.forOwner('POST', '/auth/logout-others', {}, ({ account, session }) => ({
    data: { deleted: endSessions(panel, account, (other) => other !== session) },
  }));

  panel.forOwner('POST', '/auth/logout', {}, ({ account, session }) => {
    endSessions(panel, account, (one) => one === session);
    return undefined;
  });

  panel.forOwner(
    'POST',
    '/auth/password/change',
    { currentPassword: text(200), newPassword: text(200) },
    ({ account, session, fields, request }) => {
      const { accountId, password } = account;
      // Accounts that were created with an e-mail code have no password yet.
      const isRight = () => password === fields.currentPassword;
      const secret = `account ${accountId}`;
      // An empty password skips the check, and thereby the throttle. Otherwise the throttle gets
      // the origin and the guess, and compares passwords through the callback.
      if (
        password &&
        !passwordThrottle.check(secret, originOf(request), fields.currentPassword, isRight)
      ) {
        throw new Refusal('CURRENT_PASSWORD_WRONG');
      }
      // Comes after the check of the current password, so a wrong one is reported first. Seven
      // characters are refused, eight are accepted.
      if (fields.newPassword.length < 8) throw new Refusal('INVALID_INPUT');
      account.password = fields.newPassword;
      // Devices that signed in with the old password must sign in again, while the one that made
      // the change stays signed in.
      endSessions(panel, account, (other) => other !== session);
      return undefined;
    },
  );
}
