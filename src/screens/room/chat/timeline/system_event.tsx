import manage from '@material-symbols/svg-400/rounded/admin_panel_settings.svg';
import campaign from '@material-symbols/svg-400/rounded/campaign-fill.svg';
import cleaned from '@material-symbols/svg-400/rounded/cleaning_services.svg';
import action from '@material-symbols/svg-400/rounded/info.svg';
import lock from '@material-symbols/svg-400/rounded/lock-fill.svg';
import member from '@material-symbols/svg-400/rounded/manage_accounts.svg';
import notice from '@material-symbols/svg-400/rounded/notifications_active.svg';
import everybody from '@material-symbols/svg-400/rounded/public.svg';
import gift from '@material-symbols/svg-400/rounded/redeem-fill.svg';
import screenshot from '@material-symbols/svg-400/rounded/screenshot_monitor.svg';
import seen from '@material-symbols/svg-400/rounded/visibility.svg';
import warning from '@material-symbols/svg-400/rounded/warning-fill.svg';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { direction } from '../../../../i18n/direction';
import { type TranslationKey, tr } from '../../../../i18n/translations';
import type {
  GiftLine,
  NoticeLine,
  PresenceLine,
  PrivateLocalLine,
  PublicLine,
} from '../../../../model/lines';
import { parseMarkup } from '../../../../text/markup';
import { plainLine, splitAtNames } from '../../../../text/plain_text';
import { ChatMarkup } from '../../../../ui/chat_markup';
import { Icon } from '../../../../ui/icon';
import { LineTime } from './line_time';
import type { Line } from './shown_lines';
import styles from './system_event.module.css';

type SystemLine = Exclude<Line, { readonly kind: 'message' }>;
type Told = Extract<PublicLine, { readonly kind: keyof typeof EVENTS }> | PrivateLocalLine;

const NOTICES: Readonly<
  Record<NoticeLine['kind'], readonly [TranslationKey, icon: string, color: string]>
> = {
  announcement: ['public_notice_label', everybody, '#1565c0'],
  serverNotice: ['server_notice_label', campaign, '#8e24aa'],
  adminNotice: ['private_notice_label', lock, '#2e7d32'],
  warning: ['warning_message', warning, '#b00020'],
};

/** What is only told in passing. */
const EVENTS = {
  roomEvent: action,
  cleared: cleaned,
  local: notice,
  gift,
  screenshot,
  rankChange: manage,
  memberChange: member,
  profileView: seen,
} as const;

/** A line in which the room tells something. */
export const SystemEvent = observer(({ line }: { readonly line: SystemLine }) => {
  switch (line.kind) {
    case 'welcome':
      return (
        <div className={styles.welcome}>
          <ChatMarkup markup={parseMarkup(line.body)} />
        </div>
      );
    case 'arrival':
    case 'departure':
      return <Presence line={line} />;
    case 'announcement':
    case 'warning':
    case 'serverNotice':
    case 'adminNotice':
      return <Notice line={line} />;
    default:
      return <Event line={line} />;
  }
});

function Presence({ line: { kind, actor } }: { readonly line: PresenceLine }) {
  const hasCome = kind === 'arrival';
  return (
    <p className={hasCome ? styles.arrival : styles.departure} dir={direction.current}>
      <bdi>{actor}</bdi>
      <span>{tr(hasCome ? 'room_presence_joined' : 'room_presence_left')}</span>
    </p>
  );
}

function Event({ line }: { readonly line: Told }) {
  const text = line.kind === 'gift' ? giftWords(line) : plainLine(line.body);
  const { actor, target } = 'target' in line ? line : NOBODY;
  const by = actor !== '' && !text.includes(actor) && tr('system_executed_by', { name: actor });
  return (
    <p className={styles.event} dir={direction.forText(text)}>
      <Icon size={14} src={EVENTS[line.kind]} />
      <span>
        {splitAtNames(text, [actor, target]).map((piece, index) =>
          index % 2 === 1 ? <bdi key={index}>{piece}</bdi> : piece,
        )}
        {by && (
          <>
            {' · '}
            <span dir="auto">{by}</span>
          </>
        )}
      </span>
      <LineTime time={line.time} />
    </p>
  );
}

const NOBODY = { actor: '', target: '' };

function giftWords({ actor, gift: { coins, receiver, toRoom } }: GiftLine): string {
  const whom = receiver || (toRoom ? 'room' : '');
  return `${actor || 'User'} أرسل هدية${whom && ` → ${whom}`}${coins > 0 ? ` ×${coins}` : ''}`;
}

function Notice({ line }: { readonly line: NoticeLine }) {
  const [label, icon, color] = NOTICES[line.kind];
  const audience = [
    line.alertsMembers && tr('alert_users_badge'),
    line.forAdmins && tr('admins_only_notice'),
  ].filter((part) => part !== false);
  return (
    <div className={styles.notice} style={{ '--notice': color } as CSSProperties}>
      <div className={styles.head} dir={direction.current}>
        <Icon size={16} src={icon} />
        <b>{tr(label)}</b>
        {line.actor && <bdi>{line.actor}</bdi>}
        {audience.map((part) => (
          <small key={part}>{part}</small>
        ))}
        <LineTime time={line.time} />
      </div>
      <ChatMarkup markup={parseMarkup(line.body)} />
    </div>
  );
}
