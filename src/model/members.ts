import { createAtom } from 'mobx';
import { normNick } from './nicknames';

/** One member present in the current room. Flags are "1" and "0", numbers decimal texts. */
export interface MemberRow {
  USnickname: string;
  readonly USnameId: string;
  USip: string;
  USDVH: string;
  USDVC: string;
  USlogin_dt: string;
  USlogin_tm: string;
  /** Avatar icon code, "0" when none. */
  USicon: string;
  USimage_url: string;
  /** Status text. */
  UStx_state: string;
  /** Status icon, "1" to "7"; anything else shows none. */
  USic_state: string;
  /** Account tier, "0" when none. */
  USclr_type: string;
  /** Rank in the room, 0 guest to 10 owner. */
  UStype: string;
  /** One "0" or "1" per right. */
  USsla7yat: string;
  /** "1" the active speaker, "-1" another holder, "2" and more the place in the queue plus one, "0" none. */
  USmic: string;
  UScam: string;
  USno_text: string;
  USmute_tx: string;
  USmute_pr: string;
  USmute_au: string;
  USmute_ca: string;
  /** End of the mute in milliseconds since the epoch, "0" when none. */
  USmute_date: string;
  USid_contry: string;
  USar_contry: string;
  USen_contry: string;
  USdevice_tp: string;
  /** Profile cover address. */
  UsBack: string;
  /** Profile id: the name id again. */
  UsIdColor: string;
  /** Nickname colour type. */
  UsColorTp: string;
  /** "1" when the user ignores this member. */
  UsBlocks: string;
  /** "1" for the room's owner. */
  UsOnwer: string;
  /** "1" while the member has muted the own microphone. */
  micSelfMuted: string;
  /** "1" while the member hears nothing of the room. */
  outputMuted: string;
  storyCount: string;
  /** The effect that the member enters with, "" when none. */
  entryFx: string;
  /** "1" for some seconds after the member came. */
  recentlyJoined: string;
}

/** The members of the room, found by name id without a search; at most one row for a name id. */
export class Members {
  private readonly byNameId = new Map<string, MemberRow>();
  private ordered: readonly MemberRow[] | null = null;
  private byNickname: ReadonlyMap<string, MemberRow> | null = null;
  private readonly atom = createAtom('Members');

  /** The rows in their order. The list is a new one after every change of who is there. */
  get rows(): readonly MemberRow[] {
    this.ordered ??= [...this.byNameId.values()];
    return this.ordered;
  }

  get size(): number {
    return this.byNameId.size;
  }

  /** The rows, for a component or computed value that follows their repaints. */
  watched(): readonly MemberRow[] {
    this.atom.reportObserved();
    return this.rows;
  }

  find(nameId: string | number): MemberRow | undefined {
    return this.byNameId.get(String(nameId));
  }

  /** The member of that nickname, of several the last one; a new name counts from its repaint on. */
  findByNickname(nickname: string): MemberRow | undefined {
    this.byNickname ??= new Map(this.rows.map((row) => [normNick(row.USnickname), row]));
    return this.byNickname.get(normNick(nickname));
  }

  /** The member, for a component that follows the repaints. */
  watchedMember(nameId: string | number): MemberRow | undefined {
    this.atom.reportObserved();
    return this.find(nameId);
  }

  add(row: MemberRow): void {
    this.byNameId.set(row.USnameId, row);
    this.forgetOrder();
  }

  remove(nameId: string | number): boolean {
    this.forgetOrder();
    return this.byNameId.delete(String(nameId));
  }

  /** Puts the rows into a new order until somebody comes or goes. */
  sort(compare: (a: MemberRow, b: MemberRow) => number): void {
    this.ordered = [...this.rows].sort(compare);
    this.byNickname = null;
  }

  clear(): void {
    this.byNameId.clear();
    this.forgetOrder();
  }

  repaint(): void {
    this.byNickname = null;
    this.atom.reportChanged();
  }

  private forgetOrder(): void {
    this.ordered = null;
    this.byNickname = null;
  }
}

/** The colour of a nickname by rank and, for masters, by colour type. */
export function userNameHexFor(rank: string, colorType: string): string {
  if (rank === '4') return MASTER_COLOURS.get(colorType) ?? '#CA0404';
  return RANK_COLOURS.get(rank) ?? '#000000';
}

// Both come from servers, so "constructor" must not find what every object inherits.
const MASTER_COLOURS: ReadonlyMap<string, string> = new Map([
  ['2', '#FF33EB'],
  ['3', '#00FF00'],
  ['4', '#3BB9FF'],
  ['5', '#4DB6AC'],
]);

const RANK_COLOURS: ReadonlyMap<string, string> = new Map([
  ['1', '#CE49B0'],
  ['2', '#1B0EBE'],
  ['3', '#509003'],
  ['5', '#FF33EB'],
  ['6', '#CA0404'],
  ['7', '#FF8000'],
  ['9', '#FFD700'],
  ['10', '#FFFFFF'],
]);
