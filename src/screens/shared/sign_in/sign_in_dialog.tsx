import { when } from 'mobx';
import { useEffect } from 'react';
import { account } from '../../../account/account';
import { tr } from '../../../i18n/translations';
import { showDialog } from '../../../ui/dialogs';
import { SignInCard } from './sign_in_card';

/** Lets the user sign in without leaving the screen. Resolves when they are signed in or have given up. */
export async function showSignInDialog(signal: AbortSignal): Promise<void> {
  await showDialog({
    label: tr('store_sign_in'),
    kind: 'sheet',
    signal,
    content: (close) => <SignInSheet onClose={close} />,
  });
}

function SignInSheet({ onClose }: { readonly onClose: () => void }) {
  useEffect(() => when(() => account.user !== null, onClose), [onClose]);
  return <SignInCard />;
}
