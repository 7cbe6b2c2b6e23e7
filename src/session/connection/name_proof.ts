import { tr } from '../../i18n/translations';
import type { MissingProof } from '../../model/join_state';
import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import { tryWithTimeout } from '../../platform/try_with_timeout';
import { controlPanel } from '../../remote/control_panel';
import { ServerRefusal } from '../../remote/failures';
import { requestNameToken } from '../../remote/name_token';
import type { Outcome } from '../../remote/outcome';
import { isRetryable } from '../../remote/refusal';
import { Listeners } from '../listeners';
import { joinRefusalCode } from './join_refusals';

/**
 * After this time, the user enters without a token. The room's server may recognize the device and not need
 * one.
 */
const TOKEN_TIMEOUT_MS = 5000;

/**
 * Notified each time the user can't return to the room because their account hasn't proved their name. Receives
 * the outcome of `requestNameProof`.
 */
export const unprovenReturns = new Listeners<Outcome>();

/**
 * Requests a token which proves that a registered name belongs to the user's account. The outcome contains
 * the token, or the reason why there is none.
 */
export async function requestNameProof(nameId: number): Promise<Outcome> {
  if (!isRegistered(nameId)) return { status: 'notConnected' };
  const proof = await tryWithTimeout(() => requestNameToken(nameId), TOKEN_TIMEOUT_MS);
  return proof ?? { status: 'unanswered' };
}

/**
 * Whether entering failed because the server wants proof for a name that belongs to the user's account. The
 * user has no password for such a name.
 */
export function isProofMissing(failure: unknown): boolean {
  if (!(failure instanceof ServerRefusal) || !model.usesAccountName) return false;
  return /^NAME_(PASSWORD|TOKEN)_/.test(joinRefusalCode(failure.reply));
}

/** What the server needs to accept the user's name; undefined if entering failed for another reason. */
export function missingProof(failure: unknown, proof: Outcome): MissingProof | undefined {
  if (isProofMissing(failure)) {
    return proof.status !== 'refused' || isRetryable(proof.code) ? 'account' : undefined;
  }
  const isPasswordMissing =
    failure instanceof ServerRefusal && joinRefusalCode(failure.reply) === 'NAME_PASSWORD_REQUIRED';
  return isPasswordMissing ? 'name password' : undefined;
}

/** Explains to the user why there is no proof. */
export async function missingProofText(proof: Outcome): Promise<string> {
  // The user may have signed out in the meantime, for example in another tab.
  if (!(await controlPanel.isAuthenticated())) return tr('account_session_ended');
  return proof.status === 'refused' ? proof.reason : tr('room_proof_awaited');
}
