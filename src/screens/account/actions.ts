import { account, type User } from '../../account/account';
import { tr } from '../../i18n/translations';
import { copyText } from '../../ui/copy_text';
import { showFailure, showNotice } from '../../ui/snack_bars';

// Actions shared by several account pages.

/** Refreshes the account when the user asks for it, and shows an error if the server doesn't reply. */
export async function refreshDashboard(): Promise<void> {
  if (!(await account.refresh())) showFailure(tr('error'), tr('account_no_answer'));
}

export const copyNumber = ({ id }: User): Promise<void> =>
  copyText(id, tr('panel_copied'), tr('panel_number_copied'));

export async function signOut(): Promise<void> {
  await account.signOut();
  showNotice(tr('done'), tr('logged_out'));
}
