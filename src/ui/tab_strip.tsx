import { Tabs } from '@base-ui/react/tabs';
import { useLayoutEffect, useRef } from 'react';
import { direction } from '../i18n/direction';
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

/** By how much the space beside a label can shrink, in pixels. */
const MAX_SQUEEZE = 3;

/**
 * Changes the space beside the labels so that either all tabs fit, or the edge of the strip cuts one off in
 * the middle. If the strip ended after a whole tab, nothing would show that there are more.
 */
function adjustPadding(strip: HTMLElement): void {
  const { clientWidth, scrollLeft, style } = strip;
  // Hidden while the user is typing on a small screen.
  if (clientWidth === 0) return;
  const previousPadding = style.getPropertyValue('--extra-padding');
  style.removeProperty('--extra-padding');
  const { scrollWidth } = strip;
  const tabs = [...strip.children] as HTMLElement[];
  let extraPadding = (clientWidth - scrollWidth) / (2 * tabs.length);
  if (extraPadding < -MAX_SQUEEZE) {
    for (const [index, { offsetLeft, offsetWidth }] of tabs.entries()) {
      const center = offsetLeft + offsetWidth / 2;
      const spaceAfterCenter = direction.isRtl ? center : clientWidth - center;
      // The tabs before this one have two paddings each, and half of this tab has one.
      const neededPadding = spaceAfterCenter / (2 * index + 1);
      if (neededPadding >= -MAX_SQUEEZE) extraPadding = neededPadding;
    }
  }
  // Browsers round other fractions, which would change the width of the labels and call this function again.
  const padding = `${Math.floor(extraPadding * 4) / 4}px`;
  style.setProperty('--extra-padding', padding);
  const chosenTab = strip.querySelector<HTMLElement>('[data-active]')!;
  // Shows the chosen tab if it has moved. `scrollIntoView` could also scroll the page.
  const left =
    padding === previousPadding
      ? scrollLeft
      : chosenTab.offsetLeft + (chosenTab.offsetWidth - clientWidth) / 2;
  strip.scrollTo({ left, behavior: 'instant' });
}

/** Tabs with an icon and a label. If there are too many for the screen, the strip can be scrolled. */
export function TabStrip({ label, tabs, chosen, look = 'button', className = '' }: TabStripProps) {
  const strip = useRef<HTMLDivElement>(null);
  const labels = tabs.map((tab) => tab.label).join();
  useLayoutEffect(() => {
    const element = strip.current!;
    const observer = new ResizeObserver(() => adjustPadding(element));
    // The labels change their width when the font has loaded.
    for (const box of [element, ...element.children]) observer.observe(box);
    return () => observer.disconnect();
  }, [labels]);
  return (
    <Tabs.List
      aria-label={label}
      className={`${styles.strip} ${className}`}
      data-gives-way
      data-look={look}
      ref={strip}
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
