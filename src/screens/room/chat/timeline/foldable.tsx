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

/** What is neither longer nor has more lines is low enough however large its letters are. */
const MAX_SHORT_TEXT = { letters: 120, lines: 6 };

/** What has to be done once the reader has opened a text, since all that follows it gives way. */
export const AfterOpening = createContext((_text: Element) => {});

interface FoldableProps {
  /** What the content says. */
  readonly text: string;
  /** Folded, only a part of the content is drawn at all. */
  readonly isPart?: boolean;
  readonly children: (isOpen: boolean) => ReactNode;
}

/** Shows the beginning of what is higher than a line of a chat may be, until the reader opens it. */
export function Foldable({ text, isPart = false, children }: FoldableProps) {
  const isShort =
    text.length <= MAX_SHORT_TEXT.letters && text.split('\n').length <= MAX_SHORT_TEXT.lines;
  return isShort ? children(false) : <MeasuredText isPart={isPart}>{children}</MeasuredText>;
}

/** Only the browser knows how high a text is, and asking it costs too much for every line. */
const MeasuredText = observer(({ isPart, children }: Required<Omit<FoldableProps, 'text'>>) => {
  const content = useRef<HTMLSpanElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [isCut, setCut] = useState(false);
  const afterOpening = useContext(AfterOpening);
  useLayoutEffect(() => {
    const { current } = content;
    if (!current || isOpen) return;
    const measure = () => setCut(isPart || current.scrollHeight > current.clientHeight + 1);
    const resizes = new ResizeObserver(measure);
    measure();
    resizes.observe(current);
    return () => resizes.disconnect();
  }, [isOpen, isPart]);
  useLayoutEffect(() => {
    if (isOpen && content.current) afterOpening(content.current);
  }, [isOpen, afterOpening]);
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
