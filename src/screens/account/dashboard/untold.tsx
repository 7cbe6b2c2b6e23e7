import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { account } from '../../../account/account';
import { tr } from '../../../i18n/translations';
import { Awaited } from '../../../ui/awaited';

/**
 * Says so while the server has not told what the account has, or gave no answer when it was asked last.
 * Only else do the children show: that there is nothing.
 */
export const Untold = observer(({ children }: { children?: ReactNode }) => {
  const { isKnown, hasFailed } = account.told;
  if (isKnown && !hasFailed) return children;
  return (
    <Awaited
      isOnWay={account.isRefreshing && !hasFailed}
      onRetry={() => void account.refresh()}
      words={tr('account_no_answer')}
    />
  );
});
