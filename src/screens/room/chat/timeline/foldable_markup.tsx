import { foldedMarkup, type Markup, markupToText } from '../../../../text/markup';
import { ChatMarkup } from '../../../../ui/chat_markup';
import { Foldable } from './foldable';

/** A text written by a user, folded if it is long. */
export function FoldableMarkup({ markup }: { readonly markup: Markup }) {
  return (
    <Foldable isAbridged={foldedMarkup(markup) !== markup} text={markupToText(markup)}>
      {(isOpen) => <ChatMarkup isWhole={isOpen} markup={markup} />}
    </Foldable>
  );
}
