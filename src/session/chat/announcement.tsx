/*
 * Shows one announcement in a dialog: a card titled with the label, the actor's name above the
 * text, and a button that closes it.
 */
import campaign from '@material-symbols/svg-400/rounded/campaign.svg';
import { tr } from '../../i18n/translations';
import { textMarkup } from '../../text/markup';
import { ChatMarkup } from '../../ui/chat_markup';
import { showDialog } from '../../ui/dialogs';
import { NoticeCard } from '../../ui/notice_card';

interface Announcement {
  readonly label: string;
  readonly actor: string;
  readonly text: string;
}

/** Puts an announcement of the room in front of the user. */
export function showAnnouncement({ label, actor, text }: Announcement): void {
  void showDialog({
    label,
    // The bdi element isolates the name, so a name written right to left cannot reorder the text
    // around it.
    content: (close) => (
      <NoticeCard actions={[{ label: tr('ok'), run: () => close() }]} icon={campaign} title={label}>
        <small>
          <bdi>{actor}</bdi>
        </small>
        <p>
          <ChatMarkup markup={textMarkup(text)} />
        </p>
      </NoticeCard>
    ),
  });
}
