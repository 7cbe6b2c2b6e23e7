import { when } from 'mobx';
import { type TranslationKey, tr } from '../../../i18n/translations';
import type { PictureSize } from '../../../platform/phone';
import { platform } from '../../../platform/platform';
import { failureText, type Outcome } from '../../../remote/outcome';
import { type ProfilePart, profileChanges } from '../../../session/members/profile_changes';
import { ownMember } from '../../../session/own_member';
import { confirm } from '../../../ui/confirm';
import { pendingTasks } from '../../../ui/pending_tasks';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { pictureErrorText } from '../../shared/picture_error';

/** As sharp as phones show them: for want of a cover, the photo beside the name is as wide as the screen. */
const FULL_SIZE = { side: 1920, keepsLook: true };
/** It comes with each line of a chat, too, and so it is lighter than the others. */
export const AVATAR = { ...FULL_SIZE, quality: 0.75 };
export const COVER = { ...FULL_SIZE, quality: 0.9 };
export const PHOTO = { ...FULL_SIZE, quality: 0.85 };

/** What the user changes of the own profile on the server: one thing at a time. */
export class OwnChanges {
  get isBusy(): boolean {
    return pendingTasks.has(this);
  }

  /** Not while another one is on its way, as when a button is pressed twice. */
  make(change: () => Promise<unknown>): Promise<void> {
    return pendingTasks.run(this, change);
  }

  /** For what the user has already chosen in a dialog: it waits rather than being dropped. */
  async makeInTurn(change: () => Promise<unknown>): Promise<void> {
    while (this.isBusy) await when(() => !this.isBusy);
    await this.make(change);
  }

  /** Lets the user pick a picture. Until it is ready, nothing is published without it. */
  async pick(size: PictureSize): Promise<File | null> {
    const file = await platform.phone.pickImage();
    if (!file) return null;
    const picture = resizePicture(file, size);
    await this.makeInTurn(() => picture);
    return picture;
  }
}

async function resizePicture(file: File, size: PictureSize): Promise<File | null> {
  try {
    return await platform.phone.fitImage(file, size);
  } catch (error) {
    showFailure(tr('profile_note'), pictureErrorText(error));
    return null;
  }
}

export function confirmDelete(title: TranslationKey, question: TranslationKey): Promise<boolean> {
  return confirm({ title: tr(title), text: tr(question), action: tr('delete') });
}

/** Tells what became of a change, and returns whether it was done. */
export function showOutcome(
  outcome: Outcome,
  done: TranslationKey | null,
): outcome is Extract<Outcome, { status: 'done' }> {
  const isDone = outcome.status === 'done';
  if (!isDone) showFailure(tr('profile_note'), failureText(outcome));
  else if (done) showNotice(tr('profile_note'), tr(done));
  return isDone;
}

/** For those who look at the profile now. */
export function notifyViewers(part: ProfilePart): void {
  profileChanges.emit({ nameId: ownMember()?.nameId ?? 0, part });
}
