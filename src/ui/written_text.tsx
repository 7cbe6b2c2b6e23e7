import { dirAndLang } from '../i18n/direction';
import { GROUPED_NUMBER } from '../text/grouped_numbers';
import { Name } from './name';
import styles from './written_text.module.css';

/** What people or servers have written: each line runs its own way. */
export function WrittenText({ text }: { readonly text: string }) {
  return text.split('\n').map((line, row) => (
    <span className={styles.line} {...dirAndLang(line)} key={row}>
      {withNames(line)}
    </span>
  ));
}

/** A sentence and the names that it keeps apart, each in its own language. */
export function withNames(text: string) {
  return text
    .split(/(?<=\u2068)([^\u2068\u2069]+)(?=\u2069)/)
    .map((piece, index) =>
      index % 2 === 0 ? isolateNumbers(piece) : <Name key={index}>{piece}</Name>,
    );
}

/** Else a line that runs from right to left would turn the groups of a telephone's number around. */
function isolateNumbers(text: string) {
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
