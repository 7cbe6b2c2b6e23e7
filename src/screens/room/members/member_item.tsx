/*
 * Renders one row of the members list. The row looks up the current member by `nameId` and reduces
 * it to a plain snapshot, which is then passed down, so the components below don't read the member
 * themselves. A tier of 2 or more makes the row taller, with a larger avatar and a line for a
 * remark. The remark is either a fixed hint or the member's own status text, which measures itself
 * to find out whether it has to scroll.
 */
import ignored from '@material-symbols/svg-400/rounded/visibility_off.svg';
import { compareStructural, computed } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useEffect, useMemo, useRef, useState } from 'react';
import { dirAndLang } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { model } from '../../../model/model';
import { rankLabel } from '../../../session/members/ranks';
import { Icon } from '../../../ui/icon';
import { tapPosition } from '../../../ui/menu/menu_position';
import { nameColor } from '../../../ui/name_color';
import { isolateNames } from '../../../ui/written_text';
import { Avatar } from '../../shared/avatar';
import { WatchCameraButton } from '../cameras/watch_camera_button';
import { showMemberMenu } from '../menus/member_menu';
import { useRoom } from '../room_context';
import styles from './member_item.module.css';
import { RowMarks, StatusMarks } from './member_marks';
import { type MemberRowData, memberRowData, type Remark } from './member_row_data';
import { hasChangingGlow, memberNameGlow } from './name_glow';
import { ProfileCover } from './profile_cover';

/** A member in the list. Tapping it opens the member's menu. */
export const MemberItem = observer(({ member }: { readonly member: Member }) => {
  const room = useRoom();
  const { nameId } = member;
  // The memo keeps the computed value, not its result. `get()` is outside of it and runs in each
  // render, which is how the observer subscribes to later changes.
  const facts = useMemo(() => {
    // A member who has left keeps their row until the list is updated, because the list caches the
    // height of each position.
    const read = () => memberRowData(model.room.members.find(nameId) ?? member);
    // `memberRowData` creates a new object with a new `mutes` array at each run, so a comparison
    // by identity would re-render the row even if nothing in it had changed.
    return computed(read, { equals: compareStructural });
  }, [nameId, member]).get();
  const { tier, emphasis } = facts;
  // The camera button is beside the row's button, not in it, because HTML allows no interactive
  // elements inside a button. Clicks on it don't reach the row's `onClick` either.
  return (
    <>
      <button
        className={`${styles.row} ${tier >= 2 ? styles.tall : ''} ${styles[emphasis]}`}
        onClick={(event) => showMemberMenu(room, nameId, tapPosition(event))}
        style={{ '--rank': nameColor(facts.rank, facts.nameColorType) } as CSSProperties}
        type="button"
      >
        <Content facts={facts} />
      </button>
      {facts.camera === 'on' && <WatchCameraButton nameId={nameId} />}
    </>
  );
});

const Content = observer(({ facts }: { readonly facts: MemberRowData }) => {
  const { nickname, rank, tier, remark } = facts;
  // Must agree with the limit for the `tall` class in `MemberItem`. Otherwise the 46 px avatar and
  // the remark would end up in a row of normal height.
  const isTall = tier >= 2;
  const isStaff = rank >= 2;
  return (
    <>
      {facts.background && <ProfileCover background={facts.background} />}
      <Avatar
        hasStories={facts.hasStories}
        icon={facts.avatarIcon}
        name={nickname}
        photo={facts.avatarUrl}
        size={isTall ? 46 : 32}
      />
      <span className={styles.text}>
        <span className={`${styles.name} ${isStaff ? styles.staff : ''}`}>
          <bdi
            className={hasChangingGlow(rank, tier) ? styles.changingGlow : undefined}
            {...dirAndLang(nickname)}
            style={{ textShadow: memberNameGlow(rank, facts.nameColorType, tier) }}
          >
            {nickname}
          </bdi>
        </span>
        <span className={styles.more}>
          {isStaff && <span className={styles.rank}>{rankLabel(facts)}</span>}
          <StatusMarks mutes={facts.mutes} statusIcon={facts.statusIcon} />
          {isTall && <RemarkLine remark={remark} />}
        </span>
      </span>
      {facts.isUnread && (
        <span aria-label={tr('private_unread_badge')} className={styles.unreadDot} role="img" />
      )}
      {facts.isIgnored && <IgnoredMark />}
      <RowMarks camera={facts.camera} mic={facts.mic} tier={tier} />
    </>
  );
});

/**
 * Has no entries for 'none' and 'status', which `RemarkLine` handles separately. `as const` keeps
 * the exact keys, so that the compiler can check them as translation keys.
 */
const REMARK_TEXTS = {
  typing: 'typing_now',
  privateOpen: 'private_chat_active_short',
  privateUnread: 'private_unread_badge',
  private: 'private_chat',
} as const;

const RemarkLine = observer(({ remark }: { readonly remark: Remark }) => {
  if (remark.kind === 'none') return null;
  if (remark.kind !== 'status') {
    return (
      <span className={`${styles.hint} ${styles[remark.kind]}`}>
        {tr(REMARK_TEXTS[remark.kind])}
      </span>
    );
  }
  // The key remounts the component when the text changes. Without it, the width measured for the
  // previous text would be kept.
  return <StatusText key={remark.text} text={remark.text} />;
});

/** A member's status text. If it doesn't fit, it scrolls to its end and back. */
function StatusText({ text }: { readonly text: string }) {
  const textElement = useRef<HTMLSpanElement>(null);
  const [hiddenWidth, setHiddenWidth] = useState(0);
  // Measured after mounting, because the widths are known only once the text is in the document. A
  // text of 260 px in a space of 180 px has a hidden width of 80; one that fits has 0 and doesn't
  // move.
  useEffect(() => {
    const { scrollWidth, clientWidth } = textElement.current!;
    setHiddenWidth(scrollWidth - clientWidth);
  }, []);
  const textDirection = dirAndLang(text, 'ltr');
  // Text from left to right overflows on the right and must move left, and the reverse for the
  // other direction: a hidden width of 80 becomes -80px or 80px.
  const distance = textDirection.dir === 'rtl' ? hiddenWidth : -hiddenWidth;
  return (
    <span className={styles.status} {...textDirection}>
      <span
        className={hiddenWidth > 0 ? styles.moving : undefined}
        ref={textElement}
        style={{ '--distance': `${distance}px` } as CSSProperties}
      >
        {isolateNames(text)}
      </span>
    </span>
  );
}

/** The icon for an ignored member. The icon and a frame around the row pulse. */
const IgnoredMark = observer(() => (
  <span aria-label={tr('ignored_short')} className={styles.ignored} role="img">
    <Icon size={15} src={ignored} />
  </span>
));
