import { when } from 'mobx';
import { type TranslationKey, tr } from '../../../i18n/translations';
import type { PictureLimits } from '../../../platform/phone';
import { platform } from '../../../platform/platform';
import { failureText, type Outcome } from '../../../remote/outcome';
import { type ProfilePart, profileChanges } from '../../../session/members/profile_changes';
import { ownMember } from '../../../session/own_member';
import { confirm } from '../../../ui/confirm';
import { pendingTasks } from '../../../ui/pending_tasks';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { pictureErrorText } from '../../shared/picture_error';

/** Large enough for a phone's full width: without a cover, the profile shows the photo as wide as the screen. */
const FULL_SIZE = { side: 1920, keepsAnimationAndAlpha: true };
/** Avatars are compressed more than other pictures, because they are also loaded for each line of a chat. */
export const AVATAR_SIZE = { ...FULL_SIZE, quality: 0.75 };
export const COVER_SIZE = { ...FULL_SIZE, quality: 0.9 };
export const PHOTO_SIZE = { ...FULL_SIZE, quality: 0.85 };

/** Runs the user's changes to their own profile one at a time. */
export class OwnChanges {
  get isBusy(): boolean {
    return pendingTasks.has(this);
  }

  /** Does nothing while another change is pending, as after a double tap. */
  run(change: () => Promise<unknown>): Promise<void> {
    return pendingTasks.run(this, change);
  }

  /**
   * Waits for a pending change, then runs this one. For changes that the user has already confirmed in a dialog,
   * and that must not be dropped.
   */
  async runInTurn(change: () => Promise<unknown>): Promise<void> {
    while (this.isBusy) await when(() => !this.isBusy);
    await this.run(change);
  }

  /** Lets the user choose a picture. Blocks other changes until the picture has been resized. */
  async pickPicture(size: PictureLimits): Promise<File | null> {
    const file = await platform.phone.pickImage();
    if (!file) return null;
    const picture = resizePicture(file, size);
    await this.runInTurn(() => picture);
    return picture;
  }
}

async function resizePicture(file: File, size: PictureLimits): Promise<File | null> {
  try {
    return await platform.phone.prepareImage(file, size);
  } catch (error) {
    showFailure(tr('profile_note'), pictureErrorText(error));
    return null;
  }
}

export function confirmDelete(title: TranslationKey, question: TranslationKey): Promise<boolean> {
  return confirm({ title: tr(title), text: tr(question), action: tr('delete'), tone: 'danger' });
}

/** Shows the outcome of a change, and returns whether it succeeded. */
export function showOutcome(
  outcome: Outcome,
  successKey: TranslationKey | null,
): outcome is Extract<Outcome, { status: 'done' }> {
  const isDone = outcome.status === 'done';
  if (!isDone) showFailure(tr('profile_note'), failureText(outcome));
  else if (successKey) showNotice(tr('profile_note'), tr(successKey));
  return isDone;
}

/** Notifies the screens that show the profile which part of it has changed. */
export function notifyViewers(part: ProfilePart): void {
  profileChanges.emit({ nameId: ownMember()?.nameId ?? 0, part });
}
