import type { ReactNode } from 'react';
import styles from './field_box.module.css';

/** The space beside the label, and how much it grows in the middle of the field; as in the styles. */
const INSETS = 24;
const GROWTH = 16 / 13;

interface FieldBoxProps {
  readonly label: string;
  /** The id of the control. */
  readonly id: string;
  /** The input, select or textarea. */
  readonly children: ReactNode;
  /**
   * Shows the label in the middle while the field is empty and unfocused, if it fits on one line. The
   * input needs a placeholder of one space.
   */
  readonly hasMovingLabel?: boolean;
  readonly isLabelHidden?: boolean | undefined;
  readonly isWrong?: boolean;
  /** An icon or button before the text. */
  readonly leading?: ReactNode;
  /** Buttons after the text. */
  readonly trailing?: ReactNode;
}

/** The frame of all form fields, with the label inside. */
export function FieldBox({ label, id, children, hasMovingLabel, ...box }: FieldBoxProps) {
  return (
    <div className={styles.box} data-wrong={box.isWrong}>
      {box.leading}
      <div className={styles.text}>
        {/* The key replaces the element when the label is translated, so that it is measured again. */}
        <label
          data-hidden={box.isLabelHidden}
          htmlFor={id}
          key={label}
          ref={hasMovingLabel ? measureLabel : undefined}
        >
          {label}
        </label>
        {children}
      </div>
      {box.trailing}
    </div>
  );
}

/** Marks the label for as long as it fits into the middle of the field. */
function measureLabel(label: HTMLLabelElement | null) {
  if (!label) return;
  const area = label.parentElement!;
  const observer = new ResizeObserver(() => {
    const isOneLine =
      label.offsetHeight < 2 * Number.parseFloat(getComputedStyle(label).lineHeight);
    const fits = isOneLine && label.offsetWidth * GROWTH <= area.clientWidth - INSETS;
    label.toggleAttribute('data-fits', fits);
  });
  observer.observe(area);
  // Its width changes when the font has loaded.
  observer.observe(label);
  return () => observer.disconnect();
}
