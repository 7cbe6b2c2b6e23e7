/*
 * Shows the waiting visitors in a sheet, one row per request, with buttons to ban, reject or
 * accept. The rows are drawn from the room model's list, and nothing here changes that list: the
 * buttons hand the request on to the decision and ban functions, and a row goes once the list no
 * longer holds its request.
 */
import check from '@material-symbols/svg-400/rounded/check.svg';
import close from '@material-symbols/svg-400/rounded/close.svg';
import door from '@material-symbols/svg-400/rounded/door_front.svg';
import shield from '@material-symbols/svg-400/rounded/shield.svg';
import { observer } from 'mobx-react-lite';
import { dirAndLang } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import type { DoorRequest } from '../../../model/door';
import { newMember } from '../../../model/members';
import { model } from '../../../model/model';
import { normNick } from '../../../model/nicknames';
import { canBan } from '../../../session/members/rights';
import { banVisitor } from '../../../session/room/door';
import { showDialog } from '../../../ui/dialogs';
import { Icon } from '../../../ui/icon';
import { isolateNames } from '../../../ui/written_text';
import { Avatar } from '../../shared/avatar';
import { showBanDialog } from '../menus/ban_dialog';
import { PersonList } from '../person_list';
import { PersonRow } from '../person_row';
import sheet from '../person_sheet.module.css';
import { sendDoorDecision } from './door_decision';
import styles from './door_queue_sheet.module.css';

/** Opens the list of people waiting at the door. Resolves when the list is closed. */
export async function showDoorQueueSheet(): Promise<void> {
  await showDialog({
    kind: 'sheet',
    label: tr('door_requests'),
    // Observes the list itself, so the open sheet follows arrivals and departures without being
    // opened again.
    content: () => <DoorRequests />,
  });
}

const DoorRequests = observer(() => (
  <div className={`${sheet.sheet} ${styles.queue}`}>
    <h2>{tr('door_requests')}</h2>
    <p>{tr('door_requests_subtitle')}</p>
    {model.room.doorRequests.length === 0 ? (
      <p className={sheet.empty}>
        <Icon src={door} />
        {tr('door_requests_empty')}
      </p>
    ) : (
      <PersonList className={sheet.upwards}>
        {model.room.doorRequests.map((request) => (
          <li key={normNick(request.nickname)}>
            <Visitor request={request} />
          </li>
        ))}
      </PersonList>
    )}
  </div>
));

const Visitor = observer(({ request }: { readonly request: DoorRequest }) => {
  const { requestId, nameId, nickname, avatarIcon, ip, message, deviceKey, cpu } = request;
  // Stays empty when there is no request ID, so that the details line leaves it out instead of
  // showing a bare prefix.
  const reference = requestId && `V2 ${requestId}`;
  // The rights check and the ban dialog work on members, so the visitor is dressed up as one: a
  // new member for the name ID, overlaid with the nickname and icon from the request.
  const visitor = { ...newMember(nameId), nickname, avatarIcon };
  // The dialog only needs the member form to choose a measure. The ban itself gets the original
  // request, which also carries details such as the address and device key that the member form
  // isn't given here.
  const ban = () => showBanDialog(visitor, (measure) => banVisitor(request, measure));
  return (
    <PersonRow
      task={requestId || nickname}
      actions={[
        ...(canBan(visitor) ? [{ icon: shield, label: tr('ban'), onPress: ban }] : []),
        { icon: close, label: tr('reject'), onPress: () => sendDoorDecision(request, false) },
        {
          icon: check,
          label: tr('accept'),
          onPress: () => sendDoorDecision(request, true),
          isAccept: true,
        },
      ]}
      face={<Avatar icon={avatarIcon} name={nickname} photo="" size={40} />}
      person={request}
    >
      {message && <span {...dirAndLang(message)}>{isolateNames(message)}</span>}
      <Details parts={[ip, reference]} />
      <Details parts={[deviceKey, cpu]} />
    </PersonRow>
  );
});

/**
 * Joins the parts that aren't empty, so no stray separator appears: '' and 'V2 15' give just 'V2
 * 15'. If all are empty, the result is an empty string and no element is rendered. The direction
 * is fixed because these are technical values, which would be reordered within right-to-left text.
 */
function Details({ parts }: { readonly parts: readonly string[] }) {
  const text = parts.filter((part) => part !== '').join(' • ');
  return text && <small dir="ltr">{text}</small>;
}
