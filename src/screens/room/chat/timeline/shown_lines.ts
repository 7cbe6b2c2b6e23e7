import type { PrivateLine, PublicLine, SystemLineKind } from '../../../../model/lines';
import { GeneralSetCtrl } from '../../../../settings/general_set_ctrl';
import { JOINED_WORDS, LEFT_WORDS } from '../../../../text/system_line';
import { RECONNECT_LOST_TAG, RECONNECTED_TAG } from '../../../../text/tags';

export type Line = PublicLine | PrivateLine;
type Lines = readonly PublicLine[] | readonly PrivateLine[];
type Filter = (line: Line) => boolean;

/**
 * The lines of a timeline that the user wants to see. A new line costs the same in a long timeline
 * as in a short one: only what came since the last time is looked at.
 */
export class ShownLines {
  private source: Lines = [];
  private filter: Filter = showAll;
  private read = 0;
  private shown: Line[] = [];

  of(lines: Lines): readonly Line[] {
    const filter = wantedFilter();
    if (lines !== this.source || filter !== this.filter) {
      Object.assign(this, { source: lines, filter, read: 0, shown: [] });
    }
    for (; this.read < lines.length; this.read += 1) {
      const line = lines[this.read];
      if (line && filter(line)) this.shown.push(line);
    }
    return this.shown;
  }
}

export function typeOf(line: Line): PublicLine['Pup_Type'] {
  return 'Pup_Type' in line ? line.Pup_Type : line.Pri_Type;
}

/** The room tells it, no member. */
export function isSystemLine(type: PublicLine['Pup_Type']): type is SystemLineKind {
  return type !== 'chat' && type !== 'VideoP';
}

function wantedFilter(): Filter {
  if (!GeneralSetCtrl.showSystemMessagesEnabled()) return isSaidOrEssential;
  return GeneralSetCtrl.showJoinLeaveEnabled() ? showAll : isNoComingOrLeaving;
}

const showAll = () => true;

function isNoComingOrLeaving(line: Line): boolean {
  const type = typeOf(line);
  if (type === 'Login' || type === 'Logout') return false;
  if (type !== 'RoomAction' || !('Pup_Name' in line)) return true;
  return ![JOINED_WORDS, LEFT_WORDS].some((words) => line.Pup_Name.endsWith(` ${words}`));
}

/** Without the system's lines those remain that explain what the user sees. */
function isSaidOrEssential(line: Line): boolean {
  if (['chat', 'VideoP', 'WELCOME', 'TextClear'].includes(typeOf(line))) return true;
  return 'Pup_Tag' in line && [RECONNECTED_TAG, RECONNECT_LOST_TAG].includes(line.Pup_Tag);
}
