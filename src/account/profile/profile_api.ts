import type { TranslationKey } from '../../i18n/translations';
import { model } from '../../model/model';
import { messageMediaUrl } from '../../remote/endpoints';
import { getForm, postForm } from '../../remote/form_api';
import { LaggingList, type LaggingValue } from '../../remote/lagging_value';
import { isAccepted, type Outcome, outcomeOf } from '../../remote/outcome';
import { UPLOAD_TIMEOUT_MS, uploadProfilePicture } from '../../remote/photo_upload';
import { refusalCode } from '../../remote/refusal';
import { ownMember, ownWrittenName } from '../../session/own_member';
import {
  integerOf,
  integerOrNull,
  isJsonObject,
  type JsonObject,
  objectOf,
  pickText,
} from '../../text/lenient_json';
import { pick, pickBoolean, pickCount, pickObjects } from './pick';
import {
  cleanId,
  type Photo,
  type Post,
  type PostKind,
  type Profile,
  type ProfileComment,
  readComment,
  readPost,
} from './profile_records';

type Fields = Readonly<Record<string, string>>;

/** Returns the id of the user's own profile; "" if they have none. */
function ownProfileId(): string {
  const own = ownMember();
  return cleanId(own?.nameId) || cleanId(model.ownNameId);
}

/** Whether the user can edit their profile. This requires a protected name and its password. */
export const canEditProfile = () => model.namePassword.trim() !== '' && ownProfileId() !== '';

export function callProfileApi(action: string, fields: Fields): Promise<unknown> {
  // Use a long timeout for additions. Trying again would add the item twice, so it is better to wait for
  // the first reply.
  const timeoutMs = action.endsWith('_add') ? UPLOAD_TIMEOUT_MS : undefined;
  return postForm('profile_api.php', { action, ...fields }, timeoutMs);
}

const LIST_KEYS = { story: 'stories data items rows', moment: 'moments data items rows' };

/** Returns the moments or stories of a profile. */
export function postsOf(kind: PostKind, profile: LaggingValue<Profile>) {
  const wasLiked = (id: string) => posts.value.some((post) => post.id === id && post.isLiked);
  const read = (map: JsonObject) => {
    const post = readPost(kind, map, wasLiked);
    return kind === 'story' && post.picture === '' ? [] : post;
  };
  const posts: LaggingList<Post> = new LaggingList(`${kind} of ${profile.subject}`, () => {
    const request = callProfileApi(`${kind}_list`, { id: profile.value.id, hdd: model.installId });
    return fetchList(request, LIST_KEYS[kind], read);
  }, []);
  return posts;
}

/**
 * Returns the photos of a profile. The server sends them with the profile, so loading them reloads the
 * profile.
 */
export function photosOf(profile: LaggingValue<Profile>) {
  const load = async () => {
    const loaded = await profile.load();
    if (!loaded) return null;
    // If the reply has no photo list, photos that were loaded before are kept, but the avatar from the
    // room is removed.
    return loaded.photos ?? (photos.isLoaded ? undefined : []);
  };
  const photos: LaggingList<Photo> = new LaggingList(
    `photos of ${profile.subject}`,
    load,
    profile.value.photos ?? [],
  );
  return photos;
}

/** Likes the profile or removes the like. The reply contains the new number of `likes`. */
export function likeProfile(profileId: string, isLiked: boolean): Promise<Outcome> {
  const script = isLiked ? 'SetProfLike.php' : 'SetProfUnLike.php';
  const query = { id: profileId, hdd: model.installId, view: ownWrittenName() };
  // The like scripts reply with only the number of likes.
  const reply = getForm(script, query).then((likes) =>
    integerOrNull(likes) === null ? likes : { ok: true, likes },
  );
  return outcomeOf(reply);
}

const LIKED_KEYS = 'liked liked_by_me likedByMe';

/** Likes the post or removes the like. The reply contains the new state. */
export function toggleLike(kind: PostKind, id: string): Promise<Outcome> {
  const fields = { [`${kind}_id`]: id, hdd: model.installId };
  return outcomeOf(callProfileApi(`${kind}_like_toggle`, fields), {
    isDone: (reply) =>
      isAccepted(reply) || (pick(reply, LIKED_KEYS) !== '' && pick(reply, 'status ok') === ''),
  });
}

