import { Tabs } from '@base-ui/react/tabs';
import { Icon } from '../../ui/icon';
import styles from './tab_strip.module.css';

interface TabStripProps {
  readonly label: string;
  readonly tabs: readonly { readonly id: string; readonly label: string; readonly icon: string }[];
  readonly chosen: string;
}

/** The name that it now shows can reach over the edge. */
const bringIntoSight = (tab: HTMLElement | null) =>
  tab?.scrollIntoView({ block: 'nearest', inline: 'center' });

/** More tabs than have room for their names: only the chosen one shows it. */
export function TabStrip({ label, tabs, chosen }: TabStripProps) {
  return (
    <Tabs.List aria-label={label} className={styles.strip}>
      {tabs.map((tab) => (
        <Tabs.Tab
          aria-label={tab.label}
          className={styles.tab}
          key={tab.id}
          ref={tab.id === chosen ? bringIntoSight : null}
          title={tab.label}
          value={tab.id}
        >
          <Icon size={22} src={tab.icon} />
          {tab.id === chosen && <span>{tab.label}</span>}
        </Tabs.Tab>
      ))}
    </Tabs.List>
  );
}
