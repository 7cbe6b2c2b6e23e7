import { compareShallow, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import type { PublicLine } from '../../model/lines';
import { model } from '../../model/model';
import { folded, type Nickname, normNick } from '../../model/nicknames';
import { personalSettings } from '../../settings/personal_settings';
import { patternOfName, splitAtNames } from '../../text/plain_text';
import { alertUser } from '../alerts';
import { allowAlert } from '../members/alert_rate_limit';
import { isIgnored } from '../members/ignoring';
import { nameWithRole } from '../members/name_with_role';
import { completePerson } from '../members/peers';
import { notifications } from '../notifications';
import { isOwnMember } from '../own_member';
import { hasNewestLines, seesRoomLines } from '../visible_conversation';

/**
 * One notification tells of all lines with the user's name that they have not seen, by the keys of the lines. Where the
 * phone ends the page they are gone with it: then it alone has the words, and stays until it is tapped or put away.
 */
const MENTION_TAG = 'mention';

interface ReceivedMessage {
  /** Of its line. */
  readonly key: number;
  readonly nameId: number;
  readonly nickname: Nickname;
  readonly text: string;
  readonly messageId: string;
}

// Made anew for each message, it would cost more than all else that is done with one.
let ownNamePattern = patternOfName('');

/** Whether their name stands there, and not only within the longer one of somebody who is here. */
function isMentionedIn(text: string): boolean {
  if (!ownNamePattern.test(text)) return false;
  // From here on all is compared as names are.
  const ownPattern = patternOfName(normNick(model.ownNickname));
  const foldedText = folded(text);
  const longerNames = model.room.members.all
    .map(({ nickname }) => normNick(nickname))
    // Only those that are said: to look for hundreds at once takes phones seconds.
    .filter((name) => foldedText.includes(name) && ownPattern.test(name))
    // Who is called "Sara." has no longer name than Sara: so ends a sentence with hers.
    .filter((name) => /[^\s\p{P}]/u.test(name.replace(ownPattern, '')));
  return splitAtNames(foldedText, longerNames).some(
    (piece, index) => index % 2 === 0 && ownPattern.test(piece),
  );
}

/** Calls the user when somebody else writes their name in the room's chat. */
export function applyMention({ key, nameId, nickname, text, messageId }: ReceivedMessage): void {
  if (personalSettings.muteNameMentions || !isMentionedIn(text)) return;
  if (isOwnMember(nameId, nickname) || isIgnored(nickname)) return;
  const person = completePerson({ nameId, nickname });
  const name = nameWithRole(person);
  void alertUser({
    sound: 'notice',
    isMuted: personalSettings.muteVoiceNoti,
    isSilent: !allowAlert('mention', person),
    notification: seesRoomLines()
      ? null
      : {
          tag: MENTION_TAG,
          about: key,
          title: (count) => (count > 1 ? tr('mentions_and_last', { name, count }) : name),
          body: text,
          data: { type: 'mention', messageId },
        },
  });
}

/** Whether the line calls the user, who has not seen it yet. */
export function isUnseenMention({ key }: PublicLine): boolean {
  return notifications.shownUnder(MENTION_TAG).has(key);
}

/** The user has had the line before their eyes. */
export function noteSeenMention({ key }: PublicLine): void {
  void notifications.cancel(MENTION_TAG, [key]);
}

/** Lines that were deleted, or whose writer the user ignores by now, will never be seen. */
function cancelStaleMentions(): void {
  const unseen = notifications.shownUnder(MENTION_TAG);
  if (unseen.size === 0 || !hasNewestLines()) return;
  const remaining = model.room.publicLines.rows.filter(
    (line) => unseen.has(line.key) && line.kind === 'message' && !isIgnored(line.sender),
  );
  const keys = new Set<number | string>(remaining.map(({ key }) => key));
  const gone = [...unseen.keys()].filter((key) => !keys.has(key));
  if (gone.length > 0) void notifications.cancel(MENTION_TAG, gone);
}

/** Knows how the user is called, and which lines with their name are gone. */
export function followMentions(): void {
  reaction(
    () => model.ownNickname,
    (nickname) => {
      ownNamePattern = patternOfName(nickname);
    },
    { fireImmediately: true },
  );

  // The list itself is another one once a line has gone.
  reaction(() => [model.room.publicLines.observed(), model.ignoredNicknames], cancelStaleMentions, {
    equals: compareShallow,
  });
}
