import { tr, withColon } from '../../../i18n/translations';
import { copyText } from '../../../ui/copy_text';
import { Name } from '../../../ui/name';
import styles from './facts.module.css';

/** The details of an entry. A label is "" if it isn't needed, and a value is "" if it isn't known. */
export type Facts = readonly (readonly [label: string, value: string])[];

/** Shows an entry's title and details. */
export function FactList({ title, facts }: { readonly title: string; readonly facts: Facts }) {
  return (
    <div className={styles.facts}>
      <strong>
        <Name>{title}</Name>
      </strong>
      <dl>
        {facts.map(
          ([label, value]) =>
            value &&
            value !== title && (
              <div key={label}>
                <dt>{label}</dt>
                <dd>
                  <Name>{value}</Name>
                </dd>
              </div>
            ),
        )}
      </dl>
    </div>
  );
}

/** Copies the known details to the clipboard, one per line. */
export async function copyFacts(facts: Facts, successText: string): Promise<void> {
  const lines = facts
    .filter(([, value]) => value)
    .map(([label, value]) => (label ? `${withColon(label)} ${value}` : value));
  await copyText(lines.join('\n'), tr('store_copy'), successText);
}
