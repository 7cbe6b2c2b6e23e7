import { makeAutoObservable } from 'mobx';
import type { Timer } from '../../../platform/clock';
import { platform } from '../../../platform/platform';
import { Scope } from '../../../session/scope';
import { RING_LENGTH, SAFE_STEPS } from '../ludo_board/cells';

export type LudoColor = 'red' | 'yellow' | 'blue' | 'green';

/** Changes only what the phone's players are called. */
export type BotLevel = 'easy' | 'medium' | 'hard';

const OWN_COLOR: LudoColor = 'blue';
const YARD = -1;
const LAST_RING_STEP = 51;
const HOME = 57;
const MOVE_TIME_MS = 30_000;
const NOTHING_TO_MOVE_MS = 900;
const FACES_SHOWN = 14;
/** Whom the phone plays, by the number of all players: in the order of their starts on the board. */
const BOTS: Readonly<Record<number, readonly LudoColor[]>> = {
  2: ['green'],
  3: ['green', 'red'],
  4: ['yellow', 'green', 'red'],
};
const STARTS: Readonly<Record<LudoColor, number>> = { blue: 0, yellow: 13, green: 26, red: 39 };

/** Steps from the owner's start, -1 in the yard, from 52 on in its lane, 57 home. */
interface Token {
  progress: number;
}

export interface Player {
  readonly color: LudoColor;
  readonly isBot: boolean;
  readonly tokens: readonly Token[];
  /** Thrown and not yet spent. */
  pending: number[];
  /** Thrown in a row. */
  sixes: number;
}

const newPlayer = (color: LudoColor): Player => ({
  color,
  isBot: color !== OWN_COLOR,
  tokens: Array.from({ length: 4 }, () => ({ progress: YARD })),
  pending: [],
  sixes: 0,
});

export function ringStep(color: LudoColor, progress: number): number | null {
  if (progress < 0 || progress > LAST_RING_STEP) return null;
  return (progress + STARTS[color]) % RING_LENGTH;
}

export function legalTokens({ tokens }: Player, value: number): Token[] {
  return tokens.filter(({ progress }) =>
    progress === YARD ? value === 6 : progress + value <= HOME,
  );
}

const throwDice = () => 1 + Math.floor(Math.random() * 6);

/**
 * Ludo against the phone. Everything that takes time belongs to the scope of its game: what was
 * under way when the game was restarted, closed or won ends there.
 */
export class LudoGame {
  players: readonly Player[] = [];
  turn = 0;
  dice = 1;
  isRolling = false;
  /** A token is on its way. */
  isMoving = false;
  awaitsMove = false;
  winner: Player | null = null;
  private scope = new Scope();
  private moveTimer: Timer | null = null;

  constructor(
    readonly level: BotLevel,
    private readonly seats: number,
    private readonly dieFace: () => number = throwDice,
  ) {
    makeAutoObservable<LudoGame, 'scope' | 'moveTimer' | 'dieFace' | 'seats'>(this, {
      scope: false,
      moveTimer: false,
      dieFace: false,
      level: false,
      seats: false,
    });
    this.restart();
  }

  get current(): Player {
    return this.players[this.turn]!;
  }

  get canRoll(): boolean {
    const { isBot, pending } = this.current;
    return !isBot && !pending.length && !this.isRolling && !this.isMoving && !this.winner;
  }

  restart(): void {
    this.close();
    this.scope = new Scope();
    this.players = [OWN_COLOR, ...(BOTS[this.seats] ?? BOTS[2]!)].map(newPlayer);
    this.turn = 0;
    this.dice = 1;
    this.isRolling = false;
    this.isMoving = false;
    this.awaitsMove = false;
    this.winner = null;
  }

  close(): void {
    this.scope.end();
  }

  roll(): void {
    if (this.isRolling || this.isMoving || this.winner) return;
    this.moveTimer?.cancel();
    this.isRolling = true;
    effect('roll', 0.9);
    this.showFaces(FACES_SHOWN);
  }

