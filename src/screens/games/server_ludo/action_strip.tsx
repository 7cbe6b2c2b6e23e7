/*
 * Shows the user's controls for a server-run Ludo table and sends each press to the ServerLudo
 * object. The table state decides everything on each render: one main button whose icon, label and
 * action come from a single choice, a row of movable tokens, and the side buttons. Nothing is
 * stored here, so the strip changes only when it is rendered with a new table.
 */
import auto from '@material-symbols/svg-400/rounded/autoplay.svg';
import dice from '@material-symbols/svg-400/rounded/casino.svg';
import check from '@material-symbols/svg-400/rounded/check_circle.svg';
import exit from '@material-symbols/svg-400/rounded/logout.svg';
import invite from '@material-symbols/svg-400/rounded/person_add.svg';
import robot from '@material-symbols/svg-400/rounded/smart_toy.svg';
import eye from '@material-symbols/svg-400/rounded/visibility.svg';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { Dice } from '../dice';
import styles from './action_strip.module.css';
import { showInviteSheet } from './invite_sheet';
import type { LudoState } from './ludo_state';
import type { ServerLudo } from './server_ludo';

interface MainAction {
  readonly icon: string;
  readonly label: TranslationKey;
  /**
   * Absent when the user can only wait or watch. The main button is then disabled, and its label
   * serves as a status text.
   */
  readonly run?: () => Promise<void>;
}

/**
 * The first matching case wins, so the order matters. The seat check comes first because the later
 * cases read ownSeat. The end of the game comes before readiness, so a finished game never offers
 * the ready button. For example, a ready user on turn in "await_roll" passes every check and gets
 * the roll action.
 */
function mainAction(ludo: ServerLudo, table: LudoState): MainAction {
  const { ownSeat, turnSeat, phase, isSpectator } = table;
  if (!ownSeat) return { icon: eye, label: isSpectator ? 'ludo_watching' : 'ludo_not_playing' };
  if (phase === 'ended') return { icon: dice, label: 'ludo_phase_ended' };
  if (!ownSeat.isReady) return { icon: check, label: 'ludo_ready', run: () => ludo.markReady() };
  if (turnSeat?.isBot) return { icon: dice, label: 'ludo_bots_turn' };
  // Compares object identity, so turnSeat must be the same object as ownSeat, not an equal copy.
  // With nobody on turn, the user also gets the waiting label.
  if (turnSeat !== ownSeat) return { icon: dice, label: 'ludo_wait_for_turn' };
  if (phase !== 'await_roll') return { icon: dice, label: 'ludo_choose_move' };
  return { icon: dice, label: 'ludo_roll', run: () => ludo.roll() };
}

interface ActionStripProps {
  readonly ludo: ServerLudo;
  readonly table: LudoState;
}

/** The user's actions at the open table. */
export function ActionStrip({ ludo, table }: ActionStripProps) {
  const { ownSeat, turnSeat, phase, movableTokens } = table;
  const { icon, label, run } = mainAction(ludo, table);
  // A seat marked as a bot gets no token buttons, even on its own turn. Token indexes start at 0,
  // so index 2 appears as number 3 but is sent as 2.
  const canMove = ownSeat && turnSeat === ownSeat && !ownSeat.isBot && phase === 'await_move';
  // Adding bots and inviting need both a seat and the lobby phase; a spectator can do neither.
  const isInLobby = ownSeat !== undefined && phase === 'lobby';
  return (
    <section aria-label={tr(label)} className={styles.strip} tabIndex={-1}>
      {canMove && movableTokens.length > 0 && (
        <div className={styles.tokens}>
          {movableTokens.map((index) => (
            <button key={index} onClick={() => void ludo.moveToken(index)} type="button">
              {tr('ludo_token', { number: index + 1 })}
            </button>
          ))}
        </div>
      )}
      {isInLobby && !ownSeat.isReady && <p className={styles.hint}>{tr('ludo_ready_hint')}</p>}
      <div className={styles.actions}>
        <Dice size={36} value={table.dice} />
        <button className={styles.main} disabled={!run} onClick={() => void run?.()} type="button">
          <Icon size={20} src={icon} />
          <span>{tr(label)}</span>
        </button>
        <IconButton
          icon={auto}
          label={tr('ludo_auto')}
          aria-pressed={ownSeat?.isAuto ?? false}
          disabled={!ownSeat}
          onClick={() => void ludo.toggleAuto()}
        />
        <IconButton
          icon={robot}
          label={tr('ludo_add_bot')}
          disabled={!isInLobby}
          onClick={() => void ludo.addBot()}
        />
        <IconButton
          icon={invite}
          label={tr('ludo_invite')}
          disabled={!isInLobby}
          onClick={() => void showInviteSheet(ludo, table)}
        />
        <IconButton icon={exit} label={tr('ludo_leave')} onClick={() => void ludo.games.leave()} />
      </div>
    </section>
  );
}
