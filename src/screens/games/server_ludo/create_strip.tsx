/*
 * Renders the rows of toggle buttons for seats, bots, mode and stake, and the button that creates
 * a table with these choices. The choices live in the observable `ludo.newTable`, not in the
 * component: a click calls one of its choose methods, which may change other options too, and the
 * observer then renders the result. The highlighted buttons therefore show the adjusted
 * combination rather than the last click.
 */
import add from '@material-symbols/svg-400/rounded/add.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import styles from './create_strip.module.css';
import { isTeamGame } from './ludo_state';
import type { ServerLudo } from './server_ludo';

interface ChoiceProps {
  readonly label: string;
  readonly isOn: boolean;
  readonly onChoose: () => void;
}

const Choice = ({ label, isOn, onChoose }: ChoiceProps) => (
  <button aria-pressed={isOn} onClick={onChoose} type="button">
    {label}
  </button>
);

/**
 * Pairs of mode and label key. `as const` keeps the literal types, which `chooseMode` and `tr`
 * need.
 */
const MODES = [
  ['classic', 'ludo_classic'],
  ['team2v2', 'ludo_team_short'],
  ['coins', 'ludo_coins'],
] as const;

/** The options for a new table, and the button that creates it. */
export const CreateStrip = observer(({ ludo }: { readonly ludo: ServerLudo }) => {
  const { newTable } = ludo;
  const { seats, bots, stake, mode } = newTable;
  const title = isTeamGame(newTable)
    ? tr('ludo_create_team')
    : tr('ludo_create_classic', { seats });
  // The three pieces of the button's text are joined without a separator, so the translations have
  // to bring their own spacing. A count of 0 adds nothing.
  const withBots = bots ? tr('ludo_with_bots', { bots }) : '';
  const withStake = stake ? tr('ludo_with_stake', { stake }) : '';
  // `isOn` is passed in because the third button stands for a range: at four seats it asks for 3
  // bots, but it stays on when a change to three seats cuts them to 2.
  const bot = (label: string, count: number, isOn: boolean) => (
    <Choice isOn={isOn} label={label} onChoose={() => newTable.chooseBots(count)} />
  );
  return (
    <div className={styles.create}>
      <div className={styles.options}>
        <div className={styles.choices}>
          {[2, 3, 4].map((count) => (
            <Choice
              isOn={seats === count}
              key={count}
              label={tr('games_seats', { count })}
              onChoose={() => newTable.chooseSeats(count)}
            />
          ))}
        </div>
        <div className={styles.choices}>
          {bot(tr('ludo_no_bots'), 0, bots === 0)}
          {bot(tr('ludo_one_bot'), 1, bots === 1)}
          {bot(tr('ludo_bots'), seats - 1, bots > 1)}
        </div>
        <div className={styles.choices}>
          {MODES.map(([each, label]) => (
            <Choice
              isOn={mode === each}
              key={each}
              label={tr(label)}
              onChoose={() => newTable.chooseMode(each)}
            />
          ))}
        </div>
        <div className={styles.choices}>
          {[0, 10, 50, 100].map((coins, index) => (
            <Choice
              isOn={stake === coins}
              key={coins}
              label={[tr('ludo_no_stake'), tr('ludo_ten_coins'), '50', '100'][index]!}
              onChoose={() => newTable.chooseStake(coins)}
            />
          ))}
        </div>
      </div>
      <button
        className={styles.main}
        disabled={ludo.games.isBusy}
        onClick={() => void ludo.create()}
        type="button"
      >
        <Icon size={20} src={add} />
        <span>{title + withBots + withStake}</span>
      </button>
    </div>
  );
});
