import { Tabs } from '@base-ui/react/tabs';
import { Icon } from './icon';
import styles from './tab_strip.module.css';

interface TabStripProps {
  readonly label: string;
  readonly tabs: readonly { readonly id: string; readonly label: string; readonly icon: string }[];
  readonly chosen: string;
  /**
   * How the selected tab is marked: as a button, underlined, or as a pill. Pills are for tabs within
   * another tab: they are smaller, with the icon next to the label.
   */
  readonly look?: 'button' | 'line' | 'pill';
  readonly className?: string;
}

const scrollTabIntoView = (tab: HTMLElement | null) =>
  tab?.scrollIntoView({ block: 'nearest', inline: 'center' });

/** Tabs with an icon and a label. If there are too many for the screen, the strip can be scrolled. */
export function TabStrip({ label, tabs, chosen, look = 'button', className = '' }: TabStripProps) {
  return (
    <Tabs.List
      aria-label={label}
      className={`${styles.strip} ${className}`}
      data-gives-way
      data-look={look}
    >
      {tabs.map((tab) => (
        <Tabs.Tab
          className={styles.tab}
          key={tab.id}
          ref={tab.id === chosen ? scrollTabIntoView : null}
          value={tab.id}
        >
          <Icon size={look === 'pill' ? 18 : 22} src={tab.icon} />
          {tab.label}
        </Tabs.Tab>
      ))}
    </Tabs.List>
  );
}
