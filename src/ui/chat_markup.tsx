import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { dirAndLang } from '../i18n/direction';
import { smileName } from '../i18n/smile_names/smile_names';
import {
  foldedMarkup,
  type Markup,
  markupLines,
  markupToText,
  type RunStyle,
} from '../text/markup';
import { isAnimatedSmile, type Smile, smilePath } from '../text/smiles';
import { AdaptiveImage } from './adaptive_image';
import styles from './chat_markup.module.css';
import { readableWithWhite } from './colors';
import { isolateNames } from './written_text';

/** In pixels. Animated smiles don't look good at larger sizes. */
const MAX_ANIMATED_SIZE = 48;
/** More smiles than this rarely fit in one row on a phone. */
const SMILES_PER_ROW = 8;
/** The empty margin on each side of an animated smile, as a fraction of its width. */
const EMPTY_EDGE = 0.1;

interface ChatMarkupProps {
  readonly markup: Markup;
  /** In pixels. */
  readonly smileSize?: number;
  /** Whether the reader has expanded a long message. */
  readonly isWhole?: boolean;
}

/** Displays text written by users. The content of chat lines must always be rendered by this component. */
export const ChatMarkup = observer(({ markup, smileSize = 30, isWhole }: ChatMarkupProps) =>
  markupLines(isWhole ? markup : foldedMarkup(markup)).map((line, row) => (
    <span
      className={styles.markup}
      data-rows={line.filter((run) => 'smile' in run).length > SMILES_PER_ROW}
      {...dirAndLang(markupToText(line))}
      key={row}
    >
      {line.map((run, index) =>
        'smile' in run ? (
          <ChatSmile key={index} size={smileSize} smile={run} />
        ) : (
          <span key={index} style={cssOf(run.style)}>
            {isolateNames(run.text)}
          </span>
        ),
      )}
    </span>
  )),
);

interface ChatSmileProps {
  readonly smile: Smile;
  readonly size: number;
}

/** Displays a smile. If its image can't be loaded, its name is shown, because nobody knows the codes. */
export const ChatSmile = observer(({ smile, size }: ChatSmileProps) => {
  const isAnimated = isAnimatedSmile(smile.smile);
  const name = smileName(smile.smile) || smile.text;
  const drawnSize = isAnimated ? Math.min(MAX_ANIMATED_SIZE, Math.max(size, size * 1.6)) : size;
  return (
    <span
      className={styles.smile}
      data-animated={isAnimated}
      style={isAnimated ? { marginInline: -drawnSize * EMPTY_EDGE } : undefined}
    >
      <AdaptiveImage
        fallback={name}
        fit="contain"
        height={drawnSize}
        label={name}
        sources={[`/${smilePath(smile.smile)}`]}
        width={drawnSize}
      />
    </span>
  );
});

function cssOf({ bold, italic, underline, color, size }: RunStyle): CSSProperties {
  return {
    // Users can choose any color, but their text must be readable on a light background.
    color: color && readableWithWhite(color.slice(0, 7)),
    fontSize: size,
    fontWeight: bold ? 700 : undefined,
    fontStyle: italic ? 'italic' : undefined,
    textDecoration: underline ? 'underline' : undefined,
  };
}
