import { tr } from '../../i18n/translations';
import { AVATAR_COUNT, AvatarIcon } from '../../ui/avatar_icon';
import { showDialog } from '../../ui/dialogs';
import { Note } from '../../ui/note';
import type { RoomLogin } from './room_login';
import styles from './sheets.module.css';

/** Lets the user choose an avatar icon. Resolves with its index, or with undefined if none was chosen. */
export function showAvatarSheet({
  avatar: chosen,
  loginType,
  name,
}: Pick<RoomLogin, 'avatar' | 'loginType' | 'name'>): Promise<number | undefined> {
  return showDialog<number>({
    label: tr('own_avatar'),
    kind: 'sheet',
    content: (close) => (
      <div className={styles.sheet}>
        <header>
          <h2>{tr('own_avatar')}</h2>
        </header>
        {/* Only registered names have a profile. Its photo is shown instead of the icon. */}
        {loginType === '3' && <Note>{tr('own_avatar_note')}</Note>}
        <ul className={styles.avatars}>
          {Array.from({ length: AVATAR_COUNT }, (_, avatar) => (
            <li key={avatar}>
              <button
                aria-label={String(avatar + 1)}
                aria-pressed={avatar === chosen}
                onClick={() => close(avatar)}
                type="button"
              >
                <AvatarIcon
                  code={String(avatar)}
                  fit="contain"
                  height={34}
                  isLazy
                  name={name}
                  width={34}
                />
              </button>
            </li>
          ))}
        </ul>
      </div>
    ),
  });
}
