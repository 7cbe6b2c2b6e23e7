import type { TranslationKey } from '../../i18n/translations';
import { newMember } from '../../model/members';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import { messageMediaAddress } from '../../remote/endpoints';
import { getForm, postForm } from '../../remote/form_api';
import { isAccepted, type Outcome, outcomeOf } from '../../remote/outcome';
import { LONGEST_UPLOAD_MS, uploadProfilePicture } from '../../remote/photo_upload';
import { refusalCode } from '../../remote/refusal';
import { ownMember } from '../../session/own_member';
import {
  type Data,
  integerOrNull,
  isMap,
  listOf,
  mapOf,
  pickText,
  textOf,
} from '../../text/lenient';
import { pick, pickCount, pickMaps, pickTruth } from './pick';
import {
  cleanId,
  type Post,
  type PostKind,
  PROFILE_FIELDS,
  type Profile,
  type ProfileComment,
  profileOfMember,
  readComment,
  readPost,
  readProfile,
  richness,
} from './records';
import type { Told } from './told';
import { ToldList } from './told_list';

type Fields = Readonly<Record<string, string>>;

/** The user's own profile, "" for none. */
export function ownProfileId(): string {
  const own = ownMember();
  return cleanId(own?.profileId) || cleanId(own?.nameId) || cleanId(model.ownNameId);
}

/** Only the owner of a protected name can write, by its password. */
export const canWrite = () => model.namePassword.trim() !== '' && ownProfileId() !== '';

function ask(action: string, fields: Fields): Promise<unknown> {
  // A second try would add another one: it is worth waiting for the first.
  const timeoutMs = action.endsWith('_add') ? LONGEST_UPLOAD_MS : undefined;
  return postForm('profile_api.php', { action, ...fields }, timeoutMs);
}

interface Sought {
  readonly ids: readonly string[];
  readonly nickname: string;
}

/**
 * The profile as the server tells it most fully, over the newer way or the older one. 'none' is an
 * answer too; without any the server could not be asked.
 */
export async function findProfile({ ids, nickname }: Sought): Promise<Profile | 'none' | null> {
  const isOwn = sameNick(nickname, model.ownNickname);
  const questions = ids.flatMap((id) => {
    const who = whois(id, nickname);
    return [answerTo(ask('get', { ...who, ...(isOwn && { self: '1' }) })), askOlderScripts(who)];
  });
  const answers = await Promise.all(questions);
  const scores = answers.map((answer) => richness(mapOf(answer)));
  const best = scores.indexOf(Math.max(...scores));
  const profile = readProfile(mapOf(answers[best]), ids[Math.floor(best / 2)] ?? '');
  return profile ?? (answers.some(Boolean) ? 'none' : null);
}

/**
 * The user's own profile, to be changed, null when the server doesn't tell. What an answer leaves out stays
 * as it was `known`. Only the newer way counts as told: the older scripts leave out much, and what is taken
 * for empty would be saved so.
 */
export async function findOwnProfile(known: Profile | null): Promise<Profile | null> {
  const who = whois(ownProfileId(), model.ownNickname);
  const answer = await answerTo(ask('get', { ...who, self: '1' }));
  if (!answer) return null;
  const profile = readProfile(mapOf(answer), who.id);
  if (profile) {
    const kept = [...(known?.told ?? [])].filter((field) => !profile.told.has(field));
    const fields = Object.fromEntries(kept.map((field) => [field, known?.[field]]));
    return { ...profile, ...fields, told: new Set([...profile.told, ...kept]) };
  }
  // Of a profile that was there, this only says that the server is in trouble.
  if (known) return null;
  // It can be that from the start, too. What the older scripts still know stays as it is.
  const older = readProfile(mapOf(await askOlderScripts(who)), who.id);
  return older ? { ...older, told: new Set() } : { ...ownLook(), told: new Set(PROFILE_FIELDS) };
}

/** What the room knows of the user. */
export const ownLook = () => profileOfMember(ownMember() ?? newMember(model.ownNameId));

const whois = (id: string, nickname: string) => ({
  id,
  hdd: model.installId,
  view: model.ownNickname,
  nickname,
});

/** Null for a profile that they don't know, which means nothing: they don't know every one. */
async function askOlderScripts(who: Fields & { readonly id: string }): Promise<Data | null> {
  const [profile, photos] = await Promise.all([
    answerTo(getForm('getProfMobs.php', who)),
    answerTo(getForm('getProfImg.php', { id: who.id })),
  ]);
  const { profitems } = mapOf(profile);
  if (listOf(profitems).length === 0) return null;
  return { profitems, profimages: mapOf(photos).profimages };
}

const LISTS = { story: 'stories data items rows', moment: 'moments data items rows' };

/** The moments or stories of somebody whose profile may turn out to have another id. */
export function postsOf(kind: PostKind, nameId: string, profileId: () => string) {
  return new ToldList<Post>(`${kind} ${nameId}`, async () => {
    const answer = await answerTo(ask(`${kind}_list`, { id: profileId(), hdd: model.installId }));
    if (!answer) return null;
    const posts = pickMaps(answer, LISTS[kind]).map((map) => readPost(kind, map));
    return kind === 'story' ? posts.filter(({ picture }) => picture !== '') : posts;
  }, []);
}

