import { PUBLIC_ROOM } from '../../../../model/conversations';
import type { PrivateLine, PublicLine } from '../../../../model/lines';
import { personalSettings } from '../../../../settings/personal_settings';

export type Line = PublicLine | PrivateLine;
type Filter = (line: Line) => boolean;

/**
 * The lines of a timeline that the user wants to see. A new line costs the same in a long timeline
 * as in a short one: only what came since the last time is looked at.
 */
export class ShownLines {
  private source: readonly Line[] = [];
  private filter: Filter = showAll;
  private read = 0;
  private shown: Line[] = [];

  constructor(private readonly conversationId: number) {}

  of(lines: readonly Line[]): readonly Line[] {
    const filter = wantedFilter();
    if (lines !== this.source || filter !== this.filter) {
      Object.assign(this, { source: lines, filter, read: 0, shown: [] });
    }
    for (; this.read < lines.length; this.read += 1) {
      const line = lines[this.read];
      if (line && this.isHere(line) && filter(line)) this.shown.push(line);
    }
    return this.shown;
  }

  private isHere(line: Line): boolean {
    const id = 'conversationId' in line ? line.conversationId : PUBLIC_ROOM;
    return id === this.conversationId;
  }
}

function wantedFilter(): Filter {
  if (!personalSettings.showSystemMessages) return isSaidOrEssential;
  return personalSettings.showJoinLeave ? showAll : isNoComingOrLeaving;
}

const showAll = () => true;

function isNoComingOrLeaving({ kind }: Line): boolean {
  return kind !== 'arrival' && kind !== 'departure';
}

/** Without the system's lines those remain that explain what the user sees. */
function isSaidOrEssential(line: Line): boolean {
  if (line.kind === 'message' || line.kind === 'welcome' || line.kind === 'cleared') return true;
  return 'isEssential' in line && line.isEssential;
}
