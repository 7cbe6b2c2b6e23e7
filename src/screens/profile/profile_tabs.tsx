import { Tabs } from '@base-ui/react/tabs';
import type { ReactNode } from 'react';
import { type TranslationKey, tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import { sidewaysSwipe } from '../../ui/sideways_swipe';
import styles from './profile_tabs.module.css';

export interface ProfileTab {
  readonly label: TranslationKey;
  readonly icon: string;
  readonly content: () => ReactNode;
}

interface ProfileTabsProps {
  readonly label: string;
  readonly tabs: readonly ProfileTab[];
  readonly selected: number;
  readonly onSelect: (index: number) => void;
}

/** The pages of a profile; a finger moved sideways leads to the next one. */
export function ProfileTabs({ label, tabs, selected, onSelect }: ProfileTabsProps) {
  const swipe = sidewaysSwipe((steps) => {
    const next = selected + steps;
    if (next >= 0 && next < tabs.length) onSelect(next);
  });
  return (
    <Tabs.Root className={styles.tabs} onValueChange={onSelect} value={selected}>
      <Tabs.List aria-label={label} className={styles.strip}>
        {tabs.map((tab, index) => (
          <Tabs.Tab className={styles.tab} key={tab.label} value={index}>
            <Icon size={20} src={tab.icon} />
            <span>{tr(tab.label)}</span>
          </Tabs.Tab>
        ))}
      </Tabs.List>
      {tabs.map((tab, index) => (
        <Tabs.Panel className={styles.panel} key={tab.label} value={index} {...swipe}>
          {tab.content()}
        </Tabs.Panel>
      ))}
    </Tabs.Root>
  );
}
