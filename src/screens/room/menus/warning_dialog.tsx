/*
 * Lets the user write a warning to one member and sends it. The typed text is normalized on each
 * render, and the normalized form is what the length check and the request use, while the field
 * keeps the text as typed. The outcome goes through `showFormOutcome`, which gets the success text
 * with the member's name.
 */
import warning from '@material-symbols/svg-400/rounded/warning.svg';
import { useState } from 'react';
import { tr } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { MAX_WARNING_LENGTH, warnMember } from '../../../session/members/warnings';
import { showDialog } from '../../../ui/dialogs';
import { TextField } from '../../../ui/fields';
import { RequestForm } from '../../../ui/request_form';
import { showFormOutcome } from '../../shared/request_feedback';
import { normalizeOutboundText } from '../composer';
import { MemberName } from './member_name';
import { withName } from './with_name';

/**
 * Counted after normalization, so characters that it removes don't help to reach the minimum.
 */
const MIN_LENGTH = 2;

/** Opens the form for a warning that only this member can read. */
export function showWarningDialog(member: Member): void {
  void showDialog({
    label: withName(tr('warning_message'), member.nickname),
    content: (close) => <WarningForm member={member} onClose={() => close()} />,
  });
}

interface WarningFormProps {
  readonly member: Member;
  readonly onClose: () => void;
}

function WarningForm({ member, onClose }: WarningFormProps) {
  const [text, setText] = useState('');
  // Deriving this here, and not inside `send`, ensures that the button's state and the message
  // sent are based on the same string.
  const message = normalizeOutboundText(text);
  const send = async () => {
    const outcome = await warnMember(member, message);
    const successText = withName(tr('notice_sent'), member.nickname);
    return showFormOutcome(outcome, tr('warning_message'), successText);
  };
  // The two limits apply to different strings: `MAX_WARNING_LENGTH` to the text in the field,
  // `MIN_LENGTH` to the normalized message.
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
        hasInitialFocus
        label={tr('message_text')}
        rows={4}
        maxLength={MAX_WARNING_LENGTH}
        onChange={setText}
        text={text}
      />
    </RequestForm>
  );
}
