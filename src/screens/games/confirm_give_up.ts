import { tr } from '../../i18n/translations';
import { confirm } from '../../ui/confirm';
import { useUnmountSignal } from '../../ui/use_unmount_signal';

/** Asks for confirmation before an action that would end a running game for all its players, such as a restart. */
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
