/*
 * Builds the menu for a single line of the chat, with the line itself as header. The sender and
 * the text are worked out once and passed on, and together with the kind of line and the user's
 * rights they decide which entries appear. Local actions such as copying, replying and mentioning
 * take effect directly, while those that change the chat for everybody send a request through
 * `runWithFeedback`. An entry that doesn't apply is left as an empty value in the list and
 * filtered out at the end.
 */
import mention from '@material-symbols/svg-400/rounded/alternate_email.svg';
import campaign from '@material-symbols/svg-400/rounded/campaign.svg';
import clear from '@material-symbols/svg-400/rounded/cleaning_services.svg';
import copy from '@material-symbols/svg-400/rounded/content_copy.svg';
import copyBoth from '@material-symbols/svg-400/rounded/copy_all.svg';
import remove from '@material-symbols/svg-400/rounded/delete.svg';
import removeForAll from '@material-symbols/svg-400/rounded/delete_forever.svg';
import clearForAll from '@material-symbols/svg-400/rounded/mop.svg';
import person from '@material-symbols/svg-400/rounded/person.svg';
import reply from '@material-symbols/svg-400/rounded/reply.svg';
import { dirAndLang } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import type { PrivateMessage, PublicMessage } from '../../../model/lines';
import { asNickname, type Nickname } from '../../../model/nicknames';
import { clearPublicChat, deleteChatMessage } from '../../../session/chat/chat_control';
import { isKnownToServer, isOwnMessage } from '../../../session/chat/delivery';
import { previewOf } from '../../../session/chat/message_content';
import { canAnnounceFromLineMenu, canClearPublicChat } from '../../../session/members/rights';
import { bidiIsolate } from '../../../text/bidi';
import { escapeHtml } from '../../../text/html_tokenizer';
import { textToMarkup } from '../../../text/markup';
import { ChatMarkup } from '../../../ui/chat_markup';
import { confirm } from '../../../ui/confirm';
import { type MenuEntry, showMenu } from '../../../ui/menu/menu';
import type { Point } from '../../../ui/menu/menu_position';
import { runWithFeedback } from '../../shared/request_feedback';
import type { Composer } from '../composer';
import { clearLocalTimeline, copyFromChat, removeLocalMessage } from '../local_edits';
import { showAnnouncementDialog } from '../menus/announcement_dialog';
import { withName } from '../menus/with_name';
import styles from './line_actions.module.css';
import type { Line } from './timeline/line_filter';
import { lineText } from './timeline/line_text';

/** Opens the menu for a line in the chat. */
export function showLineActions(line: Line, composer: Composer, anchor: Point): void {
  // Used for the header as well as for the entries, so what gets copied matches what the menu
  // shows.
  const text = lineText(line);
  const sender = senderOf(line);
  void showMenu({
    label: withName(tr('line_actions'), sender),
    anchor,
    header: (
      <div className={styles.line}>
        {sender && <b {...dirAndLang(sender)}>{sender}</b>}
        <div>
          <ChatMarkup markup={textToMarkup(text)} smileSize={15} />
        </div>
      </div>
    ),
    entries: lineEntries(line, sender, text, composer),
  });
}

/** The sender of a message or the actor of an event, "" for none. */
function senderOf(line: Line): Nickname {
  // Events without an actor get an empty nickname. Being falsy, it removes the name from the
  // header and drops the entries for copying the name, replying and mentioning.
  if (line.kind === 'message') return line.sender;
  return 'actor' in line ? line.actor : asNickname('');
}

/**
 * The order of the array is the order of the menu. Each condition stands in front of its entry, so
 * `&&` yields either the entry or the falsy value that stopped it.
 */
function lineEntries(
  line: Line,
  sender: Nickname,
  text: string,
  composer: Composer,
): readonly MenuEntry[] {
  // Null for events, which drops both delete entries. It also narrows the type, so that the
  // functions for deleting receive a message.
  const message = line.kind === 'message' ? line : null;
  // Lines of a private conversation are recognized by their `conversationId`. They get neither the
  // announcement entry nor the one that clears the chat for everybody.
  const isPublic = !('conversationId' in line);
  // Users can also reply to a photo without text.
  const quote = text || ('media' in line ? previewOf(line) : '');
  // Shared by the label and the action of the mention entry, so the name is inserted in the same
  // spelling that the menu shows.
  const upperCaseName = sender.toUpperCase();
  const entries: (MenuEntry | false | null | '')[] = [
    sender &&
      text && {
        label: tr('copy_name_and_text'),
        icon: copyBoth,
        // For the sender "Ann" and the text "hi", this copies "Ann: hi". The entry needs both
        // parts, so a photo without text doesn't offer it.
        run: () => void copyFromChat(`${sender}: ${text}`),
      },
    sender && {
      label: tr('copy_name_only'),
      icon: person,
      run: () => void copyFromChat(sender),
    },
    text && { label: tr('copy_text'), icon: copy, run: () => void copyFromChat(text) },
    sender &&
      quote && {
        label: tr('reply'),
        icon: reply,
        // The quote is plain text, while the composer is handed escaped text. Without the
        // escaping, a message such as "a < b" could be read as the start of a tag.
        run: () => composer.startReplyTo(sender, escapeHtml(quote)),
      },
    message && {
      label: tr('delete_for_me'),
      icon: remove,
      run: () => void removeLocalMessage(message, tr('delete_for_me')),
    },
    isPublic &&
      canAnnounceFromLineMenu() && {
        label: tr('public_notice'),
        icon: campaign,
        run: showAnnouncementDialog,
      },
    { label: tr('clear_text'), icon: clear, run: () => void clearLocalTimeline() },
    isPublic &&
      canClearPublicChat() && {
        label: tr('right_clearText'),
        icon: clearForAll,
        run: clearForEverybody,
      },
    message &&
      canDeleteForAll(message) && {
        label: tr('delete_for_everyone'),
        icon: removeForAll,
        tone: 'danger',
        run: () =>
          runWithFeedback({
            task: message,
            title: tr('delete_for_everyone'),
            // Passed as a function, so the request isn't sent while the menu is being built.
            request: () => deleteChatMessage(message),
          }),
      },
    // Isolated, so that the comma also stays at the end of names that run in the other text direction.
    sender && {
      label: bidiIsolate(`${upperCaseName},`),
      ariaLabel: tr('mention_name'),
      icon: mention,
      run: () => composer.addMention(upperCaseName),
    },
  ];
  // Removes false, null and the empty strings left by a missing sender or text, so that the menu
  // receives nothing but real entries.
  return entries.filter((entry) => !!entry);
}

/**
 * Nothing is sent unless the user confirms. The dialog and the feedback share one title, so both
 * name the same action.
 */
async function clearForEverybody(): Promise<void> {
  const title = tr('right_clearText');
  const text = tr('clear_for_everyone_question');
  if (await confirm({ title, text, action: tr('clear'), tone: 'danger' }))
    await runWithFeedback({ task: 'chat', title, request: clearPublicChat });
}

/**
 * Whether the user can delete the message for everybody. The message must be their own. A private
 * message also needs an id from the server.
 */
function canDeleteForAll(message: PublicMessage | PrivateMessage): boolean {
  return 'conversationId' in message ? isKnownToServer(message) : isOwnMessage(message);
}
