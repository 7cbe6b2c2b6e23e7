import { dirAndLang } from '../i18n/direction';
import { GROUPED_NUMBER } from '../text/grouped_numbers';
import { Name } from './name';
import styles from './written_text.module.css';

/** Displays text from users or servers. Each line has its own text direction. */
export function WrittenText({ text }: { readonly text: string }) {
  return text.split('\n').map((line, row) => (
    <span className={styles.line} {...dirAndLang(line)} key={row}>
      {isolateNames(line)}
    </span>
  ));
}

/** Renders a sentence that contains names marked by `bidiIsolate`, each in its own language. */
export function isolateNames(text: string) {
  return text
    .split(/(?<=\u2068)([^\u2068\u2069]+)(?=\u2069)/)
    .map((piece, index) =>
      index % 2 === 0 ? isolateNumbers(piece) : <Name key={index}>{piece}</Name>,
    );
}

/** Keeps phone numbers in order. In a right-to-left line, their groups of digits would otherwise be reversed. */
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
