/*
 * Shows the room's name, number and end date, and a card for each secret with a button to change
 * it. The secrets themselves are never shown, only whether the room's facts say that one is set. A
 * new secret goes from the digits dialog through ManagedRoom.send, which also updates the facts.
 * MasterTab observes these, so the card changes without waiting for a reload.
 */
import edit from '@material-symbols/svg-400/rounded/edit.svg';
import door from '@material-symbols/svg-400/rounded/meeting_room.svg';
import password from '@material-symbols/svg-400/rounded/password.svg';
import pin from '@material-symbols/svg-400/rounded/pin.svg';
import { observer } from 'mobx-react-lite';
import { isExpired } from '../../account/owned/expiry';
import { tr } from '../../i18n/translations';
import { failureText } from '../../remote/outcome';
import { type JsonObject, pickText } from '../../text/lenient_json';
import { formatServerTime, parseServerDate } from '../../text/server_date';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { Name } from '../../ui/name';
import { Note } from '../../ui/note';
import { showNotice } from '../../ui/snack_bars';
import { joinTexts } from '../administration/paged_list/entry_card';
import { showDigitsDialog } from '../shared/digits_dialog';
import styles from './cards.module.css';
import type { ManagedRoom } from './managed_room';

/**
 * `field` is the key sent to the server and, with "Set" added, the flag in the facts: masterCode
 * and masterCodeSet. `name` is part of several translation keys, such as owner_new_code, so a new
 * entry needs those texts too. `as const` keeps the names as literal types for building these
 * keys.
 */
const SECRETS = [
  {
    name: 'master',
    field: 'masterPassword',
    count: 6,
    icon: password,
    wrongCountKey: 'owner_master_wanted',
  },
  { name: 'code', field: 'masterCode', count: 4, icon: pin, wrongCountKey: 'names_code_wanted' },
] as const;
type Secret = (typeof SECRETS)[number];

/** General information about the room, and the two secrets that give control over it. */
export const MasterTab = observer(({ room }: { readonly room: ManagedRoom }) => {
  const { facts } = room;
  const end = pickText(facts, 'dateEnd');
  // An end date counts until the end of that day, so the service isn't reported as over on its
  // last day.
  const hasEnded = isExpired(parseServerDate(end, { endOfDay: true }));
  return (
    <div className={styles.cards}>
      <section className={styles.card}>
        <Icon size={30} src={door} />
        <div>
          <h2>
            <Name>{pickText(facts, 'name') || room.title}</Name>
          </h2>
          <p>
            {joinTexts([
              tr('owner_room_number', { number: room.number }),
              end && !hasEnded ? tr('owner_ends', { date: formatServerTime(end) }) : '',
            ])}
          </p>
          {hasEnded && <p data-tone="bad">{tr('panel_service_over')}</p>}
        </div>
      </section>
      {SECRETS.map((secret) => (
        <SecretCard
          isSet={facts[`${secret.field}Set`] === true}
          key={secret.name}
          room={room}
          secret={secret}
        />
      ))}
      <Note>{tr('owner_note')}</Note>
    </div>
  );
});

interface SecretCardProps {
  readonly room: ManagedRoom;
  readonly secret: Secret;
  /**
   * True only if the flag is exactly true; a missing flag shows the secret as not set.
   */
  readonly isSet: boolean;
}

function SecretCard({ room, secret, isSet }: SecretCardProps) {
  // `count` also sets the number of dots on the card, so they say nothing about the digits.
  const { name, count, icon } = secret;
  return (
    <section className={styles.card}>
      <Icon size={30} src={icon} />
      <div>
        <h2>{tr(`owner_${name}`)}</h2>
        <strong>
          {isSet ? `${tr('owner_is_set')} ${'•'.repeat(count)}` : tr('owner_not_set')}
        </strong>
        <p>{tr(`owner_${name}_hint`)}</p>
      </div>
      <IconButton
        icon={edit}
        label={tr(`owner_edit_${name}`)}
        onClick={() => changeSecret(room, secret)}
      />
    </section>
  );
}

async function changeSecret(room: ManagedRoom, secret: Secret): Promise<void> {
  const { name, field, count, wrongCountKey } = secret;
  const isDone = await showDigitsDialog({
    title: tr(`owner_edit_${name}`),
    label: tr(`owner_new_${name}`),
    count,
    hint: tr('owner_digits_hint', { count }),
    wrongCountError: tr(wrongCountKey),
    // Returns the error text for the dialog, or undefined if the change was accepted.
    async send(digits) {
      // Only the flag is added to the facts, not the digits.
      const facts = (before: JsonObject) => ({ ...before, [`${field}Set`]: true });
      // Both secrets use the same path; the key in the body tells which one changes.
      const outcome = await room.send('patchJson', '/master', { [field]: digits }, { facts });
      return outcome.status === 'done' ? undefined : failureText(outcome);
    },
  });
  if (isDone) showNotice(tr('done'), tr(`owner_${name}_changed`));
}
