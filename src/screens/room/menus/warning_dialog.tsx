import warning from '@material-symbols/svg-400/rounded/warning.svg';
import { useState } from 'react';
import { tr } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { LONGEST_WARNING, warnMember } from '../../../session/members/warnings';
import { showDialog } from '../../../ui/dialogs';
import { TextField } from '../../../ui/fields';
import { RequestForm } from '../../../ui/request_form';
import { concludeForm } from '../../shared/request_feedback';
import { normalizeOutboundText } from '../composer';
import { MemberName } from './member_name';

const MIN_LENGTH = 2;

/** Opens the form for a warning that only this member can read. */
export function showWarningDialog(member: Member): void {
  void showDialog({
    label: tr('warning_message'),
    content: (close) => <WarningForm member={member} onClose={() => close()} />,
  });
}

interface WarningFormProps {
  readonly member: Member;
  readonly onClose: () => void;
}

function WarningForm({ member, onClose }: WarningFormProps) {
  const [text, setText] = useState('');
  const message = normalizeOutboundText(text);
  const send = async () =>
    concludeForm(await warnMember(member, message), tr('warning_message'), tr('notice_sent'));
  return (
    <RequestForm
      actions={[{ label: tr('send_warning'), send, disabled: message.length < MIN_LENGTH }]}
      icon={warning}
      onClose={onClose}
      title={tr('warning_message')}
    >
      <p>{tr('warning_policy_subtitle')}</p>
      <MemberName member={member} />
      <TextField
        hint={tr('warning_message_hint')}
        isFirst
        label={tr('message_text')}
        lines={4}
        longest={LONGEST_WARNING}
        onChange={setText}
        text={text}
      />
    </RequestForm>
  );
}
