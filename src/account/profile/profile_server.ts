import type { TranslationKey } from '../../i18n/translations';
import { model } from '../../model/model';
import { messageMediaAddress } from '../../remote/endpoints';
import { getForm, postForm } from '../../remote/form_api';
import { isAccepted, type Outcome, outcomeOf } from '../../remote/outcome';
import { LONGEST_UPLOAD_MS, uploadProfilePicture } from '../../remote/photo_upload';
import { refusalCode } from '../../remote/refusal';
import { type Told, ToldList } from '../../remote/told';
import { ownMember } from '../../session/own_member';
import { type Data, integerOrNull, isMap, mapOf, pickText } from '../../text/lenient';
import { pick, pickCount, pickMaps, pickTruth } from './pick';
import {
  cleanId,
  type Post,
  type PostKind,
  type Profile,
  type ProfileComment,
  readComment,
  readPost,
} from './records';

type Fields = Readonly<Record<string, string>>;

/** The user's own profile, "" for none. */
function ownProfileId(): string {
  const own = ownMember();
  return cleanId(own?.nameId) || cleanId(model.ownNameId);
}

/** Only the owner of a protected name can write, by its password. */
export const canWrite = () => model.namePassword.trim() !== '' && ownProfileId() !== '';

export function ask(action: string, fields: Fields): Promise<unknown> {
  // A second try would add another one: it is worth waiting for the first.
  const timeoutMs = action.endsWith('_add') ? LONGEST_UPLOAD_MS : undefined;
  return postForm('profile_api.php', { action, ...fields }, timeoutMs);
}

const LISTS = { story: 'stories data items rows', moment: 'moments data items rows' };

/** The moments or stories of somebody. */
export function postsOf(kind: PostKind, profile: Told<Profile>) {
  const wasLiked = (id: string) => posts.now.some((post) => post.id === id && post.isLiked);
  const posts: ToldList<Post> = new ToldList(`${kind} of ${profile.subject}`, async () => {
    const question = ask(`${kind}_list`, { id: profile.now.id, hdd: model.installId });
    const told = (await listIn(question, LISTS[kind]))?.map((map) => readPost(kind, map, wasLiked));
    return told?.filter(({ picture }) => kind === 'moment' || picture !== '') ?? null;
  }, []);
  return posts;
}

/** The photos, which come with their profile: whoever loads them loads it too. */
export function photosWith(profile: Told<Profile>) {
  const ask = async () => (await profile.load())?.photos ?? null;
  return new ToldList(`photos of ${profile.subject}`, ask, profile.now.photos);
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

/** Likes the post, or takes that back: the reply tells which. */
export function toggleLike(kind: PostKind, id: string): Promise<Outcome> {
  const fields = { [`${kind}_id`]: id, hdd: model.installId };
  return outcomeOf(ask(`${kind}_like_toggle`, fields), {
    isDone: (reply) => isAccepted(reply) || (pick(reply, LIKED) !== '' && !isRefused(reply)),
  });
}

/** What the reply to that tells of the likes; nothing where the answer was lost. */
export function likesIn(reply: Data): Partial<Pick<Post, 'isLiked' | 'likes'>> {
  const likes = pickCount(reply, 'like_count likeCount likes', -1);
  return {
    ...(pick(reply, LIKED) && { isLiked: pickTruth(reply, LIKED) }),
    ...(likes >= 0 && { likes }),
  };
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
    const question = ask(`${kind}_comment_list`, { [`${kind}_id`]: postId });
    return (await listIn(question, 'comments data items rows'))?.map(readComment) ?? null;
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
  /** The profile's. */
  readonly id: string;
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
    isDone: (reply) => pictureIn(reply) !== '',
  });
}

/** The address of the picture that was uploaded. */
export function pictureIn(reply: Data): string {
  return messageMediaAddress(pickText(mapOf(reply.file), 'url', 'path'));
}

function askAsOwner({ id, action, fields, picture }: Omit<OwnChange, 'failure'>): Promise<unknown> {
  const nickname = model.ownNickname;
  const all = {
    id,
    pass: model.namePassword,
    hdd: model.installId,
    view: nickname,
    nickname,
    ...fields,
  };
  return picture ? uploadProfilePicture({ action, ...all }, picture) : ask(action, all);
}

/** The maps of the list that a question is answered with, null where the server doesn't tell. */
async function listIn(question: Promise<unknown>, keys: string): Promise<readonly Data[] | null> {
  const answer = await answerTo(question.then((told) => (isBareRefusal(told) ? [] : told)));
  return typeof answer === 'object' && answer ? pickMaps(answer, keys) : null;
}

/**
 * What the server said to a question, null when no answer came. Some say nothing where there is nothing, or
 * that there is no such profile yet. Whoever brings something has not refused, whatever they call it.
 */
export async function answerTo(question: Promise<unknown>): Promise<object | 'refused' | null> {
  const answer = await question.catch(() => undefined);
  if (answer === undefined) return null;
  if (!isRefused(answer) || bringsSomething(answer)) return Object(answer ?? {});
  return refusalCode(mapOf(answer)) === 'PROFILE_NOT_FOUND' ? {} : 'refused';
}

const bringsSomething = (answer: unknown) =>
  Object.values(mapOf(answer)).some((value) => Array.isArray(value) && value.length > 0);

/** Of a list that is empty, some say no more than "error". */
const isBareRefusal = (answer: unknown) =>
  isRefused(answer) && Object.keys(mapOf(answer)).length === 1;

/** Answers to questions need not say that they are good. */
function isRefused(answer: unknown): boolean {
  const reply = mapOf(answer);
  return pick(reply, 'status ok') !== '' && !isAccepted(reply);
}
