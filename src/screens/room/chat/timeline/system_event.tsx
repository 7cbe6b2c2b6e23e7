/*
 * Draws the lines of a timeline that aren't messages. SystemEvent chooses a component by the
 * line's kind, and what has no case of its own ends up in Event as small text with an icon. Event
 * separates the names from the sentence around them, then either marks them in bold or, for an
 * event that affected several people, hands the text to ExpandablePeople.
 */
import cleaned from '@material-symbols/svg-400/rounded/cleaning_services.svg';
import action from '@material-symbols/svg-400/rounded/info.svg';
import more from '@material-symbols/svg-400/rounded/keyboard_arrow_down.svg';
import notice from '@material-symbols/svg-400/rounded/notifications_active.svg';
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
import { GiftItem } from './gift_item';
import cardStyles from './line_card.module.css';
import type { Line } from './line_filter';
import { countsSeveralPeople, presenceText } from './line_text';
import { LineTime } from './line_time';
import { MarkupText } from './markup_text';
import { NoticeItem } from './notice_item';
import styles from './system_event.module.css';

type SystemLine = Exclude<Line, { readonly kind: 'message' }>;
/**
 * Tied to the keys of EVENT_ICONS, so that Event finds an icon for the kind of its line.
 */
type EventLine =
  Extract<PublicLine, { readonly kind: keyof typeof EVENT_ICONS }> | PrivateLocalLine;

/** Icons for the events that are shown as small text. */
const EVENT_ICONS = {
  roomEvent: action,
  cleared: cleaned,
  local: notice,
} as const;

/** Any line that is not a message, such as an event, a gift or an announcement. */
export const SystemEvent = observer(({ line }: { readonly line: SystemLine }) => {
  switch (line.kind) {
    case 'welcome':
      return (
        <div className={`${cardStyles.card} ${styles.welcome}`}>
          <MarkupText markup={parseMarkup(line.body)} />
        </div>
      );
    case 'arrival':
    case 'departure':
      return <Presence line={line} />;
    case 'announcement':
    case 'warning':
      return <NoticeItem line={line} />;
    case 'gift':
      return <GiftItem line={line} />;
    // A new kind of line without a case above or an entry in EVENT_ICONS causes a type error here,
    // because it doesn't fit EventLine.
    default:
      return <Event line={line} />;
  }
});

/**
 * A line that counts several people sets aria-live to 'off' on itself, which overrides the live
 * region around it. The direction is that of the interface, so a name in another script doesn't
 * turn the line around.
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

const Event = observer(({ line }: { readonly line: EventLine }) => {
  const text = plainTextLine(line.body);
  // Lines without a target field get empty names and an empty group, which leads to the Foldable
  // branch and leaves out the addition about the actor.
  const { actor, target, groupedNicknames } = 'target' in line ? line : NO_PEOPLE;
  // Text and names alternate, with names at the odd indexes. For 'Muted by Sara' with the actor
  // Sara, index 0 holds 'Muted by ' and index 1 holds 'Sara'.
  const parts = splitAtNames(text, [actor, target]);
  // Direction and language are judged without the names, so an Arabic nickname can't turn an
  // English sentence around.
  const sentence = parts.filter((_, index) => index % 2 === 0).join('');
  const isNamed = parts.some((part, index) => index % 2 === 1 && part === actor);
  // False if there is no actor or if the text already names them, so nobody is mentioned twice.
  // The translated addition gets its own direction and language, since these may differ from those
  // of the body.
  const executedBy = actor !== '' && !isNamed && tr('system_executed_by', { name: actor });
  return (
    <p className={styles.event} {...dirAndLang(sentence)}>
      <Icon size={14} src={EVENT_ICONS[line.kind]} />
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

const NO_PEOPLE = { actor: '', target: '', groupedNicknames: [] };

interface ExpandablePeopleProps {
  /**
   * Has at least one entry, because Event uses this component only for a group that isn't empty.
   */
  readonly nicknames: readonly Nickname[];
  /** The text of the event, which names only one of these people. */
  readonly children: ReactNode;
}

/** The text of an event that affected several people. Tapping it shows all their names. */
function ExpandablePeople({ nicknames, children }: ExpandablePeopleProps) {
  const [isOpen, setOpen] = useState(false);
  // The names follow the button instead of being inside it, so they don't become part of its
  // label. Each is isolated before joining, which keeps names of mixed direction in order around
  // the separators.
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
