import { dirAndLang } from '../i18n/direction';
import { GROUPED_NUMBER } from '../text/grouped_numbers';
import { Name } from './name';
import styles from './written_text.module.css';

/** Text written by people or servers. Each line has its own text direction. */
export function WrittenText({ text }: { readonly text: string }) {
  return text.split('\n').map((line, row) => (
    <span className={styles.line} {...dirAndLang(line)} key={row}>
      {isolateNames(line)}
    </span>
  ));
}

/** Renders a sentence in which names are marked by `bidiIsolate`, each in its own language. */
export function isolateNames(text: string) {
  return text
    .split(/(?<=\u2068)([^\u2068\u2069]+)(?=\u2069)/)
    .map((piece, index) =>
      index % 2 === 0 ? isolateNumbers(piece) : <Name key={index}>{piece}</Name>,
    );
}

/** In a right-to-left line, the groups of a phone number would otherwise appear in reverse order. */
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
