/*
 * Shows the top of the user's profile as an editable header: the cover, the avatar, the name and
 * the tier. A tap on the avatar changes it directly, while the button on the cover opens a menu
 * for changing or removing the pictures. All these actions go to the `ProfileEditor`, and the
 * header renders again from its observable profile. The name and the icon of the avatar come from
 * the session instead, not from the edited profile.
 */
import edit from '@material-symbols/svg-400/rounded/edit.svg';
import person from '@material-symbols/svg-400/rounded/person.svg';
import removePerson from '@material-symbols/svg-400/rounded/person_remove.svg';
import camera from '@material-symbols/svg-400/rounded/photo_camera.svg';
import wallpaper from '@material-symbols/svg-400/rounded/wallpaper.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { ownMember } from '../../../session/own_member';
import { Icon } from '../../../ui/icon';
import { type MenuEntry, showMenu } from '../../../ui/menu/menu';
import { Name } from '../../../ui/name';
import { TierBadge, tierName } from '../../../ui/tier_badge';
import { Cover } from '../cover';
import { ProfileAvatar } from '../profile_avatar';
import header from '../profile_header.module.css';
import styles from './editor_header.module.css';
import type { ProfileEditor } from './profile_editor';
import { canUploadCover } from './tier_rights';

/** The pictures of the profile, with buttons to change them. */
export const EditorHeader = observer(({ editor }: { readonly editor: ProfileEditor }) => {
  // Read during rendering, so that the observer notices when the editor's profile changes.
  const { profile } = editor;
  const { avatar, tier } = profile;
  return (
    <header className={header.header} data-gives-way>
      <div className={header.cover}>
        <Cover profile={profile} />
        <button className={styles.edit} onClick={() => showPictureMenu(editor)} type="button">
          <Icon size={18} src={edit} />
          {tr('profile_edit_photos')}
        </button>
      </div>
      <button
        aria-label={tr('edit_profile_change_avatar')}
        className={header.face}
        onClick={() => editor.changeAvatar()}
        type="button"
      >
        <ProfileAvatar
          avatar={avatar}
          icon={ownMember()?.avatarIcon ?? '0'}
          name={model.ownNickname}
        />
        <span className={styles.camera}>
          <Icon size={18} src={camera} />
        </span>
      </button>
      <div className={header.text}>
        <h2>
          <Name>{model.ownNickname.trim() || 'Kestro'}</Name>
        </h2>
        <p>
          <TierBadge height={20} tier={tier} width={20} />
          {tierName(tier) ?? tr('profile')}
        </p>
      </div>
    </header>
  );
});

/**
 * Builds the menu from the profile as it is when the button is tapped. Removing a picture is
 * disabled when its field is empty: with an avatar but no cover, only the avatar can be removed.
 */
function showPictureMenu(editor: ProfileEditor): void {
  const { avatar, cover, tier } = editor.profile;
  const entries: readonly MenuEntry[] = [
    {
      label: tr('edit_profile_change_avatar'),
      icon: person,
      // `void` discards the promise, so the menu gets nothing to wait for.
      run: () => void editor.changeAvatar(),
    },
    {
      label: tr('edit_profile_remove_avatar'),
      icon: removePerson,
      tone: 'danger',
      isDisabled: avatar === '',
      run: () => void editor.removeAvatar(),
    },
  ];
  // Offered only to tiers that may upload a cover. For the others the menu ends after the two
  // avatar entries, so they can't remove a cover here either.
  const coverEntries: readonly MenuEntry[] = [
    {
      label: tr('edit_profile_change_cover'),
      icon: wallpaper,
      run: () => void editor.changeCover(),
    },
    {
      label: tr('edit_profile_remove_cover'),
      icon: wallpaper,
      tone: 'danger',
      isDisabled: cover === '',
      run: () => void editor.removeCover(),
    },
  ];
  void showMenu({
    label: tr('profile_edit_photos'),
    entries: canUploadCover(tier) ? [...entries, ...coverEntries] : entries,
  });
}
