import { compareShallow, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import type { PublicLine } from '../../model/lines';
import { model } from '../../model/model';
import { type Nickname, normalizeForComparison, normNick } from '../../model/nicknames';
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
 * One notification covers all unseen lines that mention the user, and stores their keys. If the system
 * kills the page, the keys are lost. The notification then has the only copy of the text, and stays
 * until the user taps or dismisses it.
 */
const MENTION_TAG = 'mention';

interface ReceivedMessage {
  /** The key of the message's line. */
  readonly key: number;
  readonly nameId: number;
  readonly nickname: Nickname;
  readonly text: string;
  readonly messageId: string;
}

// Cached, because creating the pattern takes longer than everything else that is done with a message.
let ownNamePattern = patternOfName('');

/** Whether the text contains the user's name, other than as part of another member's longer name. */
function isMentionedIn(text: string): boolean {
  if (!ownNamePattern.test(text)) return false;
  // From here on, the text is normalized in the same way as names.
  const ownPattern = patternOfName(normNick(model.ownNickname));
  const normalizedText = normalizeForComparison(text);
  const longerNames = model.room.members.all
    .map(({ nickname }) => normNick(nickname))
    // Keeps only names that occur in the text: searching for hundreds of names takes seconds on a phone.
    .filter((name) => normalizedText.includes(name) && ownPattern.test(name))
    // "Sara." doesn't count as a longer name than "Sara", since a sentence may end with the name.
    .filter((name) => /[^\s\p{P}]/u.test(name.replace(ownPattern, '')));
  return splitAtNames(normalizedText, longerNames).some(
    (piece, index) => index % 2 === 0 && ownPattern.test(piece),
  );
}

/** Notifies the user when somebody mentions them in the public chat. */
export function notifyIfMentioned({
  key,
  nameId,
  nickname,
  text,
  messageId,
}: ReceivedMessage): void {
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

/** Whether the line mentions the user, and hasn't been seen yet. */
export function isUnseenMention({ key }: PublicLine): boolean {
  return notifications.shownUnder(MENTION_TAG).has(key);
}

/** Called when the user has seen the line: removes it from the notification. */
export function markMentionSeen({ key }: PublicLine): void {
  void notifications.cancel(MENTION_TAG, [key]);
}

/**
 * Removes mentions that the user will never see, because the line was deleted or its sender is now
 * ignored.
 */
function cancelStaleMentions(): void {
  const unseen = notifications.shownUnder(MENTION_TAG);
  if (unseen.size === 0 || !hasNewestLines()) return;
  const remaining = model.room.publicLines.rows.filter(
    (line) => unseen.has(line.key) && line.kind === 'message' && !isIgnored(line.sender),
  );
  const keys = new Set<number | string>(remaining.map(({ key }) => key));
  const staleKeys = [...unseen.keys()].filter((key) => !keys.has(key));
  if (staleKeys.length > 0) void notifications.cancel(MENTION_TAG, staleKeys);
}

/** Keeps the pattern for the user's name up to date, and removes mentions whose lines are gone. */
export function followMentions(): void {
  reaction(
    () => model.ownNickname,
    (nickname) => {
      ownNamePattern = patternOfName(nickname);
    },
    { fireImmediately: true },
  );

  // The observed list is replaced when a line is removed.
  reaction(() => [model.room.publicLines.rows, model.ignoredNicknames], cancelStaleMentions, {
    equals: compareShallow,
  });
}
