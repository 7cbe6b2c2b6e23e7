/*
 * Turns timeline lines of every kind but 'message' into elements. NonMessageLine picks the
 * component by kind: gifts, announcements and warnings go to components of their own, while
 * arrivals, departures and whatever is left over are drawn here. RoomEvent splits its text at the
 * names of the people involved, and that split decides the text direction, the bold names and
 * whether the actor is added at the end. An event with grouped nicknames becomes a button that
 * unfolds them; other events get a foldable text. The only state is whether such a button is open.
 */
import cleaned from '@material-symbols/svg-400/rounded/cleaning_services.svg';
import action from '@material-symbols/svg-400/rounded/info.svg';
import more from '@material-symbols/svg-400/rounded/keyboard_arrow_down.svg';
import bell from '@material-symbols/svg-400/rounded/notifications_active.svg';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import { dirAndLang, direction } from '../../../../i18n/direction';
import { tr } from '../../../../i18n/translations';
import type { PresenceLine, PrivateLocalLine, PublicLine } from '../../../../model/lines';
import { type Nickname, shownNick } from '../../../../model/nicknames';
import { bidiIsolate } from '../../../../text/bidi';
import { parseMarkup } from '../../../../text/markup';
import { plainTextLine, splitAtNames } from '../../../../text/plain_text';
import { Icon } from '../../../../ui/icon';
import { Name } from '../../../../ui/name';
import { isolateNames } from '../../../../ui/written_text';
import { Foldable } from './foldable';
import { FoldableMarkup } from './foldable_markup';
import { GiftItem } from './gift_item';
import { HighlightedItem } from './highlighted_item';
import cardStyles from './line_card.module.css';
import type { Line } from './line_filter';
import { countsSeveralPeople, presenceText } from './line_text';
import { LineTime } from './line_time';
import styles from './non_message_line.module.css';

/**
 * Ties the public kinds to the keys of ICONS, so that the lookup by kind in RoomEvent needs no
 * fallback icon. A public kind without an icon is not part of this type.
 */
type RoomEventOrLocalLine =
  Extract<PublicLine, { readonly kind: keyof typeof ICONS }> | PrivateLocalLine;

/** Icons for room events, and for lines written by the app itself, which look the same. */
const ICONS = {
  roomEvent: action,
  cleared: cleaned,
  local: bell,
} as const;

interface NonMessageLineProps {
  readonly line: Exclude<Line, { readonly kind: 'message' }>;
}

/** Draws any line that is not a message, such as a room event, a gift or an announcement. */
export const NonMessageLine = observer(({ line }: NonMessageLineProps) => {
  switch (line.kind) {
    case 'welcome':
      return (
        <div className={`${cardStyles.card} ${styles.welcome}`}>
          <FoldableMarkup markup={parseMarkup(line.body)} />
        </div>
      );
    case 'arrival':
    case 'departure':
      return <Presence line={line} />;
    case 'announcement':
    case 'warning':
      return <HighlightedItem line={line} />;
    case 'gift':
      return <GiftItem line={line} />;
    // The compiler accepts this branch only while all remaining kinds fit RoomEventOrLocalLine, so
    // a new kind needs either a case above or an entry in ICONS.
    default:
      return <RoomEvent line={line} />;
  }
});

/**
 * The direction follows the app's language, not the nickname, so a name in another script doesn't
 * reverse the order of name and text.
 */
const Presence = observer(({ line }: { readonly line: PresenceLine }) => (
  <p
    aria-live={countsSeveralPeople(line) ? 'off' : undefined}
    className={styles[line.kind]}
    dir={direction.current}
  >
    <Name>{shownNick(line.actor)}</Name>
    <span>{presenceText(line)}</span>
  </p>
));

const RoomEvent = observer(({ line }: { readonly line: RoomEventOrLocalLine }) => {
  const text = plainTextLine(line.body);
  // Lines without a `target` field have no people, so they take the empty defaults.
  const { actor, target, groupedNicknames } = 'target' in line ? line : NO_PEOPLE;
  // Names are at the odd indices, the text between them at the even ones. With the parts '',
  // 'Ann', ' muted ', 'Bob', '' the sentence below is ' muted ', so the script of a nickname has
  // no influence on the direction and language of the line.
  const parts = splitAtNames(text, [actor, target]);
  const sentence = parts.filter((_, index) => index % 2 === 0).join('');
  const isNamed = parts.some((part, index) => index % 2 === 1 && part === actor);
  // Adds who did it only if the text doesn't say so: with actor 'Ann' and only 'Bob' among the odd
  // parts, the suffix appears. It is false, and draws nothing, if the actor is empty or already
  // named.
  const executedBy = actor !== '' && !isNamed && tr('system_executed_by', { name: actor });
  return (
    <p className={styles.roomEvent} {...dirAndLang(sentence)}>
      <Icon size={14} src={ICONS[line.kind]} />
      <span>
        {groupedNicknames.length > 0 ? (
          <ExpandablePeople nicknames={groupedNicknames}>{isolateNames(text)}</ExpandablePeople>
        ) : (
          <Foldable text={text}>
            {() =>
              parts.map((part, index) =>
                index % 2 === 1 ? (
                  <b key={index}>
                    <Name>{part}</Name>
                  </b>
                ) : (
                  isolateNames(part)
                ),
              )
            }
          </Foldable>
        )}
        {executedBy && (
          <>
            {' · '}
            <span {...dirAndLang(executedBy)}>{isolateNames(executedBy)}</span>
          </>
        )}
      </span>
      <LineTime time={line.time} />
    </p>
  );
});

/**
 * The empty actor turns off the suffix, and the empty list selects the foldable text instead of
 * the button.
 */
const NO_PEOPLE = { actor: '', target: '', groupedNicknames: [] };

interface ExpandablePeopleProps {
  readonly nicknames: readonly Nickname[];
  /** The text of the room event, which names only one of these people. */
  readonly children: ReactNode;
}

/** The text of a room event that affected several people. Tapping it shows all their names. */
function ExpandablePeople({ nicknames, children }: ExpandablePeopleProps) {
  // Lasts only while the component is mounted; a line that is mounted again starts closed.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button
        aria-expanded={isOpen}
        className={styles.people}
        onClick={() => setOpen(!isOpen)}
        type="button"
      >
        {children}
        <Icon size={14} src={more} />
      </button>
      {isOpen && isolateNames(nicknames.map((name) => bidiIsolate(shownNick(name))).join(' • '))}
    </>
  );
}
