/*
 * Gives the editor's cards a common frame: Section passes icon and title on to SectionHead, which
 * is exported too, for headings without a card around them.
 */
import type { ReactNode } from 'react';
import { IconTile } from '../../../ui/icon_tile';
import styles from './section.module.css';

interface SectionHeadProps {
  readonly icon: string;
  readonly title: string;
}

export const SectionHead = ({ icon, title }: SectionHeadProps) => (
  <h3 className={styles.head}>
    <IconTile src={icon} />
    {title}
  </h3>
);

/** A card of the profile editor. */
export const Section = ({ children, ...head }: SectionHeadProps & { children: ReactNode }) => (
  <section className={styles.card}>
    <SectionHead {...head} />
    {children}
  </section>
);
