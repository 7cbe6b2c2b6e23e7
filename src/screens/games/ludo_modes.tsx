import low from '@material-symbols/svg-400/rounded/brightness_5.svg';
import medium from '@material-symbols/svg-400/rounded/brightness_6.svg';
import high from '@material-symbols/svg-400/rounded/brightness_7.svg';
import forward from '@material-symbols/svg-400/rounded/chevron_right.svg';
import broadcast from '@material-symbols/svg-400/rounded/podcasts.svg';
import robot from '@material-symbols/svg-400/rounded/smart_toy.svg';
import type { ReactNode } from 'react';
import { showDialog } from '../../ui/dialogs';
import { Icon } from '../../ui/icon';
import { GamePage } from './game_page';
import { gamePages } from './game_pages';
import { LocalLudoScreen } from './local_ludo/local_ludo_screen';
import type { BotLevel } from './local_ludo/ludo_game';
import styles from './ludo_modes.module.css';
import { showServerLudo } from './server_ludo/server_ludo_screen';

interface Choice<Value> {
  readonly value: Value;
  readonly icon: ReactNode;
  readonly title: string;
  readonly subtitle: string;
}

const LEVELS: readonly Choice<BotLevel>[] = [
  { value: 'Easy', icon: <Icon src={low} />, title: 'Easy', subtitle: 'Casual & forgiving' },
  { value: 'Medium', icon: <Icon src={medium} />, title: 'Medium', subtitle: 'Balanced decisions' },
  { value: 'Hard', icon: <Icon src={high} />, title: 'Hard', subtitle: 'Aggressive & strategic' },
];

const count = (value: number, subtitle: string): Choice<number> => ({
  value,
  icon: (
    <span aria-hidden="true" className={styles.count}>
      {value}
    </span>
  ),
  title: `${value} Players`,
  subtitle,
});

const COUNTS: readonly Choice<number>[] = [
  count(2, 'You (BLUE) vs 1 bot (RED)'),
  count(3, 'You (BLUE) vs 2 bots (RED, GREEN)'),
  count(4, 'You (BLUE) vs 3 bots (RED, GREEN, YELLOW)'),
];

function choose<Value>(label: string, choices: readonly Choice<Value>[]) {
  return showDialog<Value>({
    label,
    kind: 'sheet',
    content: (close) => (
      <div className={styles.sheet}>
        <h2>{label}</h2>
        {choices.map(({ value, icon, title, subtitle }) => (
          <button key={title} onClick={() => close(value)} type="button">
            {icon}
            <Words subtitle={subtitle} title={title} />
          </button>
        ))}
      </div>
    ),
  });
}

async function playAgainstPhone(): Promise<void> {
  const modes = gamePages.open.at(-1);
  const level = await choose('Choose Difficulty', LEVELS);
  const players = level && (await choose('Choose Players', COUNTS));
  if (!players || gamePages.open.at(-1) !== modes) return;
  void gamePages.show(<LocalLudoScreen level={level} players={players} />);
}

/** Ludo against the phone, or at the room's tables. */
export const LudoModes = () => (
  <GamePage title="Ludo">
    <div className={styles.modes}>
      <Mode icon={robot} onTap={playAgainstPhone} subtitle="Play vs Computer" title="Bot" />
      <Mode
        icon={broadcast}
        onTap={() => void showServerLudo()}
        subtitle="Server dice • turns • legal moves"
        title="Online V2"
      />
    </div>
  </GamePage>
);

interface ModeProps {
  readonly icon: string;
  readonly title: string;
  readonly subtitle: string;
  readonly onTap: () => void;
}

const Mode = ({ icon, title, subtitle, onTap }: ModeProps) => (
  <button className={styles.mode} onClick={onTap} type="button">
    <span className={styles.modeIcon}>
      <Icon src={icon} />
    </span>
    <Words subtitle={subtitle} title={title} />
    <span className={styles.onwards}>
      <Icon src={forward} />
    </span>
  </button>
);

const Words = ({ title, subtitle }: Pick<ModeProps, 'title' | 'subtitle'>) => (
  <span className={styles.words}>
    <strong>
      <bdi>{title}</bdi>
    </strong>
    <small>
      <bdi>{subtitle}</bdi>
    </small>
  </span>
);
