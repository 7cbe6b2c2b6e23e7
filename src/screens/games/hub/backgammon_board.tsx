/*
 * Shows a backgammon table from the state that the server sent and turns taps into moves. The
 * state is read leniently at each render, and the highlighted points are derived from the server's
 * list of legal steps, so no rules of movement are worked out here. A step can be played by
 * tapping its source and then its target, or with its button in the list. Both ways end in
 * `onMove`, and the board doesn't change the position itself.
 */
import { useState } from 'react';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import {
  integerOf,
  integerOrNull,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  textOf,
} from '../../../text/lenient_json';
import { seatOf } from '../seats';
import { playerName } from '../server_games';
import { type BoardProps, MoveButton, ResetButton, turnText } from './board';
import styles from './boards.module.css';

/**
 * Lies just outside the point indexes 0 to 23, as does BORNE_OFF, so a step can hold either in the
 * same number field as a point.
 */
const BAR = -1;
const BORNE_OFF = 24;
/**
 * Applied after duplicates are removed. It limits the tappable points too, because they are
 * derived from the same list.
 */
const MAX_STEPS = 32;
/** A point shows at most this many checkers. If it has more, a number on the first checker says how many. */
const MAX_CHECKERS_SHOWN = 5;

/**
 * Points are counted from 0 here and in the moves sent, but from 1 on the screen.
 */
interface Step {
  readonly from: number;
  readonly to: number;
  readonly die: string;
}

/**
 * A missing start means the bar and a missing end means bearing off. The die is kept as text
 * because it is only displayed.
 */
const readStep = ({ from, to, die }: JsonObject): Step => ({
  from: integerOrNull(from) ?? BAR,
  to: integerOrNull(to) ?? BORNE_OFF,
  die: textOf(die),
});

/**
 * Also identifies a step, both when duplicates are removed and as a React key, so it must contain
 * all three fields. For example, from 5 to 2 with die 3 gives "6 → 3 (3)".
 */
const stepLabel = ({ from, to, die }: Step) =>
  `${from === BAR ? tr('backgammon_bar') : from + 1} → ${to === BORNE_OFF ? tr('backgammon_off') : to + 1} (${die})`;

/** Reads the legal steps without duplicates: after a double, some servers list each step twice. */
function readSteps(legal: unknown): readonly Step[] {
  const all = listOf(legal).filter(isJsonObject).map(readStep);
  // A Map keeps one entry per label, in the order of first appearance: 5 to 2, 5 to 2 and 4 to 1,
  // all with die 3, become two steps.
  return [...new Map(all.map((step) => [stepLabel(step), step])).values()].slice(0, MAX_STEPS);
}

/** The points on the board from left to right: 13 to 24 in the upper half, 12 to 1 in the lower half. */
const HALVES = [
  Array.from({ length: 12 }, (_, index) => 12 + index),
  Array.from({ length: 12 }, (_, index) => 11 - index),
];

/**
 * The chosen point is the only local state. Everything else follows from the props and the user's
 * own id.
 */
