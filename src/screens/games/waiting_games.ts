import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { alertUser } from '../../session/alerts';
import { fetchGame, type GameEvent, gameEvents } from '../../session/games/games';
import { notifications } from '../../session/notifications';
import { perOwner } from '../../session/per_owner';
import { currentRoomName } from '../../session/room_name';
import { Scope } from '../../session/scope';
import { personalSettings } from '../../settings/personal_settings';
import type { JsonObject } from '../../text/lenient_json';
import { navigation } from '../../ui/navigation';
import { rulesOf } from './kind_rules';
import { roomGames } from './room_games';
import { isAlone, isAwaited } from './seats';
import { readGameRecord, type ServerGame } from './server_games';

const NOTIFICATION_TAG = 'game';

type WaitingGame = Pick<ServerGame, 'gameId' | 'kind'>;

/**
 * The games that are waiting for the user's move while another page is open. Each game alerts the user only once
 * until they open it, no matter how often it is their turn or who joins or leaves.
 */
class WaitingGames {
  private notified: readonly ServerGame[] = [];

  constructor(private readonly room: RoomState) {
    makeAutoObservable<WaitingGames, 'notified' | 'room'>(this, {
      notified: observableRef,
      room: false,
    });
  }

  /** The game to point out to the user. Skips games that all other players have left, until somebody returns. */
  get first(): WaitingGame | null {
    return this.waiting.find((game) => !isAlone(game)) ?? null;
  }

  private get waiting(): readonly ServerGame[] {
    return this.room.isStaying ? this.notified : [];
  }

  /** Keeps track of the room's games until the returned function is called. */
  follow(): () => void {
    const scope = new Scope();
    scope.addCleanup(gameEvents.listen((event) => this.apply(event)));
    scope.addCleanup(
      reaction(
        () => this.notified.some(isVisibleToUser),
        (isAnyVisible) => {
          if (isAnyVisible) this.notified = this.notified.filter((game) => !isVisibleToUser(game));
        },
      ),
    );
    scope.addCleanup(
      reaction(
        () => this.room.joinState.kind === 'inside',
        (isBack) => {
          // Reload the game, because events were missed while the connection was down.
          const game = this.waiting[0] ?? roomGames().openGame.game;
          if (isBack && game) void this.refreshGame(game.gameId);
        },
      ),
    );
    // While the app is in the foreground, the room shows the waiting game instead of a notification.
    scope.addCleanup(
      reaction(
        () => model.isAppInForeground || !this.waiting.length,
        (isObsolete) => {
          if (isObsolete) void notifications.cancel(NOTIFICATION_TAG);
        },
      ),
    );
    return () => scope.end();
  }

  private apply({ type, gameId, kind, game }: GameEvent): void {
    if (type === 'ended') this.remove(gameId);
    else if (game) this.applyRecord(game);
    // Some events don't contain the game's state, for example when somebody leaves.
    else if (this.concernsUser(gameId) && this.shouldNotify({ gameId, kind }))
      void this.refreshGame(gameId);
  }

  private async refreshGame(gameId: string): Promise<void> {
    const outcome = await fetchGame(gameId);
    if (outcome.status === 'done') this.applyRecord(outcome.reply);
    else if (outcome.status === 'refused') this.remove(gameId);
  }

  private applyRecord(record: JsonObject): void {
    const game = readGameRecord(record);
    if (game?.status === 'ended') this.remove(game.gameId);
    else if (game && this.hasNotified(game.gameId)) {
      this.notified = this.notified.map((known) => (known.gameId === game.gameId ? game : known));
    } else if (game && this.shouldNotify(game) && isAwaited(model.ownNameId, game))
      this.notify(game);
  }

  private hasNotified(id: string): boolean {
    return this.notified.some(({ gameId }) => gameId === id);
  }

  private concernsUser(gameId: string): boolean {
    return this.hasNotified(gameId) || gameId === roomGames().openGame.game?.gameId;
  }

  /**
   * Whether to alert the user about the game. Some servers send every move to everybody, even to users who have
   * left the game.
   */
  private shouldNotify(game: WaitingGame): boolean {
    return !isVisibleToUser(game) && this.room.leftGames[game.gameId] === undefined;
  }

  private notify(game: ServerGame): void {
    this.notified = [...this.notified, game];
    const { gameId, kind } = game;
    const data = { type: 'game', gameId, kind };
    void alertUser({
      sound: 'notice',
      isMuted: personalSettings.muteVoiceNoti,
      notification: model.isAppInForeground
        ? null
        : { tag: NOTIFICATION_TAG, title: tr('games_awaits_you'), body: currentRoomName(), data },
    });
  }

  private remove(gameId: string): void {
    this.notified = this.notified.filter((game) => game.gameId !== gameId);
  }
}

/** Whether the user can see the game, because its page is open and doesn't show another game. */
function isVisibleToUser({ gameId, kind }: WaitingGame): boolean {
  const { game } = roomGames().openGame;
  const isPageOpen = navigation.currentRoute === rulesOf(kind).page;
  return model.isAppInForeground && isPageOpen && (!game || game.gameId === gameId);
}

const waitingGamesOf = perOwner<RoomState, WaitingGames>((room) => new WaitingGames(room));
export const waitingGames = (): WaitingGames => waitingGamesOf(model.room);

/** Reopens one of the user's games. */
export function returnToGame({ gameId, kind }: WaitingGame): void {
  const games = roomGames();
  if (games.openGame.game?.gameId !== gameId) {
    void games.resume({ gameId, kind, status: 'active', myRole: 'player', isKept: false });
  }
  navigation.open(rulesOf(kind).page);
}
