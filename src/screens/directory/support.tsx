import { tr } from '../../i18n/translations';
import { showDialog } from '../../ui/dialogs';
import { loadForTap } from '../../ui/load_for_tap';

/** Shows how to contact support. The dialog is only loaded when needed, so that the app starts faster. */
export async function showSupportCenter(): Promise<void> {
  const center = await loadForTap(() => import('./support_center'));
  if (!center) return;
  await showDialog({
    label: tr('support_title'),
    content: (close) => (
      <center.SupportCenter onClose={() => close()} title={tr('support_title')} />
    ),
  });
}
