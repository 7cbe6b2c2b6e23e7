/*
 * Shows the two ways to play Ludo and leads the user into the chosen one. The online mode just
 * opens another screen, while the computer mode asks its questions in sheets, one after the other:
 * first the level or the saved game, then the number of players. Each sheet is built from a list
 * of choices, and the value of the tapped choice becomes the result that the next step awaits.
 */
import low from '@material-symbols/svg-400/rounded/brightness_5.svg';
import medium from '@material-symbols/svg-400/rounded/brightness_6.svg';
import high from '@material-symbols/svg-400/rounded/brightness_7.svg';
import chevron from '@material-symbols/svg-400/rounded/chevron_right.svg';
import resume from '@material-symbols/svg-400/rounded/play_arrow.svg';
import broadcast from '@material-symbols/svg-400/rounded/podcasts.svg';
import robot from '@material-symbols/svg-400/rounded/smart_toy.svg';
import type { ReactNode } from 'react';
import { tr } from '../../i18n/translations';
import { showDialog } from '../../ui/dialogs';
import { Icon } from '../../ui/icon';
import { navigation } from '../../ui/navigation';
import { GamePage } from './game_page';
import { openLocalLudo, resumeLocalLudo, savedLudoTitle } from './local_ludo/local_ludo_screen';
import type { BotLevel } from './local_ludo/ludo_game';
import { levelName } from './local_ludo/player_texts';
import styles from './ludo_modes.module.css';

interface Choice<Value> {
  readonly value: Value;
  readonly icon: ReactNode;
  readonly title: string;
  readonly subtitle: string;
}

/**
 * The `as const` keeps the literal types, so that the levels fit BotLevel and the hints can be
 * passed on as translation keys.
 */
const LEVELS = [
  ['easy', low, 'ludo_easy_hint'],
  ['medium', medium, 'ludo_medium_hint'],
  ['hard', high, 'ludo_hard_hint'],
] as const;

/**
 * A function rather than a constant, so that the texts are translated each time the sheet opens,
 * not once when the module loads.
 */
const levels = (): Choice<BotLevel>[] =>
  LEVELS.map(([value, icon, hint]) => ({
    value,
    icon: <Icon src={icon} />,
    title: levelName(value),
    subtitle: tr(hint),
  }));

/** The option to resume the saved game; empty if there is none. */
function savedGameChoice(): Choice<'kept'>[] {
  const subtitle = savedLudoTitle();
  const icon = <Icon src={resume} />;
  // Without a title, the empty array adds nothing when it is spread into the list of levels.
  return subtitle ? [{ value: 'kept', icon, title: tr('games_resume'), subtitle }] : [];
}

const OPPONENTS = ['ludo_against_1', 'ludo_against_2', 'ludo_against_3'] as const;

/**
 * The counts include the user: index 0 is one opponent, so its value is 2 players. The order of
 * OPPONENTS therefore matters.
 */
const playerCounts = (): Choice<number>[] =>
  OPPONENTS.map((opponents, index) => ({
    value: index + 2,
    icon: (
      <span aria-hidden="true" className={styles.count}>
        {index + 2}
      </span>
    ),
    title: tr('ludo_player_count', { count: index + 2 }),
    subtitle: tr(opponents),
  }));

/**
 * The titles also serve as React keys, so they must differ within one list of choices.
 */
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
            <ChoiceText subtitle={subtitle} title={title} />
          </button>
        ))}
      </div>
    ),
  });
}

async function playAgainstComputer(): Promise<void> {
  // Remembered before the first wait, so that it can be compared with the top screen once the
  // sheets are done.
  const modesScreen = navigation.screens.at(-1);
  const choices = [...savedGameChoice(), ...levels()];
  const level = await choose<BotLevel | 'kept'>(tr('ludo_choose_level'), choices);
  if (level === 'kept') return resumeLocalLudo();
  // Without a level, `&&` skips the second sheet, and `players` is falsy too.
  const players = level && (await choose(tr('ludo_choose_players'), playerCounts()));
  // If another screen is on top by now, the user has moved on, and a new game must not open over
  // it.
  if (players && navigation.screens.at(-1) === modesScreen) openLocalLudo(level, players);
}

/** Lets the user play Ludo against the computer or at the room's tables. */
export const LudoModes = () => (
  <GamePage title={tr('ludo_title')}>
    <div className={styles.modes}>
      <Mode
        icon={robot}
        onTap={playAgainstComputer}
        subtitle={tr('ludo_mode_bot_hint')}
        title={tr('ludo_mode_bot')}
      />
      <Mode
        icon={broadcast}
        onTap={() => navigation.open('/ServerLudoScr')}
        subtitle={tr('ludo_mode_online_hint')}
        title={tr('ludo_mode_online')}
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
    <ChoiceText subtitle={subtitle} title={title} />
    <Icon src={chevron} />
  </button>
);

const ChoiceText = ({ title, subtitle }: Pick<ModeProps, 'title' | 'subtitle'>) => (
  <span className={styles.text}>
    <strong>
      <bdi>{title}</bdi>
    </strong>
    <small>
      <bdi>{subtitle}</bdi>
    </small>
  </span>
);
