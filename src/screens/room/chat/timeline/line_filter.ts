import { computed } from 'mobx';
import { PUBLIC_ROOM } from '../../../../model/conversations';
import type { PrivateLine, PublicLine } from '../../../../model/lines';
import { model } from '../../../../model/model';
import { isIgnored } from '../../../../session/members/ignoring';
import { personalSettings } from '../../../../settings/personal_settings';

export type Line = PublicLine | PrivateLine;
type Filter = (line: Line) => boolean;

/**
 * The kinds of lines that the user can hide in the settings: those about people who join or leave,
 * or all news about the room. Kinds with null are always shown.
 */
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
 * Filters the lines of a timeline by the user's settings. Checks only the lines that were added
 * since the last call, so that adding a line takes no longer in a long timeline than in a short one.
 */
export class LineFilter {
  private source: readonly Line[] = [];
  private filter: Filter = showAll;
  private readCount = 0;
  private shown: Line[] = [];

  constructor(private readonly conversationId: number) {}

  apply(lines: readonly Line[]): readonly Line[] {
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

/** The filter for the current settings. It is replaced with a new function whenever the settings change. */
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

/**
 * Applies only to the public chat. A private conversation shows the peer's messages even if the peer
 * is ignored.
 */
function isFromIgnoredMember(line: Line): boolean {
  return line.kind === 'message' && !('conversationId' in line) && isIgnored(line.sender);
}

const showAll = () => true;

function isNotPresence({ kind }: Line): boolean {
  return NEWS_CATEGORIES[kind] !== 'people';
}

/** Essential news is always shown, because it explains what is happening on screen. */
function isNotRoomNews(line: Line): boolean {
  return !NEWS_CATEGORIES[line.kind] || ('isEssential' in line && line.isEssential);
}
