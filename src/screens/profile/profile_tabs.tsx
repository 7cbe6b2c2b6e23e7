/*
 * Renders a strip of tabs and their panels for a caller that owns the selection. Taps and swipes
 * both end in onSelect with an index, and the change becomes visible when the caller passes that
 * index back as selected.
 */
import { Tabs } from '@base-ui/react/tabs';
import type { ReactNode } from 'react';
import { type TranslationKey, tr } from '../../i18n/translations';
import { sidewaysSwipe } from '../../ui/sideways_swipe';
import { TabStrip } from '../../ui/tab_strip';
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

/** The tabs of a profile. The user can also swipe between them. */
export function ProfileTabs({ label, tabs, selected, onSelect }: ProfileTabsProps) {
  // The selected index must exist in tabs, as an empty array would fail here. Swipes find the
  // index by object identity and taps by label, so labels have to be unique.
  const swipe = sidewaysSwipe(tabs, tabs[selected]!, (tab) => onSelect(tabs.indexOf(tab)));
  return (
    <Tabs.Root
      className={styles.tabs}
      onValueChange={(chosen) => onSelect(tabs.findIndex((tab) => tab.label === chosen))}
      value={tabs[selected]!.label}
    >
      <TabStrip
        chosen={tabs[selected]!.label}
        label={label}
        tabs={tabs.map((tab) => ({ id: tab.label, label: tr(tab.label), icon: tab.icon }))}
      />
      {tabs.map((tab) => (
        <Tabs.Panel className={styles.panel} key={tab.label} value={tab.label} {...swipe}>
          {tab.content()}
        </Tabs.Panel>
      ))}
    </Tabs.Root>
  );
}