/** Reads the like status and count from a reply to `toggleLike`. Returns nothing if the reply was lost. */
export function readLikes(reply: JsonObject): Partial<Pick<Post, 'isLiked' | 'likes'>> {
  const likes = pickCount(reply, 'like_count likeCount likes', -1);
  return {
    ...(pick(reply, LIKED_KEYS) && { isLiked: pickBoolean(reply, LIKED_KEYS) }),
    ...(likes >= 0 && { likes }),
  };
}

/**
 * Reports that the user has viewed the story. Resolves with the number of views, or with null if the
 * server didn't send it.
 */
export async function reportView(storyId: string): Promise<number | null> {
  const reply = await callProfileApi('story_view', {
    story_id: storyId,
    hdd: model.installId,
  }).catch(() => null);
  return isJsonObject(reply) ? integerOrNull(reply.views) : null;
}

/** Returns the comments on a moment or story. */
export function commentsOf(kind: PostKind, postId: string) {
  const request = () => callProfileApi(`${kind}_comment_list`, { [`${kind}_id`]: postId });
  return new LaggingList<ProfileComment>(
    `comments of ${kind} ${postId}`,
    () => fetchList(request(), 'comments data items rows', readComment),
    [],
  );
}

export function addComment(
  kind: PostKind,
  postId: string,
  text: string,
  parentId: string,
): Promise<Outcome> {
  const comment = callProfileApi(`${kind}_comment_add`, {
    [`${kind}_id`]: postId,
    by_name_id: ownProfileId(),
    pass: model.namePassword,
    text,
    ...(kind === 'moment' && { image_url: '' }),
    ...(parentId && { parent_id: parentId }),
  });
  return outcomeOf(comment, { fallback: 'comment_failed' });
}

interface OwnChange {
  /** The profile's id. */
  readonly id: string;
  readonly action: string;
  readonly fields?: Fields;
  readonly picture?: Blob | null;
  /** The message to show if the server refuses without a reason. */
  readonly failure: TranslationKey;
}

/** Changes the user's own profile. */
export function changeOwnProfile({ failure, ...request }: OwnChange): Promise<Outcome> {
  return outcomeOf(sendAsOwner(request), { fallback: failure });
}

/** Deletes an item from the user's own profile. If the item no longer exists, this counts as success. */
export function deleteFromOwnProfile({ failure, ...request }: OwnChange): Promise<Outcome> {
  return outcomeOf(sendAsOwner(request), {
    fallback: failure,
    isDone: (reply) => isAccepted(reply) || isMissing(reply),
  });
}

/** Replaces a picture of which a profile has only one, such as the avatar. The reply contains the new URL. */
export function replaceOwnPicture({ failure, ...request }: OwnChange): Promise<Outcome> {
  return outcomeOf(sendAsOwner(request), {
    fallback: failure,
    isDone: (reply) => uploadedPictureUrl(reply) !== '',
  });
}

/** Returns the URL of the uploaded picture. */
export function uploadedPictureUrl(reply: JsonObject): string {
  return messageMediaUrl(pickText(objectOf(reply.file), 'url', 'path'));
}

function sendAsOwner({
  id,
  action,
  fields,
  picture,
}: Omit<OwnChange, 'failure'>): Promise<unknown> {
  const nickname = ownWrittenName();
  const allFields = {
    id,
    pass: model.namePassword,
    hdd: model.installId,
    view: nickname,
    nickname,
    ...fields,
  };
  return picture
    ? uploadProfilePicture({ action, ...allFields }, picture)
    : callProfileApi(action, allFields);
}

/**
 * Requests a list. Resolves with null if the reply is lost or the server refuses, and with undefined if
 * the reply has no list.
 */
async function fetchList<One>(
  request: Promise<unknown>,
  keys: string,
  read: (map: JsonObject) => One | readonly One[],
): Promise<readonly One[] | null | undefined> {
  const reply = await readReply(request);
  if (reply === null || reply === 'refused') return null;
  return pickObjects(reply, keys)?.flatMap(read);
}

/**
 * Resolves with the server's reply, or with null if none arrived. If there is no data, some servers send
 * an empty reply and others an "error". So the request counts as refused only if the status says so,
 * too.
 */
export async function readReply(request: Promise<unknown>): Promise<object | 'refused' | null> {
  const response = await request.catch(() => undefined);
  if (response === undefined) return null;
  const reply = objectOf(response);
  const isRefused = integerOf(reply.statusCode) >= 400 && !isMissing(reply);
  return isRefused ? 'refused' : Object(response ?? {});
}

const isMissing = (reply: JsonObject) => refusalCode(reply).endsWith('_NOT_FOUND');
