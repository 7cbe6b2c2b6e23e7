import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { account } from '../../../account/account';
import { tr } from '../../../i18n/translations';
import { LoadingOrRetry } from '../../../ui/loading_or_retry';

/**
 * Shows its children only if the account's items have been loaded and the last refresh succeeded. Otherwise shows
 * a loading indicator or an error, so that a list that couldn't be loaded doesn't look empty.
 */
export const AccountDataGate = observer(({ children }: { children?: ReactNode }) => {
  const { isLoaded, hasFailed } = account.entitlementsState;
  if (isLoaded && !hasFailed) return children;
  return (
    <LoadingOrRetry
      isLoading={account.isRefreshing && !hasFailed}
      onRetry={() => void account.refresh()}
      errorMessage={tr('account_no_answer')}
    />
  );
});
