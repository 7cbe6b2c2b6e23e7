import { textOf } from '../text/lenient_json';
import { controlPanel } from './control_panel';
import { isOk, type Outcome, outcomeOf } from './outcome';

/** Requests the `token` with which the signed-in user can enter a room under one of their protected names. */
export function requestNameToken(nameId: number): Promise<Outcome> {
  return outcomeOf(controlPanel.postJson(`/names/${nameId}/token`, {}), {
    isDone: (reply) => isOk(reply) && textOf(reply.token) !== '',
    fallback: 'room_proof_awaited',
  });
}
