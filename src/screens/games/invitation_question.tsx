import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../i18n/translations';
import { type Invitation, invitations } from '../../session/games/invitations';
import { nameWithRole } from '../../session/members/name_with_role';
import { showDialog } from '../../ui/dialogs';
import { navigation } from '../../ui/navigation';
import { NoticeCard } from '../../ui/notice_card';
import { afterTyping } from '../../ui/soft_keyboard';
import { NamesakeWarning } from '../shared/namesake_warning';
import { findTable } from './find_table';
import { rulesOf } from './kind_rules';
import { roomGames } from './room_games';
import type { GameTable } from './server_games';

/** Shows invitations to game tables, one at a time and on top of any screen. */
export const InvitationQuestion = observer(() => {
  const { current } = invitations;
  useEffect(() => {
    if (!current) return;
    const abort = new AbortController();
    afterTyping(() => void showInvitation(current, abort.signal));
    return () => abort.abort();
  }, [current]);
  return null;
});

/** How the user accepted the invitation: to play, or only to watch. */
interface Answer {
  readonly kind: string;
  readonly takesSeat: boolean;
}

interface QuestionProps {
  readonly invitation: Invitation;
  readonly close: (answer?: Answer) => void;
}

/** "Enter" is disabled until the table has been looked up, because taking a seat costs the stake. */
function Question({ invitation: { from, gameId }, close }: QuestionProps) {
  const [table, setTable] = useState<GameTable | null>();
  useEffect(() => findTable(gameId, setTable), [gameId]);
  const isUnknown = table === undefined;
  // The app only sends invitations to Ludo tables, so a table that isn't listed must be for Ludo.
  const kind = table?.kind || 'ludo';
  const { messages } = rulesOf(kind);
  return (
    <NoticeCard
      actions={[
        { label: tr('ludo_later'), run: () => close() },
        { label: tr('games_watch'), run: () => close({ kind, takesSeat: false }) },
        {
          label: tr('games_enter'),
          run: () => close({ kind, takesSeat: true }),
          disabled: isUnknown,
          isWaiting: isUnknown,
        },
      ]}
      title={tr(messages.invitation)}
    >
      <p>
        {from.nickname
          ? tr(messages.invitedBy, { name: nameWithRole(from) })
          : tr(messages.invited)}
      </p>
      <NamesakeWarning person={from} />
      {table?.stake ? <p>{tr('ludo_invitation_stake', { stake: table.stake })}</p> : null}
    </NoticeCard>
  );
}

async function showInvitation(invitation: Invitation, signal: AbortSignal): Promise<void> {
  const { gameId } = invitation;
  const answer = await showDialog<Answer>({
    label: tr('games_invitation'),
    signal,
    isUnprompted: true,
    content: (close) => <Question close={close} invitation={invitation} />,
  });
  // The dialog was canceled, because the table has closed or the user has left the room.
  if (signal.aborted) return;
  if (!answer) {
    invitations.remove(gameId);
    return;
  }
  invitations.accept(invitation);
  const { kind, takesSeat } = answer;
  const games = roomGames();
  void (takesSeat ? games.join({ gameId, kind }) : games.watch({ gameId, kind }));
  const { page } = rulesOf(kind);
  if (navigation.currentRoute !== page) navigation.open(page);
}
