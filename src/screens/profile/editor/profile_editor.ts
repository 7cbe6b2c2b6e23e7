import { makeObservable, observable, observableRef } from 'mobx';
import { loadableProfile } from '../../../account/profile/loadable_profile';
import {
  canEditProfile,
  changeOwnProfile,
  deleteFromOwnProfile,
  photosOf,
  replaceOwnPicture,
  uploadedPictureUrl,
} from '../../../account/profile/profile_api';
import {
  type Photo,
  type PostKind,
  PROFILE_FIELDS,
  type Profile,
  type ProfileField,
  requestFields,
} from '../../../account/profile/profile_records';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { newMember } from '../../../model/members';
import { model } from '../../../model/model';
import { sleep } from '../../../platform/clock';
import { platform } from '../../../platform/platform';
import { type LaggingList, SERVER_LAG_MS, type Write } from '../../../remote/lagging_value';
import { updateProfile } from '../../../session/members/member_list';
import { ownMember } from '../../../session/own_member';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import {
  AVATAR_SIZE,
  COVER_SIZE,
  confirmDelete,
  notifyViewers,
  OwnChanges,
  PHOTO_SIZE,
  showOutcome,
} from './own_changes';
import { PostsEditor } from './posts_editor';

/**
 * Unsaved changes. For pictures, the only possible change is to remove them: new pictures are uploaded
 * immediately.
 */
type Edits = Partial<Record<ProfileField, string> & { readonly avatar: ''; readonly cover: '' }>;

const PICTURES = ['avatar', 'cover'] as const;
type Picture = (typeof PICTURES)[number];

type Unsaved = Readonly<{ edits: Edits } & Record<PostKind, string>>;

/** The user's own profile in the editor: the server's version with the user's unsaved changes. */
export class ProfileEditor {
  isLoading = true;
  /** The changes that will be saved when the user presses "Save". */
  private edits: Edits = {};
  private readonly changes = new OwnChanges();
  private readonly member = ownMember() ?? newMember(model.ownNameId);
  private readonly stored = loadableProfile(this.member, true);
  readonly photos: LaggingList<Photo> = photosOf(this.stored);
  readonly moment = new PostsEditor('moment', this.stored, this.changes);
  readonly story = new PostsEditor('story', this.stored, this.changes);

  constructor() {
    makeObservable<this, 'edits'>(this, { isLoading: observable, edits: observableRef });
  }

  /** Whether a change is being sent to the server. */
  get isBusy(): boolean {
    return this.changes.isBusy;
  }

  /** Whether the server has sent the profile, or has reported that there is none yet. */
  get isLoaded(): boolean {
    return this.stored.isLoaded;
  }

  get isComplete(): boolean {
    return this.isLoaded && this.moment.posts.isLoaded && this.story.posts.isLoaded;
  }

  /** The profile as it will look after saving. */
  get profile(): Profile {
    return { ...this.stored.value, ...this.edits };
  }

  /**
   * The user's unsaved input; null if there is none. Doesn't include pictures for a new moment or story, because
   * they can't be stored beyond the current page.
   */
  get unsaved(): Unsaved | null {
    const { edits, moment, story } = this;
    // The user was already told that an uploaded background was saved, so it doesn't count as unsaved.
    const { background, ...others } = edits;
    const typed = this.isCoverBackground ? others : edits;
    if (isSaved(this.stored.value, typed) && !moment.isWriting && !story.isWriting) return null;
    return { edits, moment: moment.draft.text, story: story.draft.text };
  }

  restore({ edits = {}, moment = '', story = '' }: Partial<Unsaved>): void {
    this.edits = edits;
    this.moment.write({ text: moment });
    this.story.write({ text: story });
  }

  /**
   * Whether the field's value is known, because the server has sent it (even if it is empty) or the user has
   * entered it.
   */
  knows(field: ProfileField): boolean {
    return this.stored.value.knownFields.has(field) || this.edits[field] !== undefined;
  }

