import { observer } from 'mobx-react-lite';
import { account } from '../../account/account';
import { tr } from '../../i18n/translations';
import { roomAccent } from '../../ui/room_accent';
import styles from './account_screen.module.css';
import { Dashboard } from './dashboard/dashboard';
import { SignInCard } from './sign_in/sign_in_card';

/** The home screen's page about the user's account: the way in, and then what is theirs. */
export const AccountScreen = observer(() => (
  <div className={styles.page} style={roomAccent()}>
    {account.user ? (
      <Dashboard user={account.user} />
    ) : (
      <>
        <img alt="" className={styles.logo} src="/assets/icon/icon.png" />
        <SignInCard />
      </>
    )}
    <p className={styles.note}>{tr('account_server_authority_note')}</p>
  </div>
));
