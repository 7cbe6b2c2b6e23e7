/*
 * Shows either the open Ludo table or the lobby, with one ServerLudo behind both. Whether that
 * object has a table decides the body and the footer together, so the strip of actions always
 * belongs to what is shown above it. Token choices go from the board to ServerLudo, and the
 * changed state comes back through the observer.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../../i18n/translations';
import { RefreshButton } from '../../../ui/refresh_button';
import { useCloseAfterRoomExit } from '../../shared/close_after_room_exit';
import { GamePage } from '../game_page';
import { MessageBar } from '../message_bar';
import { roomGames } from '../room_games';
import { useScrollIntoView } from '../use_scroll_into_view';
import { ActionStrip } from './action_strip';
import { CreateStrip } from './create_strip';
import { Lobby } from './lobby';
import { ServerLudo } from './server_ludo';
import { TableView } from './table_view';

/** The open Ludo table, or the list of the room's Ludo tables. */
export const ServerLudoScreen = observer(() => {
  // The function form builds the ServerLudo on the first render only, so the choices held in its
  // newTable outlast later renders.
  const [ludo] = useState(() => new ServerLudo(roomGames()));
  // follow() returns its own cleanup, which React runs on unmount.
  useEffect(() => ludo.follow(), [ludo]);
  useCloseAfterRoomExit();
  const { games, table } = ludo;
  // The id is undefined in the lobby, so closing a table doesn't scroll.
  const top = useScrollIntoView(table?.gameId);
  return (
    <GamePage
      action={
        <RefreshButton
          isBusy={games.isBusy || games.lists.isLoading}
          onClick={() => void games.lists.refresh()}
        />
      }
      footer={table ? <ActionStrip ludo={ludo} table={table} /> : <CreateStrip ludo={ludo} />}
      notice={<MessageBar notice={games.notice} />}
      title={tr('ludo_title')}
    >
      <div inert={games.isBusy} ref={top}>
        {table ? (
          <TableView onMove={(token) => void ludo.moveToken(token)} table={table} />
        ) : (
          <Lobby ludo={ludo} />
        )}
      </div>
    </GamePage>
  );
});
