import { tr } from '../../i18n/translations';
import { ownNameStatus } from '../../session/own_member';
import { navigation } from '../../ui/navigation';
import { showFailure } from '../../ui/snack_bars';

/** Opens the user's own profile for editing, or explains why it can't be edited. */
export function editProfile(): void {
  if (ownNameStatus() === 'confirmed') navigation.open('/EditProfileScr');
  else showFailure(tr('edit_profile'), tr('name_password_needed'));
}
