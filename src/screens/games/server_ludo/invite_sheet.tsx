/*
 * Lets the user pick a member of the room and invites that person to a Ludo table.
 * `showInviteSheet` takes the list from `candidates` once, shows it in a sheet and waits for the
 * choice. With nobody to invite, it shows a notice instead of an empty sheet.
 */
import chevron from '@material-symbols/svg-400/rounded/chevron_right.svg';
import closeIcon from '@material-symbols/svg-400/rounded/close.svg';
import personAdd from '@material-symbols/svg-400/rounded/person_add.svg';
import { dirAndLang } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { model } from '../../../model/model';
import { showDialog } from '../../../ui/dialogs';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { Avatar } from '../../shared/avatar';
import styles from './invite_sheet.module.css';
import type { LudoState } from './ludo_state';
import type { ServerLudo } from './server_ludo';

/** The people who can be invited: everybody else in the room who has no seat at the table yet. */
function candidates(table: LudoState): readonly Member[] {
  const isSeated = (nameId: number) => table.seats.some((seat) => seat.nameId === nameId);
  // Without lower case, "Zoe" would come before "adam", because capital letters have the smaller
  // character codes.
  const sortKey = ({ nickname }: Member) => nickname.toLowerCase();
  return model.room.members.all
    .filter(({ nameId, nickname }) => nameId > 0 && nickname.trim() !== '' && !isSeated(nameId))
    .filter(({ nameId }) => nameId !== model.ownNameId)
    .toSorted((a, b) => (sortKey(a) < sortKey(b) ? -1 : 1));
}

/**
 * `table` is the state at the time of the call, so people who sit down while the sheet is open
 * stay in the list.
 */
export async function showInviteSheet(ludo: ServerLudo, table: LudoState): Promise<void> {
  const members = candidates(table);
  if (!members.length) {
    // The callback computes the candidates anew instead of using `members`, so its result turns
    // false as soon as somebody who can be invited enters the room.
    return ludo.games.notice.showNews(tr('ludo_nobody_to_invite'), () => !candidates(table).length);
  }
  const member = await showDialog<Member>({
    label: tr('ludo_invite_title'),
    kind: 'sheet',
    // A row closes the sheet with its member, the close button without one. The invitation is sent
    // after the sheet has closed, and not at all if nobody was chosen.
    content: (close) => (
      <div className={styles.sheet}>
        <header>
          <Icon src={personAdd} />
          <h2>{tr('ludo_invite_title')}</h2>
          <IconButton icon={closeIcon} label={tr('close')} onClick={() => close()} />
        </header>
        <ul>
          {members.map((member) => (
            <li key={member.nameId}>
              <button onClick={() => close(member)} type="button">
                <Avatar
                  icon={member.avatarIcon}
                  name={member.nickname}
                  photo={member.avatarUrl}
                  size={40}
                />
                <span className={styles.text}>
                  <strong {...dirAndLang(member.nickname)}>{member.nickname}</strong>
                  <small>{tr('ludo_invite_hint')}</small>
                </span>
                <Icon src={chevron} />
              </button>
            </li>
          ))}
        </ul>
      </div>
    ),
  });
  if (member) await ludo.invite(member.nameId, member.nickname);
}
