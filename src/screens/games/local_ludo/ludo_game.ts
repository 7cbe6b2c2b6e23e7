import { makeAutoObservable } from 'mobx';
import type { Timer } from '../../../platform/clock';
import { platform } from '../../../platform/platform';
import { Scope } from '../../../session/scope';
import { HOME_STEPS, isSafe, RING_LENGTH, tokenCell } from '../ludo_board/cells';

/** Only affects the names of the computer players, not how well they play. */
export type BotLevel = 'easy' | 'medium' | 'hard';

const YARD = -1;
const TURN_TIME_MS = 30_000;
const NO_MOVE_MS = 900;
const FACES_SHOWN = 14;
/**
 * The corners used for each number of players. The first corner is the user's; the others belong to the computer.
 */
const CORNERS: Readonly<Record<number, readonly number[]>> = {
  2: [0, 2],
  3: [0, 2, 3],
  4: [0, 1, 2, 3],
};

/**
 * `progress` is the number of steps from the player's start: -1 in the yard, 52 to 56 in the home lane, 57 at
 * home.
 */
interface Token {
  progress: number;
}

export interface Player {
  /** The player's corner of the board, counted clockwise from 0 at the bottom left. */
  readonly corner: number;
  readonly isBot: boolean;
  readonly tokens: readonly Token[];
}

/** The saved state of a game, captured while no animation is running. */
export interface LudoSnapshot {
  readonly level: BotLevel;
  /** The progress of each player's tokens. */
  readonly progress: readonly (readonly number[])[];
  readonly turn: number;
  /** The rolled number, which the player has to use for a move; null before the roll. */
  readonly thrown: number | null;
  /** The number of sixes in a row in this turn. */
  readonly sixes: number;
}

export const newLudo = (level: BotLevel, players: number): LudoSnapshot => ({
  level,
  progress: Array.from({ length: players }, () => Array<number>(4).fill(YARD)),
  turn: 0,
  thrown: null,
  sixes: 0,
});

/** Whether the game is in progress: a token has left its yard, and nobody has won yet. */
export const isLudoInProgress = ({ progress }: Pick<LudoSnapshot, 'progress'>): boolean =>
  progress.flat().some((steps) => steps !== YARD) && !progress.some(isHome);

const isHome = (progress: readonly number[]) => progress.every((steps) => steps === HOME_STEPS);

interface DelayedStep {
  readonly milliseconds: number;
  readonly run: () => void;
}

const throwDice = () => 1 + Math.floor(Math.random() * 6);

/**
 * Ludo against the computer. Pending steps are paused while the page is hidden, and discarded when the game is
 * restarted or won.
 */
export class LudoGame {
  readonly level: BotLevel;
  players: readonly Player[] = [];
  turn = 0;
  dice = 1;
  thrown: number | null = null;
  isRolling = false;
  /** Whether a token is moving. */
  isMoving = false;
  winner: Player | null = null;
  private sixes = 0;
  private readonly steps = new Set<DelayedStep>();
  /** The scope of all timers, which ends when the page is hidden. */
  private scope = new Scope();
  private turnTimer: Timer | null = null;

  constructor(
    snapshot: LudoSnapshot,
    private readonly throwDie: () => number = throwDice,
  ) {
    this.level = snapshot.level;
    makeAutoObservable<LudoGame, 'steps' | 'scope' | 'turnTimer' | 'throwDie'>(this, {
      steps: false,
      scope: false,
      turnTimer: false,
      throwDie: false,
      level: false,
    });
    this.load(snapshot);
  }

  get currentPlayer(): Player {
    return this.players[this.turn]!;
  }

  get canRoll(): boolean {
    return !this.currentPlayer.isBot && this.isRollDue;
  }

  /** The state to save; null during a roll or a move. */
  get snapshot(): LudoSnapshot | null {
    const { level, progress, turn, thrown, sixes } = this;
    return this.isRolling || this.isMoving ? null : { level, progress, turn, thrown, sixes };
  }

  get progress(): LudoSnapshot['progress'] {
    return this.players.map(({ tokens }) => tokens.map((token) => token.progress));
  }

  /** The tokens that the last roll can move. */
  get movable(): readonly Token[] {
    const { currentPlayer, thrown } = this;
    if (thrown === null) return [];
    return currentPlayer.tokens.filter(({ progress }) =>
      progress === YARD ? thrown === 6 : progress + thrown <= HOME_STEPS,
    );
  }

  private get isRollDue(): boolean {
    return this.thrown === null && !this.isRolling && !this.isMoving && !this.winner;
  }

  restart(): void {
    this.load(newLudo(this.level, this.players.length));
  }

  /** Runs the game until the returned function is called. Each pending step starts again with its full delay. */
  run(): () => void {
    this.scope.end();
    const scope = new Scope();
    this.scope = scope;
    for (const step of this.steps) this.start(step);
    return () => scope.end();
  }

  roll(): void {
    if (!this.isRollDue) return;
    this.turnTimer?.cancel();
    this.isRolling = true;
    playSound('roll', 0.9);
    this.showFaces(FACES_SHOWN);
  }

