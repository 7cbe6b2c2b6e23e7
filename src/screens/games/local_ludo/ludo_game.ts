import { makeAutoObservable } from 'mobx';
import type { Timer } from '../../../platform/clock';
import { platform } from '../../../platform/platform';
import { Scope } from '../../../session/scope';
import { HOME, isSafe, RING_LENGTH, tokenCell } from '../ludo_board/cells';

/** Changes only what the phone's players are called. */
export type BotLevel = 'easy' | 'medium' | 'hard';

const OWN_PLACE = 0;
const YARD = -1;
const TURN_TIME_MS = 30_000;
const NOTHING_TO_MOVE_MS = 900;
const FACES_SHOWN = 14;
/** Where the phone plays, by the number of all players. */
const BOTS: Readonly<Record<number, readonly number[]>> = { 2: [2], 3: [2, 3], 4: [1, 2, 3] };

/** Steps from the owner's start, -1 in the yard, from 52 on in its lane, 57 home. */
interface Token {
  progress: number;
}

export interface Player {
  /** On the board. */
  readonly place: number;
  readonly isBot: boolean;
  readonly tokens: readonly Token[];
}

const newPlayer = (place: number): Player => ({
  place,
  isBot: place !== OWN_PLACE,
  tokens: Array.from({ length: 4 }, () => ({ progress: YARD })),
});

interface Step {
  readonly milliseconds: number;
  readonly run: () => void;
}

const throwDice = () => 1 + Math.floor(Math.random() * 6);

/**
 * Ludo against the phone. Everything that takes time is a step of the game: it waits while nobody
 * looks, and ends when the game is restarted or won.
 */
export class LudoGame {
  players: readonly Player[] = [];
  turn = 0;
  dice = 1;
  /** To move a token with. */
  thrown: number | null = null;
  isRolling = false;
  /** A token is on its way. */
  isMoving = false;
  winner: Player | null = null;
  private hasBegun = false;
  /** Thrown in a row, within the turn. */
  private sixes = 0;
  private readonly steps = new Set<Step>();
  /** While somebody looks. */
  private scope = new Scope();
  private turnTimer: Timer | null = null;

  constructor(
    readonly level: BotLevel,
    private readonly seats: number,
    private readonly dieFace: () => number = throwDice,
  ) {
    makeAutoObservable<LudoGame, 'sixes' | 'steps' | 'scope' | 'turnTimer' | 'dieFace' | 'seats'>(
      this,
      {
        sixes: false,
        steps: false,
        scope: false,
        turnTimer: false,
        dieFace: false,
        level: false,
        seats: false,
      },
    );
    this.restart();
  }

  get current(): Player {
    return this.players[this.turn]!;
  }

  get canRoll(): boolean {
    return !this.current.isBot && this.isToRoll;
  }

  /** Something has been played that isn't decided yet. */
  get isUnderWay(): boolean {
    return this.hasBegun && !this.winner;
  }

  /** The tokens that the throw can move. */
  get movable(): readonly Token[] {
    const { current, thrown } = this;
    if (thrown === null) return [];
    return current.tokens.filter(({ progress }) =>
      progress === YARD ? thrown === 6 : progress + thrown <= HOME,
    );
  }

  private get isToRoll(): boolean {
    return this.thrown === null && !this.isRolling && !this.isMoving && !this.winner;
  }

  restart(): void {
    this.steps.clear();
    this.players = [OWN_PLACE, ...(BOTS[this.seats] ?? BOTS[2]!)].map(newPlayer);
    this.turn = 0;
    this.sixes = 0;
    this.dice = 1;
    this.thrown = null;
    this.isRolling = false;
    this.isMoving = false;
    this.winner = null;
    this.hasBegun = false;
  }

  /** Goes on where it stood, until the returned function is called. Each step begins its time anew. */
  play(): () => void {
    this.scope.end();
    const scope = new Scope();
    this.scope = scope;
    for (const step of this.steps) this.start(step);
    return () => scope.end();
  }

