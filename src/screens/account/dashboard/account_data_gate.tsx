import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { account } from '../../../account/account';
import { tr } from '../../../i18n/translations';
import { LoadingOrRetry } from '../../../ui/loading_or_retry';

/**
 * Shows its children only if the server has sent what the account owns, and the last refresh didn't
 * fail. Otherwise it shows that the data is loading or couldn't be loaded, so that no list seems to be
 * empty.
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
