import { tr } from '../../i18n/translations';
import type { Data } from '../../text/lenient';
import { copyText } from '../../ui/copy_text';
import { showSnackBar } from '../../ui/snack_bars';
import { account, type User } from './account';
import { refusalText } from './replies';
import { tell } from './tell';

// What the account's pages offer in several places.

/** Asks the server anew at the user's wish, who hears when it doesn't answer. */
export async function refreshDashboard(): Promise<void> {
  if (!(await account.refresh())) tell('error', tr('account_no_answer'));
}

/** Says why the server has refused, unless the user has just heard that their session is over. */
export function tellRefusal(reply: Data | null): void {
  if (account.user) tell('error', refusalText(reply));
}

export async function copyNumber({ id }: User): Promise<void> {
  if (!(await copyText(id))) return;
  showSnackBar({
    title: tr('panel_copied'),
    message: tr('panel_number_copied'),
    position: 'bottom',
    durationMs: 2000,
  });
}

export async function signOut(): Promise<void> {
  await account.signOut();
  tell('done', tr('logged_out'));
}