  edit(edits: Edits): void {
    this.edits = { ...this.edits, ...edits };
  }

  changeBackground(background: string): void {
    this.edit({ background, ...(this.isCoverBackground && { cover: '' }) });
  }

  /**
   * Whether one picture is used as both cover and background, as after an upload. It must be removed from both, or
   * it would still be visible.
   */
  private get isCoverBackground(): boolean {
    const { cover, background } = this.profile;
    return cover !== '' && cover === background;
  }

  async load(): Promise<void> {
    this.isLoading = true;
    await this.photos.load();
    await Promise.all([this.moment.posts.load(), this.story.posts.load()]);
    this.isLoading = false;
  }

  save(): Promise<void> {
    return this.changes.run(() => this.saveEdits(this.edits, 'profile_saved'));
  }

  removeAvatar(): Promise<void> {
    return this.changes.runInTurn(() => this.saveEdits({ avatar: '' }, 'profile_avatar_removed'));
  }

  removeCover(): Promise<void> {
    return this.changes.runInTurn(() => {
      const edits = { cover: '', ...(this.isCoverBackground && { background: '' }) } as const;
      if (this.isCoverBackground) this.discardEdits({ background: this.edits.background });
      return this.saveEdits(edits, 'profile_cover_removed');
    });
  }

  /**
   * Sends the edits together with all other known fields, even empty ones. Reloads the profile first, so that
   * changes made in another tab or on another device aren't overwritten.
   */
  private async saveEdits(edits: Edits, successKey: TranslationKey): Promise<void> {
    if (!canEditProfile()) {
      showFailure(tr('profile_note'), tr('profile_needs_name'));
      return;
    }
    if (!(await this.stored.load())) {
      showFailure(tr('profile_not_saved'), tr('profile_load_failed'));
      return;
    }
    const { value: before } = this.stored;
    const { avatar, cover } = edits;
    const knownFields = PROFILE_FIELDS.filter(
      (field) => before.knownFields.has(field) || edits[field] !== undefined,
    );
    const fields = {
      ...requestFields({ ...before, ...edits }, knownFields),
      ...(avatar === '' && { avatar }),
      ...(cover === '' && { cover }),
    };
    const outcome = await this.stored.resolveUnanswered(
      changeOwnProfile({
        id: before.id,
        action: 'profile_edit',
        fields,
        failure: 'profile_not_saved',
      }),
      (now) => isSaved(now, edits),
    );
    const removed = PICTURES.filter((picture) => before[picture] && edits[picture] === '');
    if (!showOutcome(outcome, removed.length > 0 ? null : successKey)) return;
    // The server may have stored something different from what was sent.
    const reloaded = await this.stored.load();
    this.stored.write(replaceStale(before, { ...edits, knownFields: new Set(knownFields) }));
    this.discardEdits(edits);
    this.updateOtherScreens();
    const isStillThere = (now: Profile | null) =>
      removed.some((picture) => now?.[picture] === before[picture]);
    if (removed.length > 0) void this.reportRemoval(isStillThere, reloaded, successKey);
  }

  /**
   * Tells the user that a picture was removed, but only when others no longer see it. Some servers keep the
   * picture, and some still send it for a while.
   */
  private async reportRemoval(
    isStillThere: (now: Profile | null) => boolean,
    reloaded: Profile | null,
    successKey: TranslationKey,
  ): Promise<void> {
    if (isStillThere(reloaded)) {
      await sleep(platform.clock, SERVER_LAG_MS);
      if (isStillThere(await this.stored.load())) {
        this.updateOtherScreens();
        showFailure(tr('profile_note'), tr('profile_picture_kept'));
        return;
      }
    }
    showNotice(tr('profile_note'), tr(successKey));
  }

  changeAvatar(): Promise<void> {
    return this.changePicture('avatar');
  }

