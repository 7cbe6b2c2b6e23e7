import { makeObservable, observable, observableRef } from 'mobx';
import {
  canWrite,
  changeOwn,
  deleteOwn,
  findOwnProfile,
  ownLook,
  photosWith,
  pictureIn,
  replaceOwnPicture,
} from '../../../account/profile/profile_server';
import {
  type Photo,
  type PostKind,
  PROFILE_FIELDS,
  type Profile,
  type ProfileField,
  sentFields,
} from '../../../account/profile/records';
import { inPlaceOf, Told } from '../../../account/profile/told';
import type { ToldList } from '../../../account/profile/told_list';
import { tr } from '../../../i18n/translations';
import { settle } from '../../../remote/outcome';
import { updateProfile } from '../../../session/members/member_list';
import { ownMember } from '../../../session/own_member';
import { showFailure } from '../../../ui/snack_bars';
import {
  AVATAR,
  COVER,
  isSure,
  OwnChanges,
  PHOTO,
  pick,
  tellOutcome,
  tellViewers,
} from './own_changes';
import { PostsEditor } from './posts_editor';

/** What waits for the next press of "Save". An emptied picture has no address to go to. */
type Edits = Partial<Record<ProfileField, string> & { readonly avatar: ''; readonly cover: '' }>;

type Unsaved = Readonly<{ edits: Edits } & Record<PostKind, string>>;

/** The user's own profile while it is edited: what the server has, and the edits that lie over it. */
export class ProfileEditor {
  readonly photos: ToldList<Photo>;
  isLoading = true;
  /** Until the server has told it, what the room knows. */
  private readonly stored: Told<Profile>;
  private edits: Edits = {};
  private readonly changes = new OwnChanges();
  readonly moment = new PostsEditor('moment', this.changes);
  readonly story = new PostsEditor('story', this.changes);

  constructor() {
    const look = ownLook();
    const ask = () => findOwnProfile(this.isKnown ? this.stored.now : null);
    this.stored = new Told(`profile ${look.id}`, ask, look);
    this.photos = photosWith(this.stored);
    makeObservable<this, 'edits'>(this, { isLoading: observable, edits: observableRef });
  }

  /** Something is on its way to the server. */
  get isBusy(): boolean {
    return this.changes.isBusy;
  }

  /** The server has told the profile, or that there is none yet. */
  get isKnown(): boolean {
    return this.stored.isKnown;
  }

  get isComplete(): boolean {
    return this.isKnown && this.moment.posts.isKnown && this.story.posts.isKnown;
  }

  /** The profile as it will be once it is saved. */
  get profile(): Profile {
    return { ...this.stored.now, ...this.edits };
  }

  /** A picture for a new moment or story can't be kept longer than the page. */
  get unsaved(): Unsaved | null {
    const { edits, moment, story } = this;
    if (isSaved(this.stored.now, edits) && !moment.isWriting && !story.isWriting) return null;
    return { edits, moment: moment.draft.text, story: story.draft.text };
  }

  bringBack({ edits = {}, moment = '', story = '' }: Partial<Unsaved>): void {
    this.edits = edits;
    this.moment.write({ text: moment });
    this.story.write({ text: story });
  }

  /** Whether the server has told the field, be it as empty, or the user has written it. */
  knows(field: ProfileField): boolean {
    return this.stored.now.told.has(field) || this.edits[field] !== undefined;
  }

  edit(edits: Edits): void {
    this.edits = { ...this.edits, ...edits };
  }

  changeBackground(background: string): void {
    this.edit({ background, ...(this.hasOneCover && { cover: '' }) });
  }

  removeCover(): void {
    this.edit({ cover: '', ...(this.hasOneCover && { background: '' }) });
  }

  /** An uploaded picture is cover and background at once: taken from one place only, it would still show. */
  private get hasOneCover(): boolean {
    const { cover, background } = this.profile;
    return cover !== '' && cover === background;
  }

  async load(): Promise<void> {
    this.isLoading = true;
    await this.photos.load();
    await Promise.all([this.moment.posts.load(), this.story.posts.load()]);
    this.isLoading = false;
  }

