/*
 * Watches the room's pending announcements and shows them in one dialog, rendering nothing in its
 * own place. The cards read the same list, so announcements that arrive while the dialog is open
 * join it.
 */
import campaign from '@material-symbols/svg-400/rounded/campaign.svg';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { pendingAnnouncements } from '../../../session/chat/announcements';
import { textToMarkup } from '../../../text/markup';
import { showDialog } from '../../../ui/dialogs';
import { Name } from '../../../ui/name';
import { NoticeCard } from '../../../ui/notice_card';
import { afterTyping } from '../../../ui/soft_keyboard';
import { FoldableMarkup } from './timeline/foldable_markup';

/** Shows all new announcements from the room in a single dialog, over any screen. */
export const Announcements = observer(() => {
  const pending = pendingAnnouncements(model.room);
  const hasPending = pending.length > 0;
  useEffect(() => {
    // The effect depends on whether there are any announcements, not on how many, so a second one
    // doesn't reopen the dialog.
    if (!hasPending) return;
    const shown = new AbortController();
    afterTyping(async () => {
      await showDialog({
        label: tr('room_announcement'),
        signal: shown.signal,
        isUnprompted: true,
        content: (close) => <AnnouncementCards close={close} />,
      });
      // Clearing waits until the dialog has closed, because the cards are drawn from this list.
      pending.clear();
    });
    return () => shown.abort();
  }, [pending, hasPending]);
  return null;
});

/**
 * Only the last card gets the OK button: with 3 announcements, that is index 2.
 */
const AnnouncementCards = observer(({ close }: { readonly close: () => void }) =>
  pendingAnnouncements(model.room).map(({ label, actor, text }, index, { length }) => (
    <NoticeCard
      actions={index === length - 1 ? [{ label: tr('ok'), run: close }] : []}
      icon={campaign}
      key={index}
      title={label}
    >
      <small>
        <Name>{actor}</Name>
      </small>
      <p>
        <FoldableMarkup markup={textToMarkup(text)} />
      </p>
    </NoticeCard>
  )),
);
