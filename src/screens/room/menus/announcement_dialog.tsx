/*
 * Shows a form that sends an announcement to a room. The text, the audience and the popup choice
 * are state of the form, and the send action reads them when it runs. The text is normalized
 * before its length is checked and before it is sent, and the outcome is turned into feedback for
 * the form.
 */
import campaign from '@material-symbols/svg-400/rounded/campaign.svg';
import { useState } from 'react';
import { tr } from '../../../i18n/translations';
import { sendAnnouncement } from '../../../session/chat/chat_control';
import { showDialog } from '../../../ui/dialogs';
import { ChoiceTile, ChoiceTiles, TextField } from '../../../ui/fields';
import { RequestForm } from '../../../ui/request_form';
import { showFormOutcome } from '../../shared/request_feedback';
import { normalizeOutboundText } from '../composer';

const MAX_LENGTH = 1200;
/**
 * Compared with the normalized text, whereas `MAX_LENGTH` limits what is typed into the field. A
 * message of one character leaves the button disabled, and one of two enables it.
 */
const MIN_LENGTH = 2;

/** Opens the form for an announcement to the whole room, or only to its admins. */
export function showAnnouncementDialog(): void {
  void showDialog({
    label: tr('room_announcement'),
    content: (close) => <AnnouncementForm onClose={() => close()} />,
  });
}

function AnnouncementForm({ onClose }: { readonly onClose: () => void }) {
  const [text, setText] = useState('');
  const [adminsOnly, setAdminsOnly] = useState(false);
  const [popup, setPopup] = useState(true);
  // Derived on each render, so that the length check and the request use the same string, while
  // the field keeps the text as it was typed.
  const message = normalizeOutboundText(text);
  const send = async () => {
    // `adminsOnly` also chooses the label of the button, so the label names the audience that this
    // request goes to.
    const outcome = await sendAnnouncement({ text: message, adminsOnly, popup });
    return showFormOutcome(outcome, tr('public_notice'), tr('notice_sent'));
  };
  return (
    <RequestForm
      actions={[
        {
          label: tr(adminsOnly ? 'send_to_admins' : 'send_to_everyone'),
          send,
          disabled: message.length < MIN_LENGTH,
        },
      ]}
      icon={campaign}
      onClose={onClose}
      title={tr('room_announcement')}
    >
      <ChoiceTiles isStacked label={tr('announcement_recipients')}>
        <ChoiceTile
          group="audience"
          hint={tr('announcement_everyone_subtitle')}
          isOn={!adminsOnly}
          label={tr('announcement_everyone')}
          onChange={() => setAdminsOnly(false)}
        />
        <ChoiceTile
          group="audience"
          hint={tr('admins_only_notice_subtitle')}
          isOn={adminsOnly}
          label={tr('admins_only_notice')}
          onChange={() => setAdminsOnly(true)}
        />
      </ChoiceTiles>
      <TextField
        hint={tr('public_notice_hint')}
        hasInitialFocus
        label={tr('message_text')}
        rows={4}
        maxLength={MAX_LENGTH}
        onChange={setText}
        text={text}
      />
      <ChoiceTile
        hint={tr('announcement_popup_subtitle')}
        isOn={popup}
        label={tr('announcement_popup')}
        onChange={setPopup}
      />
    </RequestForm>
  );
}