export function BackgammonBoard(props: BoardProps) {
  const { game, isBusy, onMove } = props;
  const { state } = game;
  const points = listOf(state.points).map(integerOf);
  const bar = objectOf(state.bar);
  const ownSeat = seatOf(model.ownNameId, game);
  const turn = textOf(state.turn) || 'A';
  const phase = textOf(state.phase);
  // A number above 0 replaces the turn text with the winner's name, and any number but 0 hides the
  // roll button.
  const winner = integerOf(state.winnerNameId);
  const dice = listOf(state.dice).map(textOf);
  const diceLeft = listOf(state.moves).map(textOf);
  const steps = readSteps(state.legal);
  // False while a request is pending, which disables the points, the steps and passing. The roll
  // button compares the seats itself, so that it stays visible but disabled meanwhile.
  const isOwnTurn = ownSeat === turn && !isBusy;

  // May be out of date after the state changes, so it counts only while it is still among the
  // sources.
  const [chosen, setChosen] = useState<number | null>(null);
  // Empty when it isn't the user's turn, which leaves every point disabled.
  const sources = new Set(isOwnTurn ? steps.map(({ from }) => from) : []);
  // Checkers on the bar must move first.
  const from = chosen !== null && sources.has(chosen) ? chosen : sources.has(BAR) ? BAR : null;
  // Empty while nothing is selected. It can contain BORNE_OFF, which has no point to tap, so
  // bearing off is done with the step buttons.
  const targets = new Set(steps.filter((step) => step.from === from).map(({ to }) => to));

  // Clears the choice, so that the same point isn't still selected when the next position arrives.
  // The die isn't part of the move.
  const play = (step: Pick<Step, 'from' | 'to'>) => {
    setChosen(null);
    onMove({ type: 'bg_move', from: step.from, to: step.to });
  };
  // A target takes precedence over a source. With 5 selected and 2 as its target, tapping 2 plays
  // the step even if 2 is a source as well, while tapping another source selects that one.
  const handleTap = (point: number) => {
    if (from !== null && targets.has(point)) play({ from, to: point });
    else setChosen(point);
  };

  return (
    <div className={styles.board}>
      <div aria-live="polite" className={styles.backgammon} dir="ltr">
        <span className={styles.bar} dir="auto">
          {tr('backgammon_on_bar', { a: integerOf(bar.A), b: integerOf(bar.B) })}
        </span>
        {HALVES.map((half, side) => (
          <div className={styles.half} data-lower={side === 1} key={half[0]}>
            {half.map((point) => (
              <Point
                count={points[point] ?? 0}
                isChosen={point === from}
                isSource={sources.has(point)}
                isTarget={from !== null && targets.has(point)}
                key={point}
                number={point + 1}
                onTap={() => handleTap(point)}
              />
            ))}
          </div>
        ))}
      </div>
      <div aria-live="polite" className={styles.status}>
        <p className={styles.message}>
          {winner > 0
            ? tr('games_winner', { who: playerName(winner, game) })
            : turnText(turn, game)}
          {ownSeat && tr('games_you_are', { who: ownSeat })}
        </p>
        <span aria-live="off" dir="ltr">
          🎲 {dice.join(' · ') || '—'}
        </span>
        {diceLeft.length > 0 && (
          <small>{tr('games_dice_left', { dice: diceLeft.join(', ') })}</small>
        )}
        {!winner && ownSeat === turn && phase === 'await_roll' && (
          <MoveButton
            disabled={isBusy}
            isMain
            label={tr('games_roll')}
            onTap={() => onMove({ type: 'bg_roll' })}
          />
        )}
      </div>
      {/* The minimum height keeps the buttons below from shifting when the user taps a step. */}
      <section
        aria-label={tr('games_legal_moves')}
        aria-live="polite"
        className={styles.moves}
        tabIndex={-1}
      >
        {steps.length > 0 && (
          <div aria-live="off" className={styles.steps}>
            <p className={styles.muted}>{tr('games_legal_moves')}</p>
            {steps.map((step) => (
              <MoveButton
                disabled={!isOwnTurn}
                key={stepLabel(step)}
                label={stepLabel(step)}
                onTap={() => play(step)}
              />
            ))}
          </div>
        )}
        {!steps.length && phase === 'await_move' && (
          <p className={styles.message}>{tr('backgammon_no_move')}</p>
        )}
      </section>
      <div className={styles.row}>
        <MoveButton
          // The button is enabled even if the user could still move, because the server decides whether passing is
          // allowed.
          disabled={!isOwnTurn || phase !== 'await_move'}
          label={tr('games_pass')}
          onTap={() => onMove({ type: 'bg_pass', reason: 'manual' })}
        />
        <ResetButton
          {...props}
          isInProgress={!winner && game.status !== 'lobby'}
          label={tr('games_reset_table')}
        />
      </div>
    </div>
  );
}

interface PointProps {
  /**
   * Counted from 1, unlike the index that `onTap` passes on.
   */
  readonly number: number;
  /** The number of checkers: positive for player A, negative for player B. */
  readonly count: number;
  readonly isSource: boolean;
  readonly isChosen: boolean;
  readonly isTarget: boolean;
  readonly onTap: () => void;
}

/**
 * The button can be tapped only as a source or a target. With 7 checkers it draws five, the first
 * of them showing "7"; with 5 it draws five and no number.
 */
function Point({ number, count, isSource, isChosen, isTarget, onTap }: PointProps) {
  const checkers = Math.abs(count);
  // An empty point counts as B's, which has no effect: no checker is drawn and the label leaves
  // out the owner.
  const owner = count > 0 ? 'A' : 'B';
  return (
    <button
      aria-label={`${tr('games_point', { number })}${checkers ? `: ${checkers} ${owner}` : ''}`}
      className={styles.point}
      data-chosen={isChosen}
      data-source={isSource}
      data-target={isTarget}
      disabled={!isSource && !isTarget}
      onClick={onTap}
      type="button"
    >
      <b>{number}</b>
      {Array.from({ length: Math.min(checkers, MAX_CHECKERS_SHOWN) }, (_, index) => (
        <span className={styles.checker} data-owner={owner} key={index}>
          {index === 0 && checkers > MAX_CHECKERS_SHOWN && checkers}
        </span>
      ))}
    </button>
  );
}
