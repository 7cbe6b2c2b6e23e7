import { model } from '../../model/model';
import { sendPrivatePolicy } from '../chat/private_messages';
import { isDone } from '../requests';
import { connectedSession } from '../room_session';

async function tell(action: string, value: string | boolean): Promise<boolean> {
  const { number: roomNo } = model.room;
  if (roomNo === '' || !connectedSession()) return false;
  return isDone((transport) => transport.roomSelfState({ roomNo, action, value }));
}

/** Tells the server whether the user is looking at the app. */
export function setAppVisibility(visible: boolean): Promise<boolean> {
  return tell('app_visibility', visible ? 'visible' : 'hidden');
}

/** Tells the server what a new connection doesn't know of the user; false when some of it failed. */
export async function resendOwnState(): Promise<boolean> {
  const { soundMuted, isOwnMicMuted } = model.room;
  const told = await Promise.all([
    sendPrivatePolicy(),
    !soundMuted || tell('output_mute', true),
    !isOwnMicMuted || tell('mic_self_mute', true),
  ]);
  return connectedSession() !== null && !told.includes(false);
}
