import { makeAutoObservable, observableRef } from 'mobx';
import { Additions } from '../../../account/profile/additions';
import { Answers } from '../../../account/profile/answers';
import {
  canWrite,
  changeOwn,
  deleteOwn,
  findOwnProfile,
  type OwnProfile,
  pictureIn,
  replaceOwnPicture,
} from '../../../account/profile/profile_server';
import {
  encodeLines,
  type Facts,
  type PostKind,
  PROFILE_FIELDS,
  type Profile,
  type ProfileField,
  profileOfMember,
} from '../../../account/profile/records';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { newMember } from '../../../model/members';
import { model } from '../../../model/model';
import { settle } from '../../../remote/outcome';
import { updateProfile } from '../../../session/members/member_list';
import { ownMember } from '../../../session/own_member';
import { repaintMembers } from '../../../session/repaint';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { AVATAR, COVER, isSure, OwnChanges, PHOTO, pick, tellViewers, told } from './own_changes';
import { PostsEditor } from './posts_editor';

/** What waits for the next press of "Save". An emptied picture has no address to go to. */
interface Edits extends Facts {
  readonly background: string;
  readonly entranceEffect: string;
  readonly avatar: '';
  readonly cover: '';
}

type Unsaved = Readonly<{ edits: Partial<Edits> } & Record<PostKind, string>>;

/** The user's own profile while it is edited: what the server has, and the edits that lie over it. */
export class ProfileEditor {
  /** The server's answer, or, until it has come, what the room knows. */
  private stored: Profile = profileOfMember(ownMember() ?? newMember(model.ownNameId));
  /** What the server has told of it: the rest is not saved, unless the user writes it. */
  private told: ReadonlySet<ProfileField> = new Set();
  private edits: Partial<Edits> = {};
  /** The server has told the profile, or that there is none yet. */
  isKnown = false;
  isLoading = true;
  private readonly changes = new OwnChanges();
  private readonly answers = new Answers<OwnProfile | 'none'>((found) => this.adopt(found));
  private readonly photos = new Additions(async () => (await this.loadProfile())?.photos ?? null);
  readonly moment = new PostsEditor('moment', this.changes);
  readonly story = new PostsEditor('story', this.changes);

  constructor() {
    makeAutoObservable<this, 'stored' | 'told' | 'edits' | 'changes' | 'answers' | 'photos'>(this, {
      stored: observableRef,
      told: observableRef,
      edits: observableRef,
      changes: false,
      answers: false,
      photos: false,
      moment: false,
      story: false,
    });
  }

  /** Something is on its way to the server. */
  get isBusy(): boolean {
    return this.changes.isBusy;
  }

  /** The profile as it will be once it is saved. */
  get profile(): Profile {
    return withEdits(this.stored, this.edits);
  }

  /** A picture for a new moment or story can't be kept longer than the page. */
  get unsaved(): Unsaved | null {
    const { edits, moment, story } = this;
    if (isSaved(this.stored, edits) && !moment.isWriting && !story.isWriting) return null;
    return { edits, moment: moment.draft.text, story: story.draft.text };
  }

  bringBack({ edits = {}, moment = '', story = '' }: Partial<Unsaved>): void {
    this.edits = edits;
    this.moment.write({ text: moment });
    this.story.write({ text: story });
  }

  /** Whether the server has told the field, be it as empty, or the user has written it. */
  knows(field: ProfileField): boolean {
    return this.told.has(field) || this.edits[field] !== undefined;
  }

  get isComplete(): boolean {
    return this.isKnown && this.moment.isKnown && this.story.isKnown;
  }

