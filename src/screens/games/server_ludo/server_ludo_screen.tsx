import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../../i18n/translations';
import { RefreshButton } from '../../../ui/refresh_button';
import { GamePage } from '../game_page';
import { gamePages } from '../game_pages';
import { MessageBar } from '../message_bar';
import { useShownFromTop } from '../shown_from_top';
import { ActionStrip } from './action_strip';
import { CreateStrip } from './create_strip';
import { Lobby } from './lobby';
import { ServerLudo, type WantedTable } from './server_ludo';
import { TableView } from './table_view';

/** Opens the room's Ludo tables, or one of them. Resolves when the user has come back. */
export function showServerLudo(table?: WantedTable): Promise<void> {
  return gamePages.show(<ServerLudoScreen wanted={table} />, 'ludo');
}

const ServerLudoScreen = observer(({ wanted }: { readonly wanted: WantedTable | undefined }) => {
  const [ludo] = useState(() => new ServerLudo());
  useEffect(() => ludo.open(wanted), [ludo, wanted]);
  const table = ludo.ludo;
  const top = useShownFromTop(table?.gameId);
  return (
    <GamePage
      action={
        <RefreshButton isBusy={ludo.isBusy || ludo.isLoading} onClick={() => void ludo.refresh()} />
      }
      footer={table ? <ActionStrip ludo={ludo} table={table} /> : <CreateStrip ludo={ludo} />}
      title={tr('ludo_title')}
    >
      <div inert={ludo.isBusy} ref={top}>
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
