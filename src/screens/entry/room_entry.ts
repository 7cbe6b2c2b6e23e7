import { reaction, when } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { roomConnection } from '../../session/connection/room_connection';
import { roomEngine } from '../../session/connection/room_engine';
import type { ConnectionStage } from '../../session/connection/room_stay';
import { Scope } from '../../session/scope';
import { appendSystemLine } from '../../session/system_lines';
import { withLatinDigits } from '../../text/digits';
import { firstOf, integerOrNull } from '../../text/lenient';

const LONGEST_ENTRY_MS = 70_000;
/** Counted from the start as well; people need longer than machines. */
const LONGEST_WAIT_AT_DOOR_MS = 120_000;

export type EntryOutcome =
  | { readonly kind: 'inside' | 'cancelled' }
  | { readonly kind: 'refused' | 'timeout'; readonly reason: string };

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
    void (waited ? roomConnection.comeBack() : roomConnection.enter());
    this.scope.own(
      reaction(
        () => roomConnection.stage,
        (stage) => this.applyStage(stage),
        { fireImmediately: true },
      ),
    );
  }

  continueHere(): void {
    void roomConnection.comeBack();
  }

  /**
   * What it waits for: the servers, a moderator who lets the user in, or the user's word on whether to
   * go on here with what another copy of the app does under this name.
   */
  get step(): 'connecting' | 'atDoor' | 'elsewhere' {
    const { stage } = roomConnection;
    if (stage === 'elsewhere') return 'elsewhere';
    return stage === 'waiting_approval' ? 'atDoor' : 'connecting';
  }

  /** What those read who wait at the door, or are elsewhere. */
  get message(): string {
    return roomConnection.lastError.trim();
  }

  /** Whether it failed for want of the name's password. */
  get needsNamePassword(): boolean {
    return roomEngine.needsNamePassword;
  }

  /** Nothing of this attempt opens anything from now on. */
  cancel(): void {
    if (!this.scope.ended) this.giveUp('cancelled');
  }

  private applyStage(stage: ConnectionStage): void {
    if (stage === 'connecting') {
      this.beginWaiting();
    } else if (stage === 'elsewhere') {
      this.patience.end();
    } else if (stage === 'ready') {
      this.end({ kind: 'inside' });
    } else if (stage === 'error') {
      // The other page may have ended: then the user can enter again.
      const reason = this.message;
      this.end(reason ? { kind: 'refused', reason } : { kind: 'cancelled' });
    } else if (stage === 'idle') {
      // Another part of the app has left the room meanwhile.
      this.end({ kind: 'cancelled' });
    }
  }

  private beginWaiting(): void {
    this.patience = new Scope();
    this.patience.after(LONGEST_ENTRY_MS, () => {
      // Who has lost the connection at the door knocks again.
      if (roomConnection.stage === 'connecting')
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
 * An open room lets everybody in, also with a mistyped password, of which the server says nothing but the rank.
 * A closed one is opened by its password, which need not give any.
 */
export async function tellUselessPassword(): Promise<void> {
  const { room, loginType } = model;
  // Who enters as a guest was asked for none.
  if (loginType === '1' || room.password.trim() === '') return;
  const rank = () => integerOrNull(firstOf(room.ownAuthority, 'rank', 'type'));
  await when(() => rank() !== null);
  if (rank() !== 0 || room.settings.lock === 'closed') return;
  const hasOtherDigits = withLatinDigits(room.password) !== room.password;
  appendSystemLine(tr(hasOtherDigits ? 'room_password_digits' : 'room_password_useless'), {
    isEssential: true,
  });
}