  /** Sends all that is known, also what is empty. */
  async save(): Promise<void> {
    if (!canWrite()) {
      showFailure(tr('profile_note'), tr('profile_needs_name'));
      return;
    }
    if (!this.isKnown) {
      showFailure(tr('profile_not_saved'), tr('profile_load_failed'));
      return;
    }
    await this.changes.make(async () => {
      const { edits, profile } = this;
      const { now: before } = this.stored;
      const { avatar, cover } = edits;
      const known = PROFILE_FIELDS.filter((field) => this.knows(field));
      const fields = {
        ...sentFields(profile, known),
        ...(avatar === '' && { avatar }),
        ...(cover === '' && { cover }),
      };
      const outcome = await settle(
        changeOwn({ action: 'profile_edit', fields, failure: 'profile_not_saved' }),
        () => this.stored.load(),
        (now) => isSaved(now, edits),
      );
      if (!tellOutcome(outcome, 'profile_saved')) return;
      this.take({ ...edits, told: new Set(known) }, before, edits);
      // The server may keep it otherwise than it was sent.
      await this.stored.load();
      this.showInRoom();
    });
  }

  changeAvatar(): Promise<void> {
    return this.changePicture('avatar');
  }

  changeCover(): Promise<void> {
    return this.changePicture('cover');
  }

  private async changePicture(kind: 'avatar' | 'cover'): Promise<void> {
    const picture = await pick(kind === 'avatar' ? AVATAR : COVER);
    if (!picture) return;
    await this.changes.makeInTurn(async () => {
      const { isKnown, now: before } = this.stored;
      const outcome = await settle(
        replaceOwnPicture({ action: `upload_${kind}`, picture, failure: `profile_${kind}_failed` }),
        () => this.stored.load(),
        (now) => isKnown && !['', before[kind]].includes(now[kind]),
      );
      if (!tellOutcome(outcome, `profile_${kind}_changed`)) return;
      const address = pictureIn(outcome.reply) || this.stored.now[kind];
      // The new cover lies behind the name in the room too.
      const look = { avatar: { avatar: address }, cover: { cover: address, background: address } };
      this.take(look[kind], before, this.edits);
      this.showInRoom();
    });
  }

  async addPhoto(): Promise<void> {
    const picture = await pick(PHOTO);
    if (!picture) return;
    await this.changes.makeInTurn(async () => {
      const failure = 'profile_photo_failed';
      const outcome = await this.photos.add({
        // Picked again, it is another file.
        draft: `${picture.name} ${picture.size}`,
        item: { picture },
        isIt: () => true,
        request: () => changeOwn({ action: 'upload_gallery_image', picture, failure }),
      });
      if (tellOutcome(outcome, null)) tellViewers('profile');
    });
  }

  async deletePhoto(id: string): Promise<void> {
    if (!(await isSure('profile_photo_delete', 'profile_photo_delete_ask'))) return;
    await this.changes.makeInTurn(async () => {
      const failure = 'profile_photo_delete_failed';
      const request = deleteOwn({ action: 'image_delete', fields: { idd: id }, failure });
      if (tellOutcome(await this.photos.delete(id, request), null)) tellViewers('profile');
    });
  }

  /** Shows what was saved in place of what was there. Edits that are settled by it wait no longer. */
  private take(saved: Partial<Profile>, before: Profile, settled: Edits): void {
    this.stored.write(inPlaceOf(before, saved));
    const waiting = Object.entries(this.edits).filter(
      ([name, value]) => !(name in saved) || settled[name as keyof Edits] !== value,
    );
    this.edits = Object.fromEntries(waiting);
  }

  /** The room learns it from the server too, the user sees it at once. */
  private showInRoom(): void {
    const { avatar, cover, background, status } = this.stored.now;
    const nameId = ownMember()?.nameId ?? 0;
    const look = { imageUrl: avatar, state: status, back: cover || background };
    updateProfile(nameId, look);
    tellViewers('profile');
  }
}

/** Whether the profile has the edits, with texts as they are sent. */
function isSaved(profile: Profile, edits: Edits): boolean {
  const sent = (one: Profile) =>
    JSON.stringify([sentFields(one, PROFILE_FIELDS), one.avatar, one.cover]);
  return sent({ ...profile, ...edits }) === sent(profile);
}
