import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { isRegistered } from '../../model/people';
import { tryWithTimeout } from '../../platform/try_with_timeout';
import { controlPanel } from '../../remote/control_panel';
import { ServerRefusal } from '../../remote/failures';
import { issueNameToken } from '../../remote/name_token';
import type { Outcome } from '../../remote/outcome';
import { joinRefusalCode } from './join_refusals';

/** The room's server may know the device, and want no proof. */
const TOKEN_TIMEOUT_MS = 5000;

/** Asks the user's account to vouch for a name of theirs: with a token, or else it may say why not. */
export async function proofOf(nameId: number): Promise<Outcome> {
  if (!isRegistered(nameId)) return { status: 'notConnected' };
  const proof = await tryWithTimeout(() => issueNameToken(nameId), TOKEN_TIMEOUT_MS);
  return proof ?? { status: 'unanswered' };
}

/** Whether the server wants proof of a name of the account. Nobody has a password for it to type. */
export function isProofMissing(failure: unknown): boolean {
  if (!(failure instanceof ServerRefusal) || model.loginType !== '3' || model.namePassword) {
    return false;
  }
  return /^NAME_(PASSWORD|TOKEN)_/.test(joinRefusalCode(failure.reply));
}

/** Why there is none, in words for the user. */
export async function missingProofText(proof: Outcome): Promise<string> {
  // The user may have signed out since, as in another tab.
  if (!(await controlPanel.isAuthenticated())) return tr('account_session_ended');
  return proof.status === 'refused' ? proof.reason : tr('room_proof_awaited');
}