  changeCover(): Promise<void> {
    return this.changePicture('cover');
  }

  private async changePicture(kind: Picture): Promise<void> {
    const picture = await this.changes.pickPicture(kind === 'avatar' ? AVATAR_SIZE : COVER_SIZE);
    if (!picture) return;
    await this.changes.runInTurn(async () => {
      const { isLoaded, value: before } = this.stored;
      const { id } = before;
      const failure = `profile_${kind}_failed` as const;
      const outcome = await this.stored.resolveUnanswered(
        replaceOwnPicture({ id, action: `upload_${kind}`, picture, failure }),
        (now) => isLoaded && !['', before[kind]].includes(now[kind]),
      );
      if (!showOutcome(outcome, `profile_${kind}_changed`)) return;
      const address = uploadedPictureUrl(outcome.reply) || this.stored.value[kind];
      // In the room, the new cover also becomes the background of the user's name.
      const look = { avatar: { avatar: address }, cover: { cover: address, background: address } };
      this.stored.write(replaceStale(before, look[kind]));
      this.discardEdits({ [kind]: '' });
      // Some servers use the cover as the background only after the background has been saved, too.
      if (kind === 'cover') this.edit({ background: address });
      this.updateOtherScreens();
    });
  }

  async addPhoto(): Promise<void> {
    const picture = await this.changes.pickPicture(PHOTO_SIZE);
    if (!picture) return;
    await this.changes.runInTurn(async () => {
      const { id } = this.stored.value;
      const failure = 'profile_photo_failed';
      const outcome = await this.photos.add({
        // Name and size identify the picture, because choosing it again creates a new file object.
        draft: `${picture.name} ${picture.size}`,
        item: { picture },
        matches: () => true,
        request: () => changeOwnProfile({ id, action: 'upload_gallery_image', picture, failure }),
      });
      if (showOutcome(outcome, null)) notifyViewers('profile');
    });
  }

  async deletePhoto(idd: string): Promise<void> {
    if (!(await confirmDelete('profile_photo_delete', 'profile_photo_delete_ask'))) return;
    await this.changes.runInTurn(async () => {
      const { id } = this.stored.value;
      const failure = 'profile_photo_delete_failed';
      const request = deleteFromOwnProfile({
        id,
        action: 'image_delete',
        fields: { idd },
        failure,
      });
      if (showOutcome(await this.photos.delete(idd, request), null)) notifyViewers('profile');
    });
  }

  /** Discards edits that have been saved, unless the user has changed them again in the meantime. */
  private discardEdits(saved: Edits): void {
    const remaining = Object.entries(this.edits).filter(
      ([name, value]) => saved[name as keyof Edits] !== value,
    );
    this.edits = Object.fromEntries(remaining);
  }

  /** Shows the change to the user immediately, without waiting until the server sends it to the room. */
  private updateOtherScreens(): void {
    const { avatar, cover, background, status } = this.stored.value;
    const look = { imageUrl: avatar, state: status, back: cover || background };
    updateProfile(this.member.nameId, look);
    notifyViewers('profile');
  }
}

/** Whether the profile already contains the edits. Compares values in the format in which they are sent. */
function isSaved(profile: Profile, edits: Edits): boolean {
  const sent = (one: Profile) =>
    JSON.stringify([requestFields(one, PROFILE_FIELDS), one.avatar, one.cover]);
  return sent({ ...profile, ...edits }) === sent(profile);
}

/**
 * Returns a function that updates a loaded profile: where the server still sends an old value, the saved value
 * replaces it.
 */
function replaceStale(before: Profile, saved: Partial<Profile>): Write<Profile> {
  const names = Object.keys(saved) as (keyof Profile)[];
  return (loaded) => {
    const staleFields = names.filter((name) => loaded[name] === before[name]);
    return { ...loaded, ...Object.fromEntries(staleFields.map((name) => [name, saved[name]])) };
  };
}
