import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { account } from '../../../account/account';
import { tr } from '../../../i18n/translations';
import { LoadingOrRetry } from '../../../ui/loading_or_retry';

/**
 * Says so while the server has not told what the account has, or gave no answer when it was asked last.
 * Only else do the children show: that there is nothing.
 */
export const AccountDataGate = observer(({ children }: { children?: ReactNode }) => {
  const { isLoaded, hasFailed } = account.possessionsState;
  if (isLoaded && !hasFailed) return children;
  return (
    <LoadingOrRetry
      isOnWay={account.isRefreshing && !hasFailed}
      onRetry={() => void account.refresh()}
      words={tr('account_no_answer')}
    />
  );
});
