/*
 * Puts the four settings tabs under one header, with a footer for resetting, leaving and saving.
 * The tabs share no props: their controls and the footer's actions all work on the same
 * personalSettings object. The screen's own state is just the chosen tab. Saving runs through
 * pendingTasks, which tells the footer whether a save is still under way.
 */
import { Tabs } from '@base-ui/react/tabs';
import equalizer from '@material-symbols/svg-400/rounded/graphic_eq.svg';
import lock from '@material-symbols/svg-400/rounded/lock.svg';
import palette from '@material-symbols/svg-400/rounded/palette.svg';
import restore from '@material-symbols/svg-400/rounded/settings_backup_restore.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import { navigation } from '../../ui/navigation';
import { PageHeader } from '../../ui/page_header';
import { pendingTasks } from '../../ui/pending_tasks';
import { roomAccent } from '../../ui/room_accent';
import { TabStrip } from '../../ui/tab_strip';
import { save } from './actions';
import { AppearanceTab } from './appearance_tab';
import { AudioTab } from './audio_tab';
import { BehaviorTab } from './behavior_tab';
import styles from './personal_settings_screen.module.css';
import { PrivacyTab } from './privacy_tab';
import { askToReset } from './reset';

/**
 * The label has three uses: translation key, tab id and React key. Labels must therefore be
 * unique, and the first entry is the tab shown at the start.
 */
const TABS = [
  { label: 'settings_appearance', icon: palette, Content: AppearanceTab },
  { label: 'settings_privacy', icon: lock, Content: PrivacyTab },
  { label: 'settings_audio', icon: equalizer, Content: AudioTab },
  { label: 'settings_behavior', icon: tune, Content: BehaviorTab },
] as const;

/** The personal settings. Each control applies its change immediately; "Save" stores them all. */
export const PersonalSettingsScreen = observer(() => {
  // The explicit string type is needed because "as const" makes the label a literal type. The
  // state would otherwise accept the first tab's label and no other.
  const [chosen, setChosen] = useState<string>(TABS[0].label);
  return (
    <main aria-label={tr('settings_personal_title')} className={styles.screen} style={roomAccent()}>
      <PageHeader
        subtitle={tr('settings_personal_subtitle')}
        title={tr('settings_personal_title')}
      />
      <Tabs.Root className={styles.tabs} onValueChange={setChosen} value={chosen}>
        <TabStrip
          chosen={chosen}
          label={tr('settings_personal_title')}
          tabs={TABS.map(({ label, icon }) => ({ id: label, label: tr(label), icon }))}
        />
        {TABS.map(({ label, Content }) => (
          <Tabs.Panel className={styles.panel} key={label} value={label}>
            <Content />
          </Tabs.Panel>
        ))}
      </Tabs.Root>
      <Buttons />
    </main>
  );
});

/**
 * A separate observer, so that the start and end of a save redraw the footer without the tabs.
 */
const Buttons = observer(() => {
  // The save function is both the task and the key under which it is tracked. The check that
  // disables the button must use the same function reference as the call that runs it; a new arrow
  // function in either place would never match.
  return (
    <footer className={styles.buttons} data-gives-way>
      <button className={styles.reset} onClick={askToReset} type="button">
        <Icon size={20} src={restore} />
        {tr('reset_settings')}
      </button>
      <button onClick={() => navigation.back()} type="button">
        {tr('cancel')}
      </button>
      <button
        className={styles.save}
        disabled={pendingTasks.has(save)}
        onClick={() => pendingTasks.run(save, save)}
        type="button"
      >
        {tr('save')}
      </button>
    </footer>
  );
});
