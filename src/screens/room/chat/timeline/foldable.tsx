import { observer } from 'mobx-react-lite';
import {
  createContext,
  type ReactNode,
  useContext,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { tr } from '../../../../i18n/translations';
import styles from './foldable.module.css';

/** A text within these limits never needs folding, however large the font is. */
const MAX_SHORT_TEXT = { letters: 120, lines: 6 };

/**
 * Called with the element of a text that the user has unfolded, since unfolding moves everything
 * below the text.
 */
export const TextUnfoldedContext = createContext((_text: Element) => {});

interface FoldableProps {
  /** The content as plain text. */
  readonly text: string;
  /** Whether the folded content leaves out a part of the text. */
  readonly isAbridged?: boolean;
  readonly children: (isOpen: boolean) => ReactNode;
}

/** Shows only the beginning of a text that is too tall for the chat, until the user unfolds the text. */
export function Foldable({ text, isAbridged = false, children }: FoldableProps) {
  const isShort =
    text.length <= MAX_SHORT_TEXT.letters && text.split('\n').length <= MAX_SHORT_TEXT.lines;
  return isShort ? (
    children(false)
  ) : (
    <MeasuredText isAbridged={isAbridged}>{children}</MeasuredText>
  );
}

/**
 * Folds the text if its measured height is too large. Used only for longer texts, since measuring
 * every line would take too long.
 */
const MeasuredText = observer(({ isAbridged, children }: Required<Omit<FoldableProps, 'text'>>) => {
  const content = useRef<HTMLSpanElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [isCut, setCut] = useState(false);
  const onUnfolded = useContext(TextUnfoldedContext);
  useLayoutEffect(() => {
    const { current } = content;
    if (!current || isOpen) return;
    const measure = () => setCut(isAbridged || current.scrollHeight > current.clientHeight + 1);
    const resizes = new ResizeObserver(measure);
    measure();
    resizes.observe(current);
    return () => resizes.disconnect();
  }, [isOpen, isAbridged]);
  useLayoutEffect(() => {
    if (isOpen && content.current) onUnfolded(content.current);
  }, [isOpen, onUnfolded]);
  return (
    <>
      <span
        className={isOpen ? styles.whole : styles.folded}
        data-cut={isCut && !isOpen}
        ref={content}
      >
        {children(isOpen)}
      </span>
      {isCut && !isOpen && (
        <button className={styles.open} onClick={() => setOpen(true)} type="button">
          {tr('show_whole_text')}
        </button>
      )}
    </>
  );
});
