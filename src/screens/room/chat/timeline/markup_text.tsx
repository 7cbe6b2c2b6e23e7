import { parseMarkup, writtenText } from '../../../../text/markup';
import { ChatMarkup } from '../../../../ui/chat_markup';
import { Foldable } from './foldable';

/** What the room or its staff say, folded where it is long. */
export function MarkupText({ html }: { readonly html: string }) {
  const markup = parseMarkup(html);
  return (
    <Foldable text={writtenText(markup)}>
      <ChatMarkup markup={markup} />
    </Foldable>
  );
}
