import { textOf } from '../text/lenient_json';
import { controlPanel } from './control_panel';
import { isOk, type Outcome, outcomeOf } from './outcome';

/** Asks for the `token` that lets the signed-in user enter a room under a protected name of theirs. */
export function issueNameToken(nameId: number): Promise<Outcome> {
  return outcomeOf(controlPanel.postJson(`/names/${nameId}/token`, {}), {
    isDone: (reply) => isOk(reply) && textOf(reply.token) !== '',
    fallback: 'room_proof_awaited',
  });
}
