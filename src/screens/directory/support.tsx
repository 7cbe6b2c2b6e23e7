import { spelledOut } from '../../i18n/translations';
import { showDialog } from '../../ui/dialogs';
import { loadForTap } from '../../ui/load_for_tap';

export function supportTitle(): string {
  return spelledOut({ ar: 'الدعم الفني', en: 'Technical support', fr: 'Support technique' });
}

/** Shows how to reach the service's people, which isn't part of the first start. */
export async function showSupportCenter(): Promise<void> {
  const center = await loadForTap(() => import('./support_center'));
  if (!center) return;
  await showDialog({
    label: supportTitle(),
    content: (close) => <center.SupportCenter onClose={() => close()} title={supportTitle()} />,
  });
}
