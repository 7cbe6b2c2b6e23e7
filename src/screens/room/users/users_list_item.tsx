/*
 * Draws one member's row from a set of facts that is computed from the member's row in the model
 * and the private conversations. The facts decide everything below: whether the row is a button or
 * a plain box, how tall it is, and which marks and remark it carries. A status text that does not
 * fit is measured after mounting and given the distance it has to move.
 */
import ignored from '@material-symbols/svg-400/rounded/visibility_off.svg';
import { compareStructural, computed } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useEffect, useMemo, useRef, useState } from 'react';
import { AppDirection } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { integerOf } from '../../../text/lenient';
import { Icon } from '../../../ui/icon';
import { nameColor } from '../../../ui/name_color';
import { useRoom } from '../room_context';
import { Avatar } from './avatar';
import { factsOf, type MemberFacts, type Remark } from './member_facts';
import { RowMarks, StateMarks } from './member_marks';
import { ProfileCover } from './profile_cover';
import { roleLabel } from './roles';
import styles from './users_list_item.module.css';

/** One member of the room. A tap begins a private conversation, where that is allowed. */
export const UsersListItem = observer(({ nameId }: { readonly nameId: string }) => {
  const ctrl = useRoom();
  // The computed value is kept for as long as the member and controller stay the same. Facts are
  // compared by content, so a change in the model that leaves them equal does not draw the row
  // again.
  const facts = useMemo(() => {
    const read = () => {
      const row = model.room.members.watchedMember(nameId);
      return row && factsOf(row, ctrl.conversations);
    };
    return computed(read, { equals: compareStructural });
  }, [nameId, ctrl]).get();
  // The member may have gone from the room while the row is still mounted. This has to stay below
  // the hooks, which must run on every render.
  if (!facts) return null;
  const { nick, icon, tier, standing } = facts;
  // Shared by both forms of the row, so they differ only in the element and the tap.
  const row = {
    className: `${styles.row} ${tier >= 2 ? styles.tall : ''} ${styles[standing]}`,
    style: { '--rank': nameColor(facts.rank, facts.colorType) } as CSSProperties,
    children: <Content facts={facts} />,
  };
  if (!facts.canTalkPrivately) return <div {...row} />;
  return <button {...row} onClick={() => ctrl.OpenPrvt(nick, icon)} type="button" />;
});

function Content({ facts }: { readonly facts: MemberFacts }) {
  const { nick, rank, tier, remark } = facts;
  const isTall = tier >= 2;
  // Ranks from 2 on show their role. This is separate from the tier, which sets the height, the
  // avatar size and whether there is a remark.
  const isStaff = integerOf(rank) >= 2;
  return (
    <>
      {facts.cover && <ProfileCover code={facts.cover} />}
      <Avatar
        hasStories={facts.hasStories}
        icon={facts.icon}
        photo={facts.photo}
        size={isTall ? 46 : 32}
      />
      <span className={styles.text}>
        <span className={`${styles.name} ${isStaff ? styles.staff : ''}`}>
          <bdi dir={AppDirection.forText(nick)}>{nick}</bdi>
        </span>
        <span className={styles.more}>
          {isStaff && <span className={styles.role}>{roleLabel(rank)}</span>}
          <StateMarks mutes={facts.mutes} state={facts.state} />
          {isTall && <RemarkLine remark={remark} />}
        </span>
      </span>
      {facts.isUnread && (
        <span aria-label={tr('private_unread_badge')} className={styles.unreadDot} role="img" />
      )}
      <RowMarks camera={facts.camera} mic={facts.mic} tier={tier} />
      {facts.isIgnored && <IgnoredMark />}
    </>
  );
}

/**
 * One text for each kind of remark except "none" and "status", which RemarkLine deals with itself.
 * The kind also serves as the name of the style.
 */
const HINTS = {
  typing: 'typing_now',
  privateOpen: 'private_chat_active_short',
  privateUnread: 'private_unread_badge',
  private: 'private_chat',
} as const;

function RemarkLine({ remark }: { readonly remark: Remark }) {
  if (remark.kind === 'none') return null;
  if (remark.kind !== 'status') {
    return (
      <span className={`${styles.hint} ${styles[remark.kind]}`}>{tr(HINTS[remark.kind])}</span>
    );
  }
  // The key mounts a new StatusText when the text changes. Its width is measured only on mounting,
  // so without the key a new text would keep the old distance.
  return <StatusText key={remark.text} text={remark.text} />;
}

/** What the member says of themselves; a text too long for its place moves to its end and back. */
function StatusText({ text }: { readonly text: string }) {
  const place = useRef<HTMLSpanElement>(null);
  const [hiddenPart, setHiddenPart] = useState(0);
  useEffect(() => {
    const { scrollWidth, clientWidth } = place.current!;
    // With 180 pixels of text in a place of 120, 60 are hidden; a text that fits gives 0 and
    // stands still.
    setHiddenPart(scrollWidth - clientWidth);
  }, []);
  const direction = AppDirection.forText(text, 'ltr');
  // The hidden end lies on the right in left-to-right text, so that moves left, by -60px in the
  // example; right-to-left text moves right, by 60px.
  const way = direction === 'rtl' ? hiddenPart : -hiddenPart;
  return (
    <span className={styles.status} dir={direction}>
      <span
        className={hiddenPart > 0 ? styles.moving : undefined}
        ref={place}
        style={{ '--way': `${way}px` } as CSSProperties}
      >
        {text}
      </span>
    </span>
  );
}

/** Lies over the row, and breathes. */
function IgnoredMark() {
  return (
    <span aria-label={tr('ignored_short')} className={styles.ignored} role="img">
      <Icon size={15} src={ignored} />
    </span>
  );
}