  edit(edits: Partial<Edits>): void {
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
    await this.loadProfile();
    await Promise.all([this.moment.load(), this.story.load()]);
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
      const known = PROFILE_FIELDS.filter((field) => this.knows(field));
      const { avatar, cover } = edits;
      const request = changeOwn({
        action: 'profile_edit',
        fields: {
          ...formOf(profile, known),
          ...(avatar === '' && { avatar }),
          ...(cover === '' && { cover }),
        },
        failure: 'profile_not_saved',
      });
      const outcome = await settle(
        request,
        () => this.loadProfile(),
        (now) => isSaved(now, edits),
      );
      if (!told(outcome, 'profile_saved')) return;
      this.stored = profile;
      this.told = new Set(known);
      // Whatever was typed meanwhile still waits.
      const later = Object.entries(this.edits).filter(
        ([name, value]) => edits[name as keyof Edits] !== value,
      );
      this.edits = Object.fromEntries(later);
      // The server may keep it otherwise than it was sent.
      await this.loadProfile();
      this.showInRoom();
    });
  }

  async changeAvatar(): Promise<void> {
    const picture = await pick(AVATAR);
    const address = await this.replace('avatar', picture, 'profile_avatar_failed');
    if (!address) return;
    const { avatar: _, ...edits } = this.edits;
    this.edits = edits;
    this.stored = { ...this.stored, avatar: address };
    this.showInRoom();
    showNotice(tr('profile_note'), tr('profile_avatar_changed'));
  }

  /** The new cover lies behind the name in the room too. */
  async changeCover(): Promise<void> {
    const address = await this.replace('cover', await pick(COVER), 'profile_cover_failed');
    if (!address) return;
    const { cover: _, background: __, ...edits } = this.edits;
    this.edits = edits;
    this.stored = { ...this.stored, cover: address, background: address };
    this.showInRoom();
    showNotice(tr('profile_note'), tr('profile_cover_changed'));
  }

  async addPhoto(): Promise<void> {
    const picture = await pick(PHOTO);
    if (!picture) return;
    await this.changes.makeInTurn(async () => {
      const failure = 'profile_photo_failed';
      const outcome = await this.photos.add({
        // Picked again, it is another file.
        draft: `${picture.name} ${picture.size}`,
        known: this.isKnown ? this.stored.photos : null,
        isIt: () => true,
        request: () => changeOwn({ action: 'upload_gallery_image', picture, failure }),
      });
      if (!told(outcome, null)) return;
      const isShown = await this.loadProfile();
      if (!isShown) showNotice(tr('profile_note'), tr('profile_photo_added'));
      tellViewers('profile');
    });
  }

  async deletePhoto(id: string): Promise<void> {
    if (!(await isSure('profile_photo_delete', 'profile_photo_delete_ask'))) return;
    await this.changes.makeInTurn(async () => {
      const failure = 'profile_photo_delete_failed';
      const outcome = await settle(
        deleteOwn({ action: 'image_delete', fields: { idd: id }, failure }),
        () => this.loadProfile(),
        (now) => now.photos.every((photo) => photo.id !== id),
      );
      if (!told(outcome, null)) return;
      const photos = this.stored.photos.filter((photo) => photo.id !== id);
      this.stored = { ...this.stored, photos };
      tellViewers('profile');
    });
  }

  /** Resolves with the profile as it is now, null where the server doesn't tell. */
  private async loadProfile(): Promise<Profile | null> {
    return (await this.answers.to(findOwnProfile())) && this.stored;
  }

  private adopt(found: OwnProfile | 'none'): void {
    const wasKnown = this.isKnown;
    this.isKnown = true;
    if (found === 'none') {
      // Of a profile that was there, it only says that the server is in trouble.
      if (!wasKnown) this.told = new Set(PROFILE_FIELDS);
      return;
    }
    // What this answer leaves out stays as an earlier one had it.
    const before = { ...this.stored.facts, ...this.stored };
    const kept = [...this.told].filter((field) => !found.told.has(field));
    const fields = Object.fromEntries(kept.map((field) => [field, before[field]]));
    this.stored = withFields(found.profile, fields);
    this.told = new Set([...found.told, ...kept]);
  }

  /** Resolves with the address of the new picture, "" for none. */
  private async replace(
    kind: 'avatar' | 'cover',
    picture: File | null,
    failure: TranslationKey,
  ): Promise<string> {
    if (!picture) return '';
    let address = '';
    await this.changes.makeInTurn(async () => {
      const { isKnown, stored } = this;
      const outcome = await settle(
        replaceOwnPicture({ action: `upload_${kind}`, picture, failure }),
        () => this.loadProfile(),
        (now) => isKnown && !['', stored[kind]].includes(now[kind]),
      );
      if (told(outcome, null)) address = pictureIn(outcome.reply) || this.stored[kind];
    });
    return address;
  }

  /** The room learns it from the server too, the user sees it at once. */
  private showInRoom(): void {
    const { avatar, cover, background, facts } = this.stored;
    const nameId = ownMember()?.nameId ?? 0;
    const look = { imageUrl: avatar, state: facts.status, back: cover || background };
    updateProfile(nameId, look);
    repaintMembers();
    tellViewers('profile');
  }
}

/** By the names under which they are saved. */
const SENT = {
  status: 'state',
  gender: 'prof_06',
  birth: 'prof_07',
  country: 'prof_08',
  residence: 'prof_09',
  marital: 'prof_10',
  job: 'prof_11',
  about: 'prof_12',
  background: 'back',
  entranceEffect: 'entry_fx',
} as const satisfies Record<ProfileField, string>;

function formOf(
  { facts, background, entranceEffect }: Profile,
  known: readonly ProfileField[],
): Record<string, string> {
  const values = { ...facts, about: encodeLines(facts.about), background, entranceEffect };
  return Object.fromEntries(known.map((field) => [SENT[field], values[field].trim()]));
}

/** Whether the profile has the edits, with texts as they are sent. */
function isSaved(profile: Profile, edits: Partial<Edits>): boolean {
  const sent = (one: Profile) =>
    JSON.stringify([formOf(one, PROFILE_FIELDS), one.avatar, one.cover]);
  return sent(withEdits(profile, edits)) === sent(profile);
}

function withEdits(profile: Profile, { avatar, cover, ...fields }: Partial<Edits>): Profile {
  return {
    ...withFields(profile, fields),
    avatar: avatar ?? profile.avatar,
    cover: cover ?? profile.cover,
  };
}

function withFields(
  profile: Profile,
  {
    background = profile.background,
    entranceEffect = profile.entranceEffect,
    ...facts
  }: Partial<Record<ProfileField, string>>,
): Profile {
  return { ...profile, background, entranceEffect, facts: { ...profile.facts, ...facts } };
}
