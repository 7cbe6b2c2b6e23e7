/*
 * Renders announcements and warnings as one kind of card, whose label, icon and colour depend on
 * the line's kind. Sender, media and body each appear only if the line has them. The colour
 * reaches the stylesheet through the `--highlight` property.
 */
import lock from '@material-symbols/svg-400/rounded/lock-fill.svg';
import everybody from '@material-symbols/svg-400/rounded/public.svg';
import warning from '@material-symbols/svg-400/rounded/warning-fill.svg';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { type TranslationKey, tr } from '../../../../i18n/translations';
import type { HighlightedLine } from '../../../../model/lines';
import { shownNick } from '../../../../model/nicknames';
import { parseMarkup } from '../../../../text/markup';
import { firstSmileCode } from '../../../../text/plain_text';
import { readableWithWhite } from '../../../../ui/colors';
import { Icon } from '../../../../ui/icon';
import { Name } from '../../../../ui/name';
import { roomPalette } from '../../../../ui/room_palette';
import { MessageMedia } from '../media/message_media';
import { FoldableMarkup } from './foldable_markup';
import styles from './highlighted_item.module.css';
import cardStyles from './line_card.module.css';
import { LineTime } from './line_time';

type LabelAndIcon = readonly [label: TranslationKey, icon: string];

/**
 * Typed over every kind of highlighted line, so a new kind doesn't compile until it has an entry
 * here. The labels are translation keys, which become text only when the card is rendered.
 */
const LABELS_AND_ICONS: Readonly<Record<HighlightedLine['kind'], LabelAndIcon>> = {
  announcement: ['public_notice_label', everybody],
  warning: ['warning_message', warning],
};

/** An announcement or a warning, in large letters and with its sender and recipients. */
export const HighlightedItem = observer(({ line }: { readonly line: HighlightedLine }) => {
  const [label, icon] = labelAndIconOf(line);
  const smile = firstSmileCode(line.body);
  return (
    <article
      className={`${cardStyles.card} ${styles.highlighted}`}
      data-kind={line.kind}
      style={{ '--highlight': colorOf(line.kind) } as CSSProperties}
    >
      <header>
        <span className={styles.icon}>
          <Icon size={18} src={icon} />
        </span>
        <span className={styles.text}>
          <b>{tr(label)}</b>
          {line.actor && (
            <small>
              <Name>{shownNick(line.actor)}</Name>
            </small>
          )}
        </span>
        <LineTime time={line.time} />
      </header>
      {line.media && (
        <div className={styles.media}>
          <MessageMedia media={line.media} />
        </div>
      )}
      {line.body && (
        <div className={styles.body}>
          <FoldableMarkup markup={parseMarkup(line.body)} />
        </div>
      )}
      {smile && (
        <ul>
          <li>{smile}</li>
        </ul>
      )}
    </article>
  );
});

/**
 * The lock replaces the usual label and icon only for announcements. A warning keeps its own even
 * if `forAdmins` is set, so it stays recognizable as a warning.
 */
function labelAndIconOf({ kind, forAdmins }: HighlightedLine): LabelAndIcon {
  return kind === 'announcement' && forAdmins
    ? ['admins_only_notice', lock]
    : LABELS_AND_ICONS[kind];
}

/**
 * A warning has the same red in every room, while an announcement takes its colour from the room's
 * palette, adjusted for white. The palette is read on each render rather than once on loading, so
 * the colour isn't fixed to the palette of that moment.
 */
function colorOf(kind: HighlightedLine['kind']): string {
  return kind === 'warning' ? '#b00020' : readableWithWhite(roomPalette().second);
}
