import { reaction, when } from 'mobx';
import { type LoginProfile, loginProfiles } from '../../account/login_profiles';
import { tr } from '../../i18n/translations';
import type { JoinState, Reason } from '../../model/join_state';
import { model } from '../../model/model';
import { roomConnection } from '../../session/connection/room_connection';
import { reasonText } from '../../session/removal_text';
import { Scope } from '../../session/scope';
import { appendSystemLine } from '../../session/system_lines';
import { withLatinDigits } from '../../text/digits';
import { firstOf, integerOrNull } from '../../text/lenient_json';

const LONGEST_ENTRY_MS = 70_000;
/** Counted from the start as well; people need longer than machines. */
const LONGEST_WAIT_AT_DOOR_MS = 120_000;

export type EntryOutcome =
  | { readonly kind: 'inside' | 'cancelled' }
  | { readonly kind: 'timeout'; readonly reason: string }
  | {
      readonly kind: 'refused';
      readonly reason: string;
      /** It failed for want of the name's password. */
      readonly needsNamePassword: boolean;
    };

/** One attempt to get into the chosen room, from its creation on. It ends exactly once. */
export class RoomEntry {
  readonly outcome: Promise<EntryOutcome>;
  private end!: (outcome: EntryOutcome) => void;
  private readonly scope = new Scope();
  /** The time that the way in may take. */
  private patience = new Scope();

  /** `waited` who was at the room's door already when the page was loaded anew. */
  constructor({ waited = false } = {}) {
    this.outcome = new Promise((resolve) => {
      this.end = (outcome) => {
        this.scope.end();
        this.patience.end();
        resolve(outcome);
      };
    });
    this.beginWaiting();
    void (waited ? roomConnection.comeBack() : roomConnection.enter());
    this.scope.addCleanup(
      // Of a page that has ended, too, the reason tells.
      reaction(
        () => [model.room.joinState, model.room.activePage] as const,
        ([joinState]) => this.applyJoinState(joinState),
        { fireImmediately: true },
      ),
    );
  }

  /** Takes over what another page, or another device, does under this name. */
  continueHere(): void {
    this.beginWaiting();
    void roomConnection.comeBack();
  }

  /** Nothing of this attempt opens anything from now on. */
  cancel(): void {
    if (!this.scope.ended) this.giveUp('cancelled');
  }

  private applyJoinState(joinState: JoinState): void {
    switch (joinState.kind) {
      case 'entering':
      case 'at the door':
      case 'cut off':
        break;
      case 'inside':
        this.end({ kind: 'inside' });
        break;
      case 'leaving':
        this.end({ kind: 'cancelled' });
        break;
      case 'outside':
      case 'out':
        this.conclude(joinState.reason);
        break;
      default:
        joinState satisfies never;
    }
  }

  private conclude(reason?: Reason): void {
    const words = reason ? reasonText(reason) : '';
    // Another part of the app has left the room meanwhile, or the other page has ended: then the user can
    // enter again.
    if (!reason || !words) this.end({ kind: 'cancelled' });
    else if (reason.why === 'elsewhere') this.patience.end();
    else {
      const needsNamePassword = reason.why === 'refused' && reason.needsNamePassword === true;
      this.end({ kind: 'refused', reason: words, needsNamePassword });
    }
  }

  private beginWaiting(): void {
    this.patience = new Scope();
    this.patience.after(LONGEST_ENTRY_MS, () => {
      if (model.room.joinState.kind === 'entering')
        this.giveUp('timeout', tr('room_entry_error_timeout'));
    });
    this.patience.after(LONGEST_WAIT_AT_DOOR_MS, () =>
      this.giveUp('timeout', tr('room_entry_waiting_timeout')),
    );
  }

  private giveUp(kind: 'cancelled' | 'timeout', reason = ''): void {
    this.end({ kind, reason });
    void roomConnection.cancelEntry();
  }
}

/**
 * Tells of a useless password of the room, and keeps another in the saved login. An open room lets everybody in,
 * also with a mistyped one, of which the server says nothing but the rank. A closed one is opened by its password,
 * which need not give any.
 */
export async function checkEnteredPassword(login: LoginProfile): Promise<void> {
  const { room, loginType } = model;
  // Who enters as a guest was asked for none.
  if (loginType === '1' || room.password.trim() === '') return;
  const rank = () => integerOrNull(firstOf(room.ownAuthority, 'rank', 'type'));
  await when(() => rank() !== null);
  if (rank() !== 0 || room.settings.lock === 'closed') {
    await loginProfiles.keepRoomPassword(room.number, login);
    return;
  }
  const hasOtherDigits = withLatinDigits(room.password) !== room.password;
  appendSystemLine(tr(hasOtherDigits ? 'room_password_digits' : 'room_password_useless'), {
    isEssential: true,
  });
}