  move(token: Token): void {
    const { thrown } = this;
    if (thrown === null || !this.movable.includes(token)) return;
    this.turnTimer?.cancel();
    this.thrown = null;
    this.isMoving = true;
    if (token.progress === YARD) {
      token.progress = 0;
      playSound('leave', 0.9);
      this.after(120, () => this.finishThrow());
    } else if (token.progress < RING_LENGTH) this.walk(token, thrown);
    else {
      token.progress += thrown;
      playSound('step', 0.6);
      this.after(120, () => this.land(token));
    }
  }

  private load({ progress, turn, thrown, sixes }: LudoSnapshot): void {
    this.steps.clear();
    this.players = progress.map(
      (tokens, index): Player => ({
        corner: CORNERS[progress.length]![index]!,
        isBot: index > 0,
        tokens: tokens.map((steps) => ({ progress: steps })),
      }),
    );
    this.turn = turn;
    this.sixes = sixes;
    this.dice = thrown ?? 1;
    this.thrown = thrown;
    this.isRolling = false;
    this.isMoving = false;
    this.winner = null;
    this.scheduleNext();
  }

  /** Schedules the computer's next action, or the end of the throw if no move is possible. */
  private scheduleNext(): void {
    const { currentPlayer, thrown } = this;
    if (currentPlayer.isBot)
      this.after(420, () => (thrown === null ? this.roll() : this.playBot()));
    else if (thrown !== null && !this.movable.length) {
      // Gives the user time to see the roll.
      this.after(NO_MOVE_MS, () => this.finishThrow());
    }
  }

  private showFaces(left: number): void {
    this.after(42, () => {
      this.dice = this.throwDie();
      if (left > 1) this.showFaces(left - 1);
      else this.settleRoll(this.throwDie());
    });
  }

  private settleRoll(value: number): void {
    this.dice = value;
    this.isRolling = false;
    this.sixes = value === 6 ? this.sixes + 1 : 0;
    if (this.sixes === 3) {
      this.passTurn();
      return;
    }
    this.thrown = value;
    this.startTurnTimer();
    this.scheduleNext();
  }

  private walk(token: Token, steps: number): void {
    token.progress += 1;
    playSound('step', 0.6);
    this.after(90, () => (steps > 1 ? this.walk(token, steps - 1) : this.land(token)));
  }

  private land(token: Token): void {
    const captured = this.capturable(this.currentPlayer, token.progress);
    for (const other of captured) {
      other.progress = YARD;
      platform.phone.lightImpact();
      playSound('capture', 1);
    }
    this.finishThrow(captured.length > 0);
  }

  private capturable(player: Player, progress: number): Token[] {
    if (isSafe(progress)) return [];
    const cell = tokenCell(player.corner, 0, progress).join();
    return this.players
      .filter((other) => other !== player)
      .flatMap(({ corner, tokens }) =>
        tokens.filter((token) => tokenCell(corner, 0, token.progress).join() === cell),
      );
  }

  /** Ends the throw. After a six or a capture the player rolls again, even if no token could use the six. */
  private finishThrow(hasCaptured = false): void {
    const player = this.currentPlayer;
    this.thrown = null;
    this.isMoving = false;
    if (isHome(this.progress[this.turn]!)) {
      this.winner = player;
      this.steps.clear();
      platform.phone.lightImpact();
      playSound('win', 1);
    } else if (hasCaptured || this.sixes > 0) {
      this.startTurnTimer();
      this.scheduleNext();
    } else this.passTurn();
  }

  private passTurn(): void {
    this.turnTimer?.cancel();
    this.thrown = null;
    this.sixes = 0;
    this.turn = (this.turn + 1) % this.players.length;
    this.scheduleNext();
  }

  private startTurnTimer(): void {
    this.turnTimer?.cancel();
    this.turnTimer = this.after(TURN_TIME_MS, () => this.playForSlowPlayer());
  }

  /** Makes the first possible move for a player who takes too long. */
  private playForSlowPlayer(): void {
    const [first] = this.movable;
    if (first) this.move(first);
    else this.passTurn();
  }

  private playBot(): void {
    const { currentPlayer, thrown } = this;
    const score = ({ progress }: Token) => {
      if (progress === YARD) return 50;
      // Simplified: ignores that the token may enter its home lane, where it can't capture anybody.
      const target = (progress + thrown!) % RING_LENGTH;
      const captures = progress < RING_LENGTH && this.capturable(currentPlayer, target).length > 0;
      return progress + (captures ? 30 : 0);
    };
    // If several tokens have the best score, the first one moves.
    const [best] = this.movable.toSorted((a, b) => score(b) - score(a));
    if (best) this.move(best);
    else this.finishThrow();
  }

  private after(milliseconds: number, run: () => void): Timer {
    const step = { milliseconds, run };
    this.steps.add(step);
    this.start(step);
    return { cancel: () => this.steps.delete(step) };
  }

  private start(step: DelayedStep): void {
    this.scope.after(step.milliseconds, () => {
      if (this.steps.delete(step)) step.run();
    });
  }
}

/** Plays a sound effect. Errors are ignored, since the game works without sound. */
function playSound(name: 'roll' | 'step' | 'leave' | 'capture' | 'win', volume: number): void {
  void platform.phone.playSound(`sfx/${name}.mp3`, volume).catch(() => {});
}
