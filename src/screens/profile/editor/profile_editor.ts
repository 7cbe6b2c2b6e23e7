import { makeAutoObservable, observableRef, runInAction, when } from 'mobx';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { newMember } from '../../../model/members';
import { model } from '../../../model/model';
import type { PictureSize } from '../../../platform/phone';
import { platform } from '../../../platform/platform';
import { updateProfile } from '../../../session/members/member_list';
import { type ProfilePart, profileChanges } from '../../../session/members/profile_changes';
import { ownMember } from '../../../session/own_member';
import { repaintMembers } from '../../../session/repaint';
import { confirm } from '../../../ui/confirm';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { underWay } from '../../../ui/under_way';
import {
  type Change,
  canWrite,
  changeOwn,
  findOwnProfile,
  loadPosts,
  type OwnProfile,
  ownProfileId,
  uploadOwn,
} from '../profile_server';
import {
  encodeLines,
  type Facts,
  type Post,
  type PostKind,
  PROFILE_FIELDS,
  type Profile,
  type ProfileField,
  profileOfMember,
} from '../records';

/** What waits for the next press of "Save". An emptied picture has no address to go to. */
interface Edits extends Facts {
  readonly background: string;
  readonly entranceEffect: string;
  readonly avatar: '';
  readonly cover: '';
}

/** What is being written for a new moment or story. */
interface Draft {
  readonly text: string;
  readonly picture: File | null;
}

type Unsaved = Readonly<{ edits: Partial<Edits> } & Record<PostKind, string>>;

/** As sharp as phones show them. The photo beside a name is small everywhere. */
const AVATAR = { side: 480, quality: 0.9, staysMoving: true };
const COVER = { side: 1920, quality: 0.9, staysMoving: true };
const STORY = COVER;
const PHOTO = { side: 1920, quality: 0.85, staysMoving: true };

const NO_DRAFT: Draft = { text: '', picture: null };

const POST_TEXTS = {
  moment: {
    added: 'moment_added',
    failed: 'moment_failed',
    title: 'moment_delete',
    ask: 'moment_delete_ask',
    kept: 'moment_delete_failed',
  },
  story: {
    added: 'story_added',
    failed: 'story_failed',
    title: 'story_delete',
    ask: 'story_delete_ask',
    kept: 'story_delete_failed',
  },
} as const;

/** The user's own profile while it is edited: what the server has, and the edits that lie over it. */
export class ProfileEditor {
  /** The server's answer, or, until it has come, what the room knows. */
  private stored: Profile = profileOfMember(ownMember() ?? newMember(model.ownNameId));
  /** What the server has told of it: the rest is not saved, unless the user writes it. */
  private told: ReadonlySet<ProfileField> = new Set();
  private edits: Partial<Edits> = {};
  /** The server has told the profile, or that there is none yet. */
  isKnown = false;
  /** The lists that it has told. */
  private toldPosts: ReadonlySet<PostKind> = new Set();
  isLoading = true;
  posts: Readonly<Record<PostKind, readonly Post[]>> = { moment: [], story: [] };
  drafts: Readonly<Record<PostKind, Draft>> = { moment: NO_DRAFT, story: NO_DRAFT };

  constructor() {
    makeAutoObservable<this, 'stored' | 'told' | 'edits' | 'toldPosts'>(this, {
      stored: observableRef,
      told: observableRef,
      edits: observableRef,
      toldPosts: observableRef,
      posts: observableRef,
      drafts: observableRef,
    });
  }

  /** Something is on its way to the server. */
  get isBusy(): boolean {
    return underWay.has(this);
  }

  /** The profile as it will be once it is saved. */
  get profile(): Profile {
    const { avatar = this.stored.avatar, cover = this.stored.cover, ...fields } = this.edits;
    return { ...withFields(this.stored, fields), avatar, cover };
  }

