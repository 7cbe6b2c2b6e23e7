import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../../i18n/translations';
import type { InvitationEvent } from '../../../session/games/invitations';
import { showDialog } from '../../../ui/dialogs';
import { NoticeCard } from '../../../ui/notice_card';
import { RefreshButton } from '../../../ui/refresh_button';
import { GamePage } from '../game_page';
import { MessageBar } from '../message_bar';
import { ActionStrip } from './action_strip';
import { CreateStrip } from './create_strip';
import { Lobby } from './lobby';
import { ServerLudo } from './server_ludo';
import { TableView } from './table_view';

async function showInvitation(ludo: ServerLudo, invitation: InvitationEvent): Promise<void> {
  const { from } = invitation;
  const answer = await showDialog<'watch' | 'play'>({
    label: tr('ludo_invitation'),
    content: (close) => (
      <NoticeCard
        actions={[
          { label: tr('ludo_later'), run: () => close() },
          { label: tr('games_watch'), run: () => close('watch') },
          { label: tr('games_enter'), run: () => close('play') },
        ]}
        title={tr('ludo_invitation')}
      >
        <p>{from ? tr('ludo_invitation_by', { name: from }) : tr('ludo_invitation_text')}</p>
      </NoticeCard>
    ),
  });
  if (answer) await ludo.accept(invitation, answer === 'watch');
}

interface ServerLudoScreenProps {
  /** Opens this table rather than the list. */
  readonly gameId?: string | undefined;
}

/** Ludo at the room's tables, which the server runs. */
export const ServerLudoScreen = observer(({ gameId }: ServerLudoScreenProps) => {
  const [ludo] = useState(() => new ServerLudo(showInvitation));
  useEffect(() => ludo.open(gameId), [ludo, gameId]);
  const table = ludo.ludo;
  return (
    <GamePage
      action={
        <RefreshButton isBusy={ludo.isBusy || ludo.isLoading} onClick={() => void ludo.refresh()} />
      }
      footer={table ? <ActionStrip ludo={ludo} table={table} /> : <CreateStrip ludo={ludo} />}
      title="Ludo"
    >
      <div inert={ludo.isBusy}>
        <MessageBar message={ludo.message} onClose={() => ludo.tell('')} />
        {table ? (
          <TableView onMove={(token) => void ludo.moveToken(token)} table={table} />
        ) : (
          <Lobby ludo={ludo} />
        )}
      </div>
    </GamePage>
  );
});