  roll(): void {
    if (!this.isToRoll) return;
    this.turnTimer?.cancel();
    this.hasBegun = true;
    this.isRolling = true;
    effect('roll', 0.9);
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
      effect('leave', 0.9);
      this.after(120, () => this.finishThrow());
    } else if (token.progress < RING_LENGTH) this.walk(token, thrown);
    else {
      token.progress += thrown;
      effect('step', 0.6);
      this.after(120, () => this.land(token));
    }
  }

  private showFaces(left: number): void {
    this.after(42, () => {
      this.dice = this.dieFace();
      if (left > 1) this.showFaces(left - 1);
      else this.settleRoll(this.dieFace());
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
    this.awaitPlayer();
    if (this.current.isBot) this.after(420, () => this.playBot());
    else if (!this.movable.length) {
      // Long enough to see the throw that moves nothing.
      this.after(NOTHING_TO_MOVE_MS, () => this.finishThrow());
    }
  }

  private walk(token: Token, steps: number): void {
    token.progress += 1;
    effect('step', 0.6);
    this.after(90, () => (steps > 1 ? this.walk(token, steps - 1) : this.land(token)));
  }

  private land(token: Token): void {
    const captured = this.capturable(this.current, token.progress);
    for (const other of captured) {
      other.progress = YARD;
      platform.phone.lightImpact();
      effect('capture', 1);
    }
    this.finishThrow(captured.length > 0);
  }

  private capturable(player: Player, progress: number): Token[] {
    if (isSafe(progress)) return [];
    const cell = tokenCell(player.place, 0, progress).join();
    return this.players
      .filter((other) => other !== player)
      .flatMap(({ place, tokens }) =>
        tokens.filter((token) => tokenCell(place, 0, token.progress).join() === cell),
      );
  }

  /** A six earns another throw, also where it moves nothing; so does a capture. */
  private finishThrow(hasCaptured = false): void {
    const player = this.current;
    this.thrown = null;
    this.isMoving = false;
    if (player.tokens.every(({ progress }) => progress === HOME)) {
      this.winner = player;
      this.steps.clear();
      platform.phone.lightImpact();
      effect('win', 1);
    } else if (hasCaptured || this.sixes > 0) {
      this.awaitPlayer();
      if (player.isBot) this.after(420, () => this.roll());
    } else this.passTurn();
  }

  private passTurn(): void {
    this.turnTimer?.cancel();
    this.thrown = null;
    this.sixes = 0;
    this.turn = (this.turn + 1) % this.players.length;
    if (this.current.isBot) this.after(420, () => this.roll());
  }

  private awaitPlayer(): void {
    this.turnTimer?.cancel();
    this.turnTimer = this.after(TURN_TIME_MS, () => this.playLate());
  }

  /** The first move there is, for a player who takes too long. */
  private playLate(): void {
    const [first] = this.movable;
    if (first) this.move(first);
    else this.passTurn();
  }

  private playBot(): void {
    const { current, thrown } = this;
    const worth = ({ progress }: Token) => {
      if (progress === YARD) return 50;
      // Counted past the end of the ring too, where nobody can be met.
      const target = (progress + thrown!) % RING_LENGTH;
      const captures = progress < RING_LENGTH && this.capturable(current, target).length > 0;
      return progress + (captures ? 30 : 0);
    };
    // The first of the best.
    const [best] = this.movable.toSorted((a, b) => worth(b) - worth(a));
    if (best) this.move(best);
    else this.finishThrow();
  }

  private after(milliseconds: number, run: () => void): Timer {
    const step = { milliseconds, run };
    this.steps.add(step);
    this.start(step);
    return { cancel: () => this.steps.delete(step) };
  }

  private start(step: Step): void {
    this.scope.after(step.milliseconds, () => {
      if (this.steps.delete(step)) step.run();
    });
  }
}

/** The game goes on without its sounds. */
function effect(name: 'roll' | 'step' | 'leave' | 'capture' | 'win', volume: number): void {
  void platform.phone.playSound(`sfx/${name}.mp3`, volume).catch(() => {});
}
