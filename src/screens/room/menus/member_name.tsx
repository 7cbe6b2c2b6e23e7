import { direction } from '../../../i18n/direction';
import type { Member } from '../../../model/members';
import { AvatarIcon } from '../../../ui/avatar_icon';
import { nameColor } from '../../../ui/name_color';
import { rankLabel } from '../members/ranks';
import styles from './member_name.module.css';

type Named = Pick<Member, 'nickname' | 'rank' | 'nameColorType' | 'avatarIcon'>;

/** Whom a menu or dialog is about. */
export function MemberName({ member }: { readonly member: Named }) {
  const { nickname, rank, nameColorType, avatarIcon } = member;
  return (
    <div className={styles.member}>
      <AvatarIcon code={avatarIcon} fit="contain" height={30} width={30} />
      <span>
        <strong dir={direction.forText(nickname)} style={{ color: nameColor(rank, nameColorType) }}>
          {nickname || '-'}
        </strong>
        <small>{rankLabel(rank)}</small>
      </span>
    </div>
  );
}
