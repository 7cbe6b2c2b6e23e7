import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { LoadingLines } from '../../../ui/loading';
import { NotLoaded } from '../../../ui/not_loaded';
import { account } from '../account';
import styles from './untold.module.css';

/** In place of what the account has, until the server has told it. */
export const Untold = observer(() =>
  account.isRefreshing ? (
    <div aria-busy="true" className={styles.waiting}>
      <LoadingLines />
    </div>
  ) : (
    <NotLoaded onRetry={() => void account.refresh()} words={tr('account_no_answer')} />
  ),
);