/** The photos, which come with their profile: whoever loads them loads it too. */
export function photosWith(profile: Told<Profile>) {
  const { id, photos } = profile.now;
  return new ToldList(`photos ${id}`, async () => (await profile.load())?.photos ?? null, photos);
}

/** The reply has the new number of `likes`. */
export function likeProfile(profileId: string, isLiked: boolean): Promise<Outcome> {
  const script = isLiked ? 'SetProfLike.php' : 'SetProfUnLike.php';
  const query = { id: profileId, hdd: model.installId, view: model.ownNickname };
  // These scripts answer with the bare number.
  const answer = getForm(script, query).then((likes) =>
    integerOrNull(likes) === null ? likes : { ok: true, likes },
  );
  return outcomeOf(answer);
}

const LIKED = 'liked liked_by_me likedByMe';

type Likes = Pick<Post, 'isLiked' | 'likeCount'>;

/** Resolves with what the server says of the post's likes now, null when it says nothing. */
export async function toggleLike(
  kind: PostKind,
  { id, likeCount }: Post,
): Promise<Likes | 'refused' | null> {
  const fields = { [`${kind}_id`]: id, hdd: model.installId };
  const reply = mapOf(await ask(`${kind}_like_toggle`, fields).catch(() => null));
  if (isRefused(reply)) return 'refused';
  if (pick(reply, LIKED) === '') return null;
  const isLiked = pickTruth(reply, LIKED);
  const guess = Math.max(likeCount + (isLiked ? 1 : -1), 0);
  return { isLiked, likeCount: pickCount(reply, 'like_count likeCount likes', guess) };
}

/** Resolves with how many have seen the story, null when the server did not say. */
export async function reportView(storyId: string): Promise<number | null> {
  const reply = await ask('story_view', { story_id: storyId, hdd: model.installId }).catch(
    () => null,
  );
  return isMap(reply) ? integerOrNull(reply.views) : null;
}

/** What people say to a moment or a story. */
export function commentsOf(kind: PostKind, postId: string) {
  return new ToldList<ProfileComment>(`comments of ${kind} ${postId}`, async () => {
    const answer = await answerTo(ask(`${kind}_comment_list`, { [`${kind}_id`]: postId }));
    return answer && pickMaps(answer, 'comments data items rows').map(readComment);
  }, []);
}

export function addComment(
  kind: PostKind,
  postId: string,
  text: string,
  parentId: string,
): Promise<Outcome> {
  const comment = ask(`${kind}_comment_add`, {
    [`${kind}_id`]: postId,
    by_name_id: ownProfileId(),
    pass: model.namePassword,
    text,
    ...(kind === 'moment' && { image_url: '' }),
    ...(parentId && { parent_id: parentId }),
  });
  return outcomeOf(comment, { otherwise: 'comment_failed' });
}

interface OwnChange {
  readonly action: string;
  readonly fields?: Fields;
  readonly picture?: Blob | null;
  /** What is said of a refusal without a reason. */
  readonly failure: TranslationKey;
}

/** Changes the user's own profile. */
export function changeOwn({ failure, ...request }: OwnChange): Promise<Outcome> {
  return outcomeOf(askAsOwner(request), { otherwise: failure });
}

/** Deletes something of theirs: what is gone already is deleted. */
export function deleteOwn({ failure, ...request }: OwnChange): Promise<Outcome> {
  return outcomeOf(askAsOwner(request), {
    otherwise: failure,
    isDone: (reply) => isAccepted(reply) || refusalCode(reply).endsWith('_NOT_FOUND'),
  });
}

/** Replaces a picture of which there is one; the reply says where it is. */
export function replaceOwnPicture({ failure, ...request }: OwnChange): Promise<Outcome> {
  return outcomeOf(askAsOwner(request), {
    otherwise: failure,
    isDone: (reply) => pictureIn(reply) !== '' && !isRefused(reply),
  });
}

/** The address of the picture that was uploaded. */
export function pictureIn(reply: Data): string {
  return messageMediaAddress(pickText(mapOf(reply.file), 'url', 'path'));
}

function askAsOwner({ action, fields, picture }: Omit<OwnChange, 'failure'>): Promise<unknown> {
  const nickname = model.ownNickname;
  const all = {
    id: ownProfileId(),
    pass: model.namePassword,
    hdd: model.installId,
    view: nickname,
    nickname,
    ...fields,
  };
  return picture ? uploadProfilePicture({ action, ...all }, picture) : ask(action, all);
}

/**
 * What the server said to a question, null when it failed. Some say nothing where there is nothing, or
 * that there is no such profile yet.
 */
async function answerTo(question: Promise<unknown>): Promise<object | null> {
  const answer = await question.catch(() => undefined);
  if (answer === undefined) return null;
  if (!isRefused(answer)) return answer ?? {};
  return refusalCode(mapOf(answer)) === 'PROFILE_NOT_FOUND' ? {} : null;
}

/** Answers to questions need not say that they are good. */
function isRefused(answer: unknown): boolean {
  const { ok, status } = mapOf(answer);
  const word = textOf(status).toLowerCase();
  return ok === false || !['', 'ok', 'success'].includes(word);
}
