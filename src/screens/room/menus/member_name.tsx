/*
 * Shows whom a menu or dialog concerns. The nickname goes through `shownNick` once, and that
 * result feeds the avatar, the text direction and the visible name, so the three can't disagree.
 */
import { dirAndLang } from '../../../i18n/direction';
import type { Look } from '../../../model/look';
import type { Member } from '../../../model/members';
import { shownNick } from '../../../model/nicknames';
import { rankLabel } from '../../../session/members/ranks';
import { nameColor } from '../../../ui/name_color';
import { Avatar } from '../../shared/avatar';
import styles from './member_name.module.css';

/**
 * Besides the look, just two identity fields are required, so callers can pass a whole `Member` or
 * something smaller.
 */
type Named = Look & Pick<Member, 'nameId' | 'nickname'>;

/** The avatar, name and rank of the member whom a menu or dialog is about. */
export function MemberName({ member }: { readonly member: Named }) {
  const { rank, nameColorType, avatarIcon, avatarUrl } = member;
  const nickname = shownNick(member.nickname);
  return (
    <div className={styles.member}>
      <Avatar icon={avatarIcon} name={nickname} photo={avatarUrl} size={34} />
      <span>
        <strong {...dirAndLang(nickname)} style={{ color: nameColor(rank, nameColorType) }}>
          {nickname}
        </strong>
        <small>{rankLabel(member)}</small>
      </span>
    </div>
  );
}
