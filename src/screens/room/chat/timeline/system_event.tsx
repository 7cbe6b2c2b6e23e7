import manage from '@material-symbols/svg-400/rounded/admin_panel_settings.svg';
import campaign from '@material-symbols/svg-400/rounded/campaign-fill.svg';
import cleaned from '@material-symbols/svg-400/rounded/cleaning_services.svg';
import action from '@material-symbols/svg-400/rounded/info.svg';
import lock from '@material-symbols/svg-400/rounded/lock-fill.svg';
import login from '@material-symbols/svg-400/rounded/login.svg';
import logout from '@material-symbols/svg-400/rounded/logout.svg';
import member from '@material-symbols/svg-400/rounded/manage_accounts.svg';
import notice from '@material-symbols/svg-400/rounded/notifications_active.svg';
import everybody from '@material-symbols/svg-400/rounded/public.svg';
import gift from '@material-symbols/svg-400/rounded/redeem-fill.svg';
import screenshot from '@material-symbols/svg-400/rounded/screenshot_monitor.svg';
import seen from '@material-symbols/svg-400/rounded/visibility.svg';
import warning from '@material-symbols/svg-400/rounded/warning-fill.svg';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { AppDirection } from '../../../../i18n/direction';
import { type TranslationKey, tr } from '../../../../i18n/translations';
import type { SystemLineKind } from '../../../../model/lines';
import { type SystemLine, splitAtNames } from '../../../../text/system_line';
import { ChatMarkup } from '../../../../ui/chat_markup';
import { Icon } from '../../../../ui/icon';
import { LineTime } from './line_time';
import styles from './system_event.module.css';

/** What is addressed to people and must not be overlooked. */
const NOTICES: Partial<
  Record<SystemLineKind, readonly [TranslationKey, icon: string, color: string]>
> = {
  MsgPublic: ['public_notice_label', everybody, '#1565c0'],
  MsgServer: ['server_notice_label', campaign, '#8e24aa'],
  MsgPrivate: ['private_notice_label', lock, '#2e7d32'],
  Warn: ['warning_message', warning, '#b00020'],
};

/** What is only told in passing. */
const EVENTS: Partial<Record<SystemLineKind, string>> = {
  RoomAction: action,
  TextClear: cleaned,
  MsgUser: notice,
  GiftEvent: gift,
  screen: screenshot,
  RoleSync: manage,
  MemberSync: member,
  ViewProfile: seen,
  Login: login,
};

interface SystemEventProps {
  readonly line: SystemLine;
  readonly type: SystemLineKind;
  readonly time: string;
}

/** A line in which the room tells something. */
export const SystemEvent = observer(({ line, type, time }: SystemEventProps) => {
  if (type === 'WELCOME') {
    return (
      line.plain && (
        <div className={styles.welcome}>
          <ChatMarkup markup={line.body} />
        </div>
      )
    );
  }
  if (line.presence) return <Presence {...line.presence} />;
  const label = NOTICES[type];
  return label ? (
    <Notice label={label} line={line} time={time} />
  ) : (
    <Event icon={EVENTS[type] ?? logout} line={line} time={time} />
  );
});

function Presence({ name, joined }: NonNullable<SystemLine['presence']>) {
  return (
    <p className={joined ? styles.joined : styles.left} dir={AppDirection.current}>
      <bdi>{name}</bdi>
      <span>{tr(joined ? 'room_presence_joined' : 'room_presence_left')}</span>
    </p>
  );
}

function Event({ line, icon, time }: Omit<SystemEventProps, 'type'> & { readonly icon: string }) {
  const { plain, actor, names } = line;
  const by = actor !== '' && !plain.includes(actor) && tr('system_executed_by', { name: actor });
  return (
    <p className={styles.event} dir={AppDirection.forText(plain)}>
      <Icon size={14} src={icon} />
      <span>
        {splitAtNames(plain, names).map((piece, index) =>
          index % 2 === 1 ? <bdi key={index}>{piece}</bdi> : piece,
        )}
        {by && (
          <>
            {' · '}
            <span dir="auto">{by}</span>
          </>
        )}
      </span>
      <LineTime time={time} />
    </p>
  );
}

function Notice({
  line,
  label: [label, icon, color],
  time,
}: Omit<SystemEventProps, 'type'> & {
  readonly label: NonNullable<(typeof NOTICES)[SystemLineKind]>;
}) {
  const audience = [
    line.alertUsers && tr('alert_users_badge'),
    line.adminsOnly && tr('admins_only_notice'),
  ].filter((part) => part !== false);
  return (
    <div className={styles.notice} style={{ '--notice': color } as CSSProperties}>
      <div className={styles.head} dir={AppDirection.current}>
        <Icon size={16} src={icon} />
        <b>{tr(label)}</b>
        {line.actor && <bdi>{line.actor}</bdi>}
        {audience.map((part) => (
          <small key={part}>{part}</small>
        ))}
        <LineTime time={time} />
      </div>
      <ChatMarkup markup={line.body} />
    </div>
  );
}
