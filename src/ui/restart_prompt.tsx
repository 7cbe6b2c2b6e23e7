import { observer } from 'mobx-react-lite';
import { tr } from '../i18n/translations';
import { PUBLIC_ROOM } from '../model/conversations';
import { wasInside } from '../model/join_state';
import { model } from '../model/model';
import { restartApp } from './back';
import { showDialog } from './dialogs';
import { NoticeCard } from './notice_card';

let openPrompt: Promise<unknown> | null = null;

/**
 * Explains why the app must be restarted, by default because a part of it is missing, and offers to
 * do so. Resolves if the user declines.
 */
export async function offerRestart(
  title = tr('update_available_title'),
  text = tr('part_gone'),
): Promise<void> {
  openPrompt ??= showDialog({
    label: title,
    isUnprompted: true,
    content: (close) => (
      <NoticeCard
        actions={[
          { label: tr('close'), run: () => close() },
          { label: tr('update_restart'), run: restartApp },
        ]}
        title={title}
      >
        <p>{text}</p>
        <RestartWarning />
      </NoticeCard>
    ),
  });
  await openPrompt;
  openPrompt = null;
}

/**
 * For dialogs that offer a restart: tells the user what they would lose. Renders nothing if the
 * device can restore everything.
 */
export const RestartWarning = observer(() => {
  const { endsWithPage, joinState, conversations } = model.room;
  if (!endsWithPage || !wasInside(joinState)) return null;
  const hasPrivate = conversations.rows.some(({ id }) => id !== PUBLIC_ROOM);
  return (
    <p>
      {tr('new_start_leaves_room')} {hasPrivate && tr('confirm_exit_private')}
    </p>
  );
});
