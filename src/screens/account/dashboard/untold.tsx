import { observer } from 'mobx-react-lite';
import { account } from '../../../account/account';
import { tr } from '../../../i18n/translations';
import { Awaited } from '../../../ui/awaited';

/** In place of what the account has, until the server has told it. */
export const Untold = observer(() => (
  <Awaited
    isOnWay={account.isRefreshing}
    onRetry={() => void account.refresh()}
    words={tr('account_no_answer')}
  />
));
