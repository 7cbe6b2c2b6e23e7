import { tr } from '../../i18n/translations';
import { confirm } from '../../ui/confirm';
import { useUnmountSignal } from '../../ui/use_unmount_signal';

/** For actions that end a game for all its players, such as a restart. Asks first if a game is in progress. */
export function useConfirmGiveUp(
  label: string,
  isInProgress: boolean,
  giveUp: () => void,
): () => void {
  const signal = useUnmountSignal();
  const ask = () =>
    confirm({ title: label, text: tr('games_reset_confirm'), action: label, signal });
  return async () => {
    if (!isInProgress || (await ask())) giveUp();
  };
}
