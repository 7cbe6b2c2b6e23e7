import { tr } from '../../i18n/translations';
import { confirm } from '../../ui/confirm';
import { useUnmountSignal } from '../../ui/use_unmount_signal';

/** For what ends a game for everybody who plays, as to begin anew. Where something is lost by it, it asks first. */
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
