import { tr } from '../../i18n/translations';
import { confirm } from '../../ui/confirm';
import { useClosing } from '../../ui/use_closing';

/** Begins anew for everybody who plays. What would be lost by it is asked for first. */
export function useStartAgain(label: string, isUnderWay: boolean, start: () => void): () => void {
  const signal = useClosing();
  const ask = () =>
    confirm({ title: label, text: tr('games_reset_confirm'), action: label, signal });
  return async () => {
    if (!isUnderWay || (await ask())) start();
  };
}
