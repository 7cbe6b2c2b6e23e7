/*
 * Renders a scrollable list of tabs and centers the chosen one after mounting and after each
 * change of `chosen`. That prop only drives the scrolling: selection comes from the `Tabs.Root`
 * that must surround this list.
 */
import { Tabs } from '@base-ui/react/tabs';
import { useEffect, useRef } from 'react';
import { Icon } from './icon';
import styles from './section_tabs.module.css';

interface SectionTabsProps<Section extends string> {
  readonly label: string;
  readonly sections: readonly {
    readonly name: Section;
    readonly label: string;
    readonly icon: string;
  }[];
  readonly chosen: Section;
  readonly className?: string;
}

/** A strip of more tabs than fit, which keeps the chosen one in sight. */
export function SectionTabs<Section extends string>(props: SectionTabsProps<Section>) {
  const { label, sections, chosen, className = '' } = props;
  const strip = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Finds the tab by the `data-section` attribute set below. The name stands inside a quoted
    // selector, so it must not contain double quotes or backslashes.
    const tab = strip.current?.querySelector(`[data-section="${chosen}"]`);
    // `nearest` avoids vertical scrolling if the tab is already in view.
    tab?.scrollIntoView({ block: 'nearest', inline: 'center' });
  }, [chosen]);
  return (
    <Tabs.List aria-label={label} className={`${styles.strip} ${className}`} ref={strip}>
      {sections.map((section) => (
        <Tabs.Tab
          className={styles.tab}
          data-section={section.name}
          key={section.name}
          value={section.name}
        >
          <Icon size={22} src={section.icon} />
          <span>{section.label}</span>
        </Tabs.Tab>
      ))}
    </Tabs.List>
  );
}
