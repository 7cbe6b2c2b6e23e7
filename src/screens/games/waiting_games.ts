import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { alertUser } from '../../session/alerts';
import { type GameEvent, gameEvents, readGame } from '../../session/games/games';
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

const TAG = 'game';

type WaitingGame = Pick<ServerGame, 'gameId' | 'kind'>;

/**
 * The games that wait for the user while they look at something else. Each calls them once until they have
 * looked at it, however often their turn comes round, or others come and go there.
 */
class WaitingGames {
  private all: readonly ServerGame[] = [];

  constructor(private readonly room: RoomState) {
    makeAutoObservable<WaitingGames, 'all' | 'room'>(this, { all: observableRef, room: false });
  }

  /** Not one where nobody else is left, for as long as nobody comes back. */
  get first(): WaitingGame | null {
    return this.notifiedGames.find((game) => !isAlone(game)) ?? null;
  }

  private get notifiedGames(): readonly ServerGame[] {
    return this.room.isStaying ? this.all : [];
  }

  /** Hears of the room's games until the returned function is called. */
  follow(): () => void {
    const scope = new Scope();
    scope.addCleanup(gameEvents.listen((event) => this.apply(event)));
    scope.addCleanup(
      reaction(
        () => this.all.some(isInSight),
        (isSeen) => {
          if (isSeen) this.all = this.all.filter((game) => !isInSight(game));
        },
      ),
    );
    scope.addCleanup(
      reaction(
        () => this.room.joinState.kind === 'inside',
        (isBack) => {
          // Nobody has told of the games for a while.
          const game = this.notifiedGames[0] ?? roomGames().openGame.game;
          if (isBack && game) void this.refreshGame(game.gameId);
        },
      ),
    );
    // Within the app a line says it.
    scope.addCleanup(
      reaction(
        () => model.isAppInForeground || !this.notifiedGames.length,
        (isOver) => {
          if (isOver) void notifications.cancel(TAG);
        },
      ),
    );
    return () => scope.end();
  }

  private apply({ type, gameId, kind, game }: GameEvent): void {
    if (type === 'ended') this.forget(gameId);
    else if (game) this.judge(game);
    // Servers may tell only that something has happened, as when somebody leaves.
    else if (this.concernsUser(gameId) && this.shouldNotify({ gameId, kind }))
      void this.refreshGame(gameId);
  }

  private async refreshGame(gameId: string): Promise<void> {
    const outcome = await readGame(gameId);
    if (outcome.status === 'done') this.judge(outcome.reply);
    else if (outcome.status === 'refused') this.forget(gameId);
  }

  private judge(record: JsonObject): void {
    const game = readGameRecord(record);
    if (game?.status === 'ended') this.forget(game.gameId);
    else if (game && this.hasNotified(game.gameId)) {
      this.all = this.all.map((known) => (known.gameId === game.gameId ? game : known));
    } else if (game && this.shouldNotify(game) && isAwaited(model.ownNameId, game))
      this.notify(game);
  }

  private hasNotified(id: string): boolean {
    return this.all.some(({ gameId }) => gameId === id);
  }

  private concernsUser(gameId: string): boolean {
    return this.hasNotified(gameId) || gameId === roomGames().openGame.game?.gameId;
  }

  /** Some servers tell everybody of each move, also who has left. */
  private shouldNotify(game: WaitingGame): boolean {
    return !isInSight(game) && this.room.leftGames[game.gameId] === undefined;
  }

  private notify(game: ServerGame): void {
    this.all = [...this.all, game];
    const { gameId, kind } = game;
    const data = { type: 'game', gameId, kind };
    void alertUser({
      sound: 'notice',
      isMuted: personalSettings.muteVoiceNoti,
      notification: model.isAppInForeground
        ? null
        : { tag: TAG, title: tr('games_awaits_you'), body: currentRoomName(), data },
    });
  }

  private forget(gameId: string): void {
    this.all = this.all.filter((game) => game.gameId !== gameId);
  }
}

/** Its page is in front of the user, and shows no other game. */
function isInSight({ gameId, kind }: WaitingGame): boolean {
  const { game } = roomGames().openGame;
  const isPageOpen = navigation.currentRoute === rulesOf(kind).page;
  return model.isAppInForeground && isPageOpen && (!game || game.gameId === gameId);
}

const waitingIn = perOwner<RoomState, WaitingGames>((room) => new WaitingGames(room));
export const waitingGames = (): WaitingGames => waitingIn(model.room);

/** Leads the user back to a game of theirs. */
export function backToGame({ gameId, kind }: WaitingGame): void {
  const games = roomGames();
  if (games.openGame.game?.gameId !== gameId) {
    void games.resume({ gameId, kind, status: 'active', myRole: 'player', isKept: false });
  }
  navigation.open(rulesOf(kind).page);
}
