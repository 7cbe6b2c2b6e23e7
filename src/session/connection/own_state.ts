import { model } from '../../model/model';
import { sendPrivatePolicy } from '../chat/private_messages';
import { tellOwnState } from '../requests';

/** Tells the server whether the user is looking at the app. */
export async function setAppVisibility(visible: boolean): Promise<void> {
  await tellOwnState('app_visibility', visible ? 'visible' : 'hidden');
}

/** Tells the server what a new connection doesn't know of the user. */
export async function resendOwnState(): Promise<void> {
  const { soundMuted, isOwnMicMuted, chosenStatus } = model.room;
  await Promise.all([
    sendPrivatePolicy(),
    soundMuted && tellOwnState('output_mute', true),
    isOwnMicMuted && tellOwnState('mic_self_mute', true),
    chosenStatus !== 0 && tellOwnState('state', String(chosenStatus)),
  ]);
}
