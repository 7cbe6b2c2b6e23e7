/*
 * Draws a notice as a card whose label, icon and color depend on the kind of the line. NoticeItem
 * takes label and icon from lookOf and the color from colorOf, which it hands to the stylesheet as
 * a custom property. Below the body, it lists marks for traits of the notice that the label
 * doesn't already express.
 */
import campaign from '@material-symbols/svg-400/rounded/campaign-fill.svg';
import lock from '@material-symbols/svg-400/rounded/lock-fill.svg';
import everybody from '@material-symbols/svg-400/rounded/public.svg';
import warning from '@material-symbols/svg-400/rounded/warning-fill.svg';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { type TranslationKey, tr } from '../../../../i18n/translations';
import type { NoticeLine } from '../../../../model/lines';
import { firstSmileCode } from '../../../../text/plain_text';
import { readableWithWhite } from '../../../../ui/colors';
import { Icon } from '../../../../ui/icon';
import { roomPalette } from '../../../../ui/room_palette';
import { LineTime } from './line_time';
import { MarkupText } from './markup_text';
import styles from './notice_item.module.css';

/**
 * Holds the key of the label rather than its text, since LOOKS is created once, whereas the
 * language is looked up at each rendering.
 */
type Look = readonly [label: TranslationKey, icon: string];

const LOOKS: Readonly<Record<NoticeLine['kind'], Look>> = {
  announcement: ['public_notice_label', everybody],
  serverNotice: ['server_notice_label', campaign],
  adminNotice: ['private_notice_label', lock],
  warning: ['warning_message', warning],
};

/** What must not be overlooked: who says it, to whom, and in large letters what. */
export const NoticeItem = observer(({ line }: { readonly line: NoticeLine }) => {
  const [label, icon] = lookOf(line);
  // Marks that don't apply are empty strings and are filtered out, as is one that reads the same
  // as the label. An announcement for admins already has 'admins_only_notice' as its label, so
  // that mark is dropped; a warning for admins keeps it.
  const marks = [
    firstSmileCode(line.body),
    line.alertsMembers ? tr('alert_users') : '',
    line.forAdmins ? tr('admins_only_notice') : '',
    line.fromServer ? tr('server_notice_label') : '',
  ].filter((mark) => mark !== '' && mark !== tr(label));
  return (
    <article
      className={styles.notice}
      data-kind={line.kind}
      style={{ '--notice': colorOf(line.kind) } as CSSProperties}
    >
      <header>
        <span className={styles.icon}>
          <Icon size={18} src={icon} />
        </span>
        <span className={styles.words}>
          <b>{tr(label)}</b>
          {line.actor && (
            <small>
              <bdi>{line.actor}</bdi>
            </small>
          )}
        </span>
        <LineTime time={line.time} />
      </header>
      <div className={styles.body}>
        <MarkupText html={line.body} />
      </div>
      {marks.length > 0 && (
        <ul>
          {marks.map((mark) => (
            <li key={mark}>{mark}</li>
          ))}
        </ul>
      )}
    </article>
  );
});

/**
 * Only announcements change their look when they are for admins. Other kinds keep theirs and show
 * this just as a mark.
 */
function lookOf({ kind, forAdmins }: NoticeLine): Look {
  return kind === 'announcement' && forAdmins ? ['admins_only_notice', lock] : LOOKS[kind];
}

/**
 * Depends on the kind alone, so an announcement for admins has the same color as one for
 * everybody. Without a default case, the compiler reports a kind that has no color.
 */
function colorOf(kind: NoticeLine['kind']): string {
  switch (kind) {
    case 'announcement':
      return readableWithWhite(roomPalette().second);
    case 'serverNotice':
      return '#8e24aa';
    case 'adminNotice':
      return '#2e7d32';
    case 'warning':
      return '#b00020';
  }
}
