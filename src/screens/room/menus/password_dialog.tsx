import password from '@material-symbols/svg-400/rounded/password.svg';
import { useState } from 'react';
import { loginProfiles } from '../../../account/login_profiles';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { changeRoomPassword } from '../../../session/members/moderation';
import { appendRoomEvent } from '../../../session/non_message_lines';
import { toLatinDigits } from '../../../text/digits';
import { showDialog } from '../../../ui/dialogs';
import { TextField } from '../../../ui/fields';
import { RequestForm } from '../../../ui/request_form';
import { showFormOutcome } from '../../shared/request_feedback';

const MIN_LENGTH = 4;
/** The rank of general masters, who have a password of their own. All other ranks change the admin password. */
const GENERAL_MASTER = 6;

/** Ranks above 7 are assigned by the service, so these users don't know the room's passwords. */
export function canChangePassword(): boolean {
  const { ownRank } = model.room;
  return ownRank >= 1 && ownRank <= 7;
}

/** Opens the form for changing the password that the room's admins or its general masters share. */
export function showPasswordDialog(): void {
  const kind = model.room.ownRank === GENERAL_MASTER ? 'master' : 'admin';
  void showDialog({
    label: tr('change_password'),
    content: (close) => <PasswordForm kind={kind} onClose={() => close()} />,
  });
}

interface PasswordFormProps {
  readonly kind: 'master' | 'admin';
  readonly onClose: () => void;
}

function PasswordForm({ kind, onClose }: PasswordFormProps) {
  const [code, setCode] = useState('');
  const [oldPassword, setOldPassword] = useState('');
  const [newPassword, setNewPassword] = useState('');
  const [repeated, setRepeated] = useState('');
  const needsCode = kind === 'master';

  const save = async () => {
    const requiredTexts = [oldPassword, newPassword, repeated, ...(needsCode ? [code] : [])];
    if (requiredTexts.some((text) => text.trim().length < MIN_LENGTH)) return tr('password_min_4');
    if (newPassword.trim() !== repeated.trim()) return tr('passwords_do_not_match');
    const outcome = await changeRoomPassword({ kind, oldPassword, newPassword, code });
    if (outcome.status === 'done') {
      appendRoomEvent(tr('password_change_sent'));
      updateSavedPassword(newPassword, oldPassword);
    }
    return showFormOutcome(outcome, tr('change_password'), tr('request_sent'));
  };
  return (
    <RequestForm
      actions={[{ label: tr('save'), send: save }]}
      icon={password}
      onClose={onClose}
      title={tr('change_password')}
    >
      <p>{tr(`change_${kind}_password_note`)}</p>
      {needsCode && <TextField label={tr('room_code')} onChange={setCode} text={code} />}
      <TextField isSecret label={tr('old_password')} onChange={setOldPassword} text={oldPassword} />
      <TextField isSecret label={tr('new_password')} onChange={setNewPassword} text={newPassword} />
      <TextField isSecret label={tr('repeat_password')} onChange={setRepeated} text={repeated} />
    </RequestForm>
  );
}

/**
 * If the user's own rank comes from the changed password, uses the new one for reconnecting and for
 * later logins.
 */
function updateSavedPassword(newPassword: string, oldPassword: string): void {
  const { room } = model;
  if (toLatinDigits(room.password) === toLatinDigits(oldPassword)) room.password = newPassword;
  void loginProfiles
    .replaceRoomPassword(room.number, oldPassword, newPassword)
    .catch((error) => console.debug('[Login profiles]', error));
}
