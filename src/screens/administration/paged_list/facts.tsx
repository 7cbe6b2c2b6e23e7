import { tr, withColon } from '../../../i18n/translations';
import { copyText } from '../../../ui/copy_text';
import { Name } from '../../../ui/name';
import { showNotice } from '../../../ui/snack_bars';
import styles from './facts.module.css';

/** Details of an entry, with "" for a label that isn't needed or a value that isn't known. */
export type Facts = readonly (readonly [label: string, value: string])[];

/** The details of the entry with this title. */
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

/** Copies the known details as text, one per line. */
export async function copyFacts(facts: Facts, successText: string): Promise<void> {
  const lines = facts
    .filter(([, value]) => value)
    .map(([label, value]) => (label ? `${withColon(label)} ${value}` : value));
  if (!(await copyText(lines.join('\n')))) return;
  showNotice(tr('store_copy'), successText);
}
