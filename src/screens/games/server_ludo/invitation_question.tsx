/*
 * Shows a dialog for the current invitation and carries out the answer. The component renders
 * nothing itself: its effect starts `ask` whenever `invitations.current` changes and aborts the
 * previous question. `ask` waits for the dialog, then either forgets the invitation or accepts it,
 * joins or watches the table and opens the Ludo screen.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../../i18n/translations';
import { type Invitation, invitations } from '../../../session/games/invitations';
import { showDialog } from '../../../ui/dialogs';
import { navigation } from '../../../ui/navigation';
import { NoticeCard } from '../../../ui/notice_card';
import { roomGames } from '../room_games';
import { askForStake } from './stake';

/** Asks the user to the tables where others want them, one after the other and on any screen. */
export const InvitationQuestion = observer(() => {
  const { current } = invitations;
  useEffect(() => {
    if (!current) return;
    const waiting = new AbortController();
    void ask(current, waiting.signal);
    // Runs when the invitation changes or the component unmounts, so an outdated question can't
    // act on its table any more.
    return () => waiting.abort();
  }, [current]);
  return null;
});

type Answer = 'watch' | 'play';

interface QuestionProps {
  readonly invitation: Invitation;
  readonly close: (answer?: Answer) => void;
}

/** Nobody pays a stake that they haven't read of. */
function Question({ invitation: { from, gameId }, close }: QuestionProps) {
  // Null means that the stake isn't known yet, while 0 is a known answer: the table is free.
  const [stake, setStake] = useState<number | null>(null);
  useEffect(() => askForStake(gameId, setStake), [gameId]);
  const isUnknown = stake === null;
  return (
    <NoticeCard
      actions={[
        { label: tr('ludo_later'), run: () => close() },
        { label: tr('games_watch'), run: () => close('watch') },
        {
          label: tr('games_enter'),
          // Entering has to wait for the stake; watching and postponing are possible at once.
          run: () => close('play'),
          disabled: isUnknown,
          isWaiting: isUnknown,
        },
      ]}
      title={tr('ludo_invitation')}
    >
      <p>{from ? tr('ludo_invitation_by', { name: from }) : tr('ludo_invitation_text')}</p>
      {stake ? <p>{tr('ludo_invitation_stake', { stake })}</p> : null}
    </NoticeCard>
  );
}

async function ask(invitation: Invitation, signal: AbortSignal): Promise<void> {
  const { gameId } = invitation;
  const answer = await showDialog<Answer>({
    label: tr('ludo_invitation'),
    signal,
    content: (close) => <Question close={close} invitation={invitation} />,
  });
  // The table or the stay in the room is over.
  if (signal.aborted) return;
  // "Later" closes the dialog without an answer, which drops this invitation.
  if (!answer) {
    invitations.forget(gameId);
    return;
  }
  invitations.accept(invitation);
  const table = { gameId, kind: 'ludo' };
  void (answer === 'play' ? roomGames().join(table) : roomGames().watch(table));
  // The user may already be on the Ludo screen, which must not be opened a second time.
  if (navigation.currentRoute !== '/ServerLudoScr') navigation.open('/ServerLudoScr');
}
