/*
 * Shows the saved login profiles in a sheet where the user can choose or delete one. The list is
 * loaded once, before the sheet opens, and an empty list leads to a notice instead. Rows only
 * report taps through callbacks: choosing closes the sheet with that profile, while deleting
 * removes it from the store and then closes the sheet without a result.
 */
import check from '@material-symbols/svg-400/rounded/check.svg';
import remove from '@material-symbols/svg-400/rounded/close.svg';
import history from '@material-symbols/svg-400/rounded/history.svg';
import { useId } from 'react';
import { type LoginProfile, loginProfiles } from '../../account/login_profiles';
import { dirAndLang } from '../../i18n/direction';
import { tr } from '../../i18n/translations';
import { showDialog } from '../../ui/dialogs';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { Avatar } from '../shared/avatar';
import { LOGIN_TYPE_LABELS } from './login_types';
import styles from './sheets.module.css';

/** Lets the user choose a saved login profile. Resolves with undefined if none was chosen. */
export async function showProfilesSheet(): Promise<LoginProfile | undefined> {
  const profiles = await loginProfiles.loadProfiles();
  const title = tr('saved_profiles');
  if (profiles.length === 0) {
    showNotice(title, tr('saved_profiles_empty'));
    return undefined;
  }
  return showDialog<LoginProfile>({
    label: title,
    kind: 'sheet',
    // Profiles are deleted by their position in the loaded list. Closing the sheet after a
    // deletion keeps the remaining rows from being used with positions that date from before it.
    content: (close) => (
      <div className={styles.sheet}>
        <header>
          <Icon src={history} />
          <h2>{title}</h2>
        </header>
        <ul className={styles.people}>
          {profiles.map((profile, index) => (
            <ProfileRow
              key={profile.name}
              onChoose={() => close(profile)}
              onDelete={() => deleteProfile(index).then(() => close())}
              profile={profile}
            />
          ))}
        </ul>
      </div>
    ),
  });
}

interface ProfileRowProps {
  readonly profile: LoginProfile;
  readonly onChoose: () => void;
  readonly onDelete: () => void;
}

function ProfileRow({ profile, onChoose, onDelete }: ProfileRowProps) {
  // The buttons have the same labels in each row, so `aria-describedby` points to the name to tell
  // them apart.
  const nameElementId = useId();
  return (
    <li>
      <Avatar icon={String(profile.avatar)} name={profile.name} photo="" size={42} />
      <span className={styles.text}>
        <strong {...dirAndLang(profile.name)} id={nameElementId}>
          {profile.name}
        </strong>
        <span className={styles.pill}>{tr(LOGIN_TYPE_LABELS[profile.loginType])}</span>
      </span>
      <IconButton
        icon={check}
        label={tr('choose')}
        size={22}
        aria-describedby={nameElementId}
        className={styles.choose}
        onClick={onChoose}
      />
      <IconButton
        icon={remove}
        label={tr('delete')}
        size={22}
        aria-describedby={nameElementId}
        className={styles.delete}
        onClick={onDelete}
      />
    </li>
  );
}

/**
 * Handles a failed removal itself instead of rejecting, so the caller's `then` runs and the sheet
 * closes in either case.
 */
async function deleteProfile(index: number): Promise<void> {
  try {
    await loginProfiles.removeProfileAt(index);
  } catch (error) {
    console.debug('[Login profiles]', error);
    showFailure(tr('error'), tr('action_failed'));
  }
}
