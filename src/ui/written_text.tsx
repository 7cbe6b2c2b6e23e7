import { direction } from '../i18n/direction';
import { GROUPED_NUMBER } from '../text/grouped_numbers';
import styles from './written_text.module.css';

/** What people or servers have written: each line runs its own way. */
export function WrittenText({ text }: { readonly text: string }) {
  return text.split('\n').map((line, row) => (
    <span className={styles.line} dir={direction.forText(line)} key={row}>
      {withNumbers(line)}
    </span>
  ));
}

/** Else a line that runs from right to left would turn the groups of a telephone's number around. */
export function withNumbers(text: string) {
  return text.split(GROUPED_NUMBER).map((piece, index) =>
    index % 2 === 0 ? (
      piece
    ) : (
      <bdo dir="ltr" key={index}>
        {piece}
      </bdo>
    ),
  );
}
