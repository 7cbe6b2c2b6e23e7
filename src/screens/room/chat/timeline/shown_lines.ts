import { computed } from 'mobx';
import { PUBLIC_ROOM } from '../../../../model/conversations';
import type { PrivateLine, PublicLine } from '../../../../model/lines';
import { model } from '../../../../model/model';
import { isIgnored } from '../../../../session/members/ignoring';
import { personalSettings } from '../../../../settings/personal_settings';

export type Line = PublicLine | PrivateLine;
type Filter = (line: Line) => boolean;

/** News of its people, or of the room at all, can be spared; null is for what everybody wants to read. */
const NEWS_CATEGORIES: Readonly<Record<Line['kind'], 'people' | 'room' | null>> = {
  message: null,
  local: null,
  welcome: null,
  announcement: null,
  warning: null,
  cleared: null,
  arrival: 'people',
  departure: 'people',
  roomEvent: 'room',
  gift: 'room',
};

/**
 * The lines of a timeline that the user wants to see. A new line costs the same in a long timeline
 * as in a short one: only what came since the last time is looked at.
 */
export class ShownLines {
  private source: readonly Line[] = [];
  private filter: Filter = showAll;
  private readCount = 0;
  private shown: Line[] = [];

  constructor(private readonly conversationId: number) {}

  of(lines: readonly Line[]): readonly Line[] {
    const filter = currentFilter.get();
    if (lines !== this.source || filter !== this.filter) {
      Object.assign(this, { source: lines, filter, readCount: 0, shown: [] });
    }
    for (; this.readCount < lines.length; this.readCount += 1) {
      const line = lines[this.readCount];
      if (line && this.isInConversation(line) && filter(line)) this.shown.push(line);
    }
    return this.shown;
  }

  private isInConversation(line: Line): boolean {
    const id = 'conversationId' in line ? line.conversationId : PUBLIC_ROOM;
    return id === this.conversationId;
  }
}

/** A new one whenever the user wants something else. */
const currentFilter = computed(
  (): Filter => {
    const isWanted = filterByKind();
    if (model.ignoredNicknames.length === 0) return isWanted;
    return (line) => isWanted(line) && !isFromIgnoredMember(line);
  },
  { keepAlive: true },
);

function filterByKind(): Filter {
  if (!personalSettings.showSystemMessages) return isNotRoomNews;
  return personalSettings.showJoinLeave ? showAll : isNotPresence;
}

/** In a private conversation the user wants to read the other, whoever it is. */
function isFromIgnoredMember(line: Line): boolean {
  return line.kind === 'message' && !('conversationId' in line) && isIgnored(line.sender);
}

const showAll = () => true;

function isNotPresence({ kind }: Line): boolean {
  return NEWS_CATEGORIES[kind] !== 'people';
}

/** Some news explains what the user sees. */
function isNotRoomNews(line: Line): boolean {
  return !NEWS_CATEGORIES[line.kind] || ('isEssential' in line && line.isEssential);
}