  /** A picture for a new moment or story can't be kept longer than the page. */
  get unsaved(): Unsaved | null {
    const { edits, drafts } = this;
    const isEdited = JSON.stringify(this.profile) !== JSON.stringify(this.stored);
    const isWriting = Object.values(drafts).some(({ text, picture }) => text.trim() || picture);
    if (!isEdited && !isWriting) return null;
    return { edits, moment: drafts.moment.text, story: drafts.story.text };
  }

  bringBack({ edits = {}, moment = '', story = '' }: Partial<Unsaved>): void {
    this.edits = edits;
    this.editDraft('moment', { text: moment });
    this.editDraft('story', { text: story });
  }

  /** Whether the server has told the field, be it as empty, or the user has written it. */
  knows(field: ProfileField): boolean {
    return this.told.has(field) || this.edits[field] !== undefined;
  }

  get isComplete(): boolean {
    return this.isKnown && this.hasPosts('moment') && this.hasPosts('story');
  }

  hasPosts(kind: PostKind): boolean {
    return this.toldPosts.has(kind);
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
    await Promise.all([this.loadPosts('moment'), this.loadPosts('story')]);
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
    await this.whileBusy(async () => {
      const { edits, profile } = this;
      const known = PROFILE_FIELDS.filter((field) => this.knows(field));
      const { avatar, cover } = edits;
      const change = await changeOwn('profile_edit', ownProfileId(), {
        ...formOf(profile, known),
        ...(avatar === '' && { avatar }),
        ...(cover === '' && { cover }),
      });
      if (!told(change, 'profile_saved', 'profile_not_saved')) return;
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
    const address = await this.upload('upload_avatar', picture, 'profile_avatar_failed');
    if (!address) return;
    const { avatar: _, ...edits } = this.edits;
    this.edits = edits;
    this.stored = { ...this.stored, avatar: address };
    this.showInRoom();
    tell('profile_avatar_changed');
  }

  /** The new cover lies behind the name in the room too. */
  async changeCover(): Promise<void> {
    const address = await this.upload('upload_cover', await pick(COVER), 'profile_cover_failed');
    if (!address) return;
    const { cover: _, background: __, ...edits } = this.edits;
    this.edits = edits;
    this.stored = { ...this.stored, cover: address, background: address };
    this.showInRoom();
    tell('profile_cover_changed');
  }

  async addPhoto(): Promise<void> {
    const picture = await pick(PHOTO);
    if (!picture) return;
    await this.inTurn(async () => {
      const change = await changeOwn('upload_gallery_image', ownProfileId(), {}, picture);
      if (!told(change, null, 'profile_photo_failed')) return;
      await this.loadProfile();
      this.tellViewers('profile');
    });
  }

  async deletePhoto(id: string): Promise<void> {
    if (!(await isSure('profile_photo_delete', 'profile_photo_delete_ask'))) return;
    await this.inTurn(async () => {
      const change = await changeOwn('image_delete', ownProfileId(), { idd: id });
      if (!told(change, null, 'profile_photo_delete_failed')) return;
      const photos = this.stored.photos.filter((photo) => photo.id !== id);
      this.stored = { ...this.stored, photos };
      this.tellViewers('profile');
    });
  }

  editDraft(kind: PostKind, draft: Partial<Draft>): void {
    this.drafts = { ...this.drafts, [kind]: { ...this.drafts[kind], ...draft } };
  }

  async pickFor(kind: PostKind): Promise<void> {
    const picture = await pick(kind === 'story' ? STORY : PHOTO);
    if (picture) this.editDraft(kind, { picture });
  }

  async publish(kind: PostKind): Promise<void> {
    const { picture, text: typed } = this.drafts[kind];
    const text = typed.trim();
    if (!picture && (kind === 'story' || text === '')) {
      showFailure(tr('profile_note'), tr(kind === 'story' ? 'story_empty' : 'moment_empty'));
      return;
    }
    await this.whileBusy(async () => {
      const change = await changeOwn(
        picture ? `${kind}_add_with_file` : 'moment_add',
        ownProfileId(),
        kind === 'story' ? { caption: text } : { text },
        picture ?? undefined,
      );
      if (!told(change, POST_TEXTS[kind].added, POST_TEXTS[kind].failed)) return;
      this.drafts = { ...this.drafts, [kind]: NO_DRAFT };
      await this.loadPosts(kind);
      this.tellViewers('posts');
    });
  }

  async deletePost(kind: PostKind, id: string): Promise<void> {
    const { title, ask, kept } = POST_TEXTS[kind];
    if (!(await isSure(title, ask))) return;
    await this.inTurn(async () => {
      const change = await changeOwn(`${kind}_delete`, ownProfileId(), { [`${kind}_id`]: id });
      if (!told(change, null, kept)) return;
      const rest = this.posts[kind].filter((post) => post.id !== id);
      this.posts = { ...this.posts, [kind]: rest };
      this.tellViewers('posts');
    });
  }

  private async loadProfile(): Promise<void> {
    const found = await findOwnProfile();
    if (found) runInAction(() => this.adopt(found));
  }

  private adopt(found: OwnProfile | 'none'): void {
    this.isKnown = true;
    if (found === 'none') {
      this.told = new Set(PROFILE_FIELDS);
      return;
    }
    // What this answer leaves out stays as an earlier one had it.
    const before = { ...this.stored.facts, ...this.stored };
    const kept = [...this.told].filter((field) => !found.told.has(field));
    const fields = Object.fromEntries(kept.map((field) => [field, before[field]]));
    this.stored = withFields(found.profile, fields);
    this.told = new Set([...found.told, ...kept]);
  }

  private async loadPosts(kind: PostKind): Promise<void> {
    const posts = await loadPosts(kind, ownProfileId());
    if (!posts) return;
    runInAction(() => {
      this.posts = { ...this.posts, [kind]: posts };
      this.toldPosts = new Set([...this.toldPosts, kind]);
    });
  }

  private async upload(
    action: 'upload_avatar' | 'upload_cover',
    picture: File | null,
    failure: TranslationKey,
  ): Promise<string> {
    if (!picture) return '';
    let address = '';
    await this.inTurn(async () => {
      const answer = await uploadOwn(action, ownProfileId(), picture);
      if ('address' in answer) address = answer.address;
      else showFailure(tr('profile_note'), answer.reason || tr(failure));
    });
    return address;
  }

  /** One change at a time, also when a button is pressed twice. */
  private whileBusy(work: () => Promise<void>): Promise<void> {
    return underWay.run(this, work);
  }

  /** For what the user has already chosen in a dialog: it waits rather than being dropped. */
  private async inTurn(work: () => Promise<void>): Promise<void> {
    while (this.isBusy) await when(() => !this.isBusy);
    await this.whileBusy(work);
  }

  /** The room learns it from the server too, the user sees it at once. */
  private showInRoom(): void {
    const { avatar, cover, background, facts } = this.stored;
    const nameId = ownMember()?.nameId ?? 0;
    const look = { imageUrl: avatar, state: facts.status, back: cover || background };
    updateProfile(nameId, look);
    repaintMembers();
    this.tellViewers('profile');
  }

  private tellViewers(part: ProfilePart): void {
    profileChanges.tell({ nameId: ownMember()?.nameId ?? 0, part });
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

async function pick(size: PictureSize): Promise<File | null> {
  try {
    return await platform.phone.pickImage(size);
  } catch (error) {
    console.debug('[Picture]', error);
    showFailure(tr('profile_note'), tr('picture_unreadable'));
    return null;
  }
}

function isSure(title: TranslationKey, question: TranslationKey): Promise<boolean> {
  return confirm({ title: tr(title), text: tr(question), action: tr('delete') });
}

/** Tells what became of a change, and returns whether it was done. */
function told(change: Change, done: TranslationKey | null, failure: TranslationKey): boolean {
  if (!change.isDone) showFailure(tr('profile_note'), change.reason || tr(failure));
  else if (done) tell(done);
  return change.isDone;
}

function tell(message: TranslationKey): void {
  showNotice(tr('profile_note'), tr(message));
}