  /** Where a player holds several values, the one to spend must be named. */
  move(token: Token, value = this.current.pending[0]): void {
    const player = this.current;
    const isTheirs = player.tokens.includes(token) && this.awaitsMove && !this.isMoving;
    if (!isTheirs || value === undefined || !player.pending.includes(value)) return;
    if (!legalTokens(player, value).includes(token)) return;
    this.moveTimer?.cancel();
    player.pending.splice(player.pending.indexOf(value), 1);
    this.isMoving = true;
    if (token.progress === YARD) {
      token.progress = 0;
      effect('leave', 0.9);
      this.after(120, () => this.finishMove(false));
    } else if (token.progress <= LAST_RING_STEP) this.walk(token, value);
    else {
      token.progress += value;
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
    const player = this.current;
    this.dice = value;
    this.isRolling = false;
    player.sixes = value === 6 ? player.sixes + 1 : 0;
    if (player.sixes === 3) {
      player.sixes = 0;
      this.passTurn();
      return;
    }
    player.pending.push(value);
    this.awaitMove();
    if (!player.isBot) {
      // Long enough to see the throw that moves nothing.
      if (!legalTokens(player, value).length) this.after(NOTHING_TO_MOVE_MS, () => this.passTurn());
      return;
    }
    if (value === 6) this.after(350, () => this.roll());
    else this.after(420, () => this.playBot());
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
    this.finishMove(captured.length > 0);
  }

  private capturable(player: Player, progress: number): Token[] {
    const step = ringStep(player.color, progress);
    if (step === null || SAFE_STEPS.has(step)) return [];
    return this.players
      .filter((other) => other !== player)
      .flatMap(({ color, tokens }) =>
        tokens.filter((token) => ringStep(color, token.progress) === step),
      );
  }

  private finishMove(hasCaptured: boolean): void {
    const player = this.current;
    this.isMoving = false;
    if (player.tokens.every(({ progress }) => progress === HOME)) {
      this.winner = player;
      this.scope.end();
      platform.phone.lightImpact();
      effect('win', 1);
    } else if (player.pending.length || hasCaptured) {
      this.awaitMove();
      if (player.isBot) this.after(420, () => this.playBot());
    } else this.passTurn();
  }

  private passTurn(): void {
    this.moveTimer?.cancel();
    this.awaitsMove = false;
    this.current.pending = [];
    this.turn = (this.turn + 1) % this.players.length;
    if (this.current.isBot) this.after(420, () => this.roll());
  }

  private awaitMove(): void {
    this.awaitsMove = true;
    this.moveTimer?.cancel();
    this.moveTimer = this.after(MOVE_TIME_MS, () => this.playLate());
  }

  /** The first move there is, for a player who takes too long. */
  private playLate(): void {
    const player = this.current;
    const value = player.pending.find((thrown) => legalTokens(player, thrown).length > 0);
    if (value === undefined) this.passTurn();
    else this.move(legalTokens(player, value)[0]!, value);
  }

  private playBot(): void {
    const player = this.current;
    if (!player.pending.length) {
      this.roll();
      return;
    }
    const options = [...new Set(player.pending)].flatMap((value) =>
      legalTokens(player, value).map((token) => ({ token, value })),
    );
    const worth = ({ token: { progress }, value }: (typeof options)[number]) => {
      if (progress === YARD) return 50;
      // Counted past the end of the ring too, where nobody can be met.
      const target = (progress + value) % RING_LENGTH;
      const captures = progress <= LAST_RING_STEP && this.capturable(player, target).length > 0;
      return progress + (captures ? 30 : 0);
    };
    // The first of the best.
    const [best] = options.toSorted((a, b) => worth(b) - worth(a));
    if (best) this.move(best.token, best.value);
    else this.passTurn();
  }

  private after(milliseconds: number, run: () => void): Timer {
    return this.scope.after(milliseconds, run);
  }
}

/** The game goes on without its sounds. */
function effect(name: 'roll' | 'step' | 'leave' | 'capture' | 'win', volume: number): void {
  void platform.phone.playSound(`sfx/${name}.mp3`, volume).catch(() => {});
}
