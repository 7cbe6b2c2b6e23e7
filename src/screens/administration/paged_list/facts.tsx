import { tr, withColon } from '../../../i18n/translations';
import { copyText } from '../../../ui/copy_text';
import { Name } from '../../../ui/name';
import { showNotice } from '../../../ui/snack_bars';
import styles from './facts.module.css';

/** What is known of an entry, each with its label if it needs one; "" for what is not known. */
export type Facts = readonly (readonly [label: string, value: string])[];

/** What is known of the entry of that title. */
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

/** Copies the facts as text, a line for each that is known. */
export async function copyFacts(facts: Facts, done: string): Promise<void> {
  const lines = facts
    .filter(([, value]) => value)
    .map(([label, value]) => (label ? `${withColon(label)} ${value}` : value));
  if (!(await copyText(lines.join('\n')))) return;
  showNotice(tr('store_copy'), done);
}
