import { makeObservable, observable, observableRef } from 'mobx';
import { loadableProfile } from '../../account/profile/loadable_profile';
import { pickCount } from '../../account/profile/pick';
import {
  addComment,
  likeProfile,
  photosOf,
  postsOf,
  readLikes,
  reportView,
  toggleLike,
} from '../../account/profile/profile_api';
import {
  encodeLines,
  type Photo,
  type Post,
  type PostKind,
  type Profile,
  type ProfileComment,
  readComment,
} from '../../account/profile/profile_records';
import { tr } from '../../i18n/translations';
import { type Member, newMember } from '../../model/members';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import type { Timer } from '../../platform/clock';
import { platform } from '../../platform/platform';
import {
  type AdditionOutcome,
  hasServerId,
  type LaggingList,
  type LaggingValue,
  SERVER_LAG_MS,
  type Write,
} from '../../remote/lagging_value';
import { type ProfilePart, profileChanges } from '../../session/members/profile_changes';
import { isOwnMember, ownMember } from '../../session/own_member';
import { showFailure } from '../../ui/snack_bars';

/** Changes often arrive in bursts. The delay combines them into one reload. */
const RELOAD_DELAY_MS = 350;

interface NewComment {
  readonly kind: PostKind;
  readonly postId: string;
  readonly comments: LaggingList<ProfileComment>;
  readonly text: string;
  readonly answered: ProfileComment | null;
}

/** The profile of a member, for the profile screen. Starts with what the room already knows about the member. */
export class ProfileViewer {
  readonly photos: LaggingList<Photo>;
  readonly posts: Readonly<Record<PostKind, LaggingList<Post>>>;
  isLoading = true;
  private readonly member: Member;
  private readonly profileState: LaggingValue<Profile>;
  /** The user's like, or its removal, until the server has replied. */
  private pendingLike: Write<Profile> | null = null;
  /** Posts with a pending like. A second tap is ignored, because it would undo the first one. */
  private readonly pendingPostLikes = new Set<string>();
  private scheduledReload: { timers: readonly Timer[]; part: ProfilePart } | null = null;

  constructor(readonly nameId: number) {
    this.member = model.room.members.find(nameId) ?? newMember(nameId);
    this.profileState = loadableProfile(this.member);
    this.photos = photosOf(this.profileState);
    this.posts = {
      story: postsOf('story', this.profileState),
      moment: postsOf('moment', this.profileState),
    };
    makeObservable<this, 'pendingLike'>(this, {
      isLoading: observable,
      pendingLike: observableRef,
    });
  }

  get profile(): Profile {
    const { value } = this.profileState;
    return this.pendingLike?.(value) ?? value;
  }

  /** Whether the server has sent the profile. */
  get isLoaded(): boolean {
    return this.profileState.isLoaded;
  }

  /** The member's nickname in the room. The profile may contain a different name. */
  get nickname(): Nickname {
    return this.member.nickname;
  }

  /** The nickname exactly as the room's server sent it. */
  get writtenName(): string {
    return this.member.writtenName;
  }

  /** The icon that the room shows for members without a photo. */
  get icon(): string {
    return this.member.avatarIcon;
  }

  get isOwn(): boolean {
    return isOwnMember(this.nameId, this.nickname);
  }

  /** Loads the profile and keeps it up to date until the returned function is called. */
  follow(): () => void {
    void this.load();
    const stopListening = profileChanges.listen(({ nameId, part }) => {
      // The profile's id may differ from the member's.
      if ([`${this.nameId}`, this.profileState.value.id].includes(`${nameId}`))
        this.scheduleReload(part);
    });
    return () => {
      stopListening();
      this.cancelReload();
    };
  }

  async load(): Promise<void> {
    this.isLoading = true;
    if (await this.photos.load()) await this.loadPosts();
    this.isLoading = false;
  }

  async loadPosts(): Promise<void> {
    await Promise.all([this.posts.story.load(), this.posts.moment.load()]);
  }

  /** Shows the like immediately, and reverts it if the server doesn't accept it. */
  async toggleProfileLike(): Promise<void> {
    if (this.pendingLike) return;
    const { id, isLiked } = this.profileState.value;
    const like = withLike<Profile>(!isLiked);
    this.pendingLike = like;
    const request = likeProfile(id, !isLiked);
    const outcome = await this.profileState.resolveUnanswered(
      request,
      (now) => now.isLiked !== isLiked,
    );
    this.pendingLike = null;
    if (outcome.status === 'done') {
      const now = like(this.profileState.value);
      this.profileState.write(like, {
        ...now,
        likes: pickCount(outcome.reply, 'likes', now.likes),
      });
    } else showFailure(tr('network'), tr('profile_like_failed'));
  }

  async togglePostLike(kind: PostKind, { id, isLiked }: Post): Promise<void> {
    const key = `${kind} ${id}`;
    if (this.pendingPostLikes.has(key)) return;
    this.pendingPostLikes.add(key);
    const toggle = () =>
      this.posts[kind].resolveUnanswered(toggleLike(kind, id), (posts) =>
        posts.some((post) => post.id === id && post.isLiked !== isLiked),
      );
    let outcome = await toggle();
    // The server had received an earlier like although its reply was lost, so this request has removed it. Like
    // the post again.
    if (outcome.status === 'done' && readLikes(outcome.reply).isLiked === isLiked) {
      outcome = await toggle();
    }
    if (outcome.status === 'done') {
      const reported = readLikes(outcome.reply);
      this.writePost(kind, id, withLike(reported.isLiked ?? !isLiked), reported);
    }
    this.pendingPostLikes.delete(key);
  }

  async reportView(storyId: string): Promise<void> {
    if (!hasServerId({ id: storyId })) return;
    const views = await reportView(storyId);
    if (views === null) return;
    const { story: stories } = this.posts;
    stories.value = updatePost(storyId, (story) => ({ ...story, views }))(stories.value);
  }

  /** Adds a comment to a post. `answered` is the comment that it replies to, if any. */
  async comment({ kind, postId, comments, text, answered }: NewComment): Promise<AdditionOutcome> {
    const parentId = answered?.id ?? '';
    const previousCount = this.posts[kind].value.find(({ id }) => id === postId)?.commentCount ?? 0;
    const outcome = await comments.add({
      draft: `${parentId} ${text}`,
      item: readComment({
        text,
        time: tr('owned_now'),
        by_name: model.ownNickname,
        parent_name: answered?.byName,
      }),
      matches: (comment) =>
        encodeLines(comment.text) === encodeLines(text) && !isOtherMember(comment.byName),
      request: () => addComment(kind, postId, text, parentId),
    });
    if (outcome.status === 'done') {
      // If the posts were reloaded in the meantime, their comment count may already include the new comment.
      const count = pickCount(outcome.reply, 'comment_count commentCount', previousCount + 1);
      this.writePost(kind, postId, (post) => ({
        ...post,
        commentCount: Math.max(post.commentCount, count),
      }));
    }
    return outcome;
  }

  /** Applies a change to a post, along with the values that the server's reply contains. */
  private writePost(
    kind: PostKind,
    id: string,
    write: Write<Post>,
    reported: Partial<Post> = {},
  ): void {
    const posts = this.posts[kind];
    const updated = updatePost(id, (post) => ({ ...write(post), ...reported }))(posts.value);
    posts.write(updatePost(id, write), updated);
  }

  private scheduleReload(part: ProfilePart): void {
    const isFull = part === 'profile' || this.scheduledReload?.part === 'profile';
    this.cancelReload();
    const load = () => void (isFull ? this.load() : this.loadPosts());
    const timers = [
      platform.clock.after(RELOAD_DELAY_MS, load),
      // The first reload may still return the old data.
      platform.clock.after(SERVER_LAG_MS, () => {
        this.scheduledReload = null;
        load();
      }),
    ];
    this.scheduledReload = { timers, part: isFull ? 'profile' : 'posts' };
  }

  private cancelReload(): void {
    for (const timer of this.scheduledReload?.timers ?? []) timer.cancel();
  }
}

interface Likeable {
  readonly isLiked: boolean;
  readonly likes: number;
}

/** Returns a function that sets the user's like and adjusts the number of likes. */
function withLike<Thing extends Likeable>(isLiked: boolean): Write<Thing> {
  return (item) => {
    const likes = Math.max(item.likes + (isLiked ? 1 : -1), 0);
    return item.isLiked === isLiked ? item : { ...item, isLiked, likes };
  };
}

function updatePost(id: string, write: Write<Post>): Write<readonly Post[]> {
  return (posts) => posts.map((post) => (post.id === id ? write(post) : post));
}

/**
 * Whether the nickname belongs to another member. The server may use a different name for the user, but not one
 * that another member has.
 */
function isOtherMember(nickname: Nickname): boolean {
  const member = model.room.members.findByNickname(nickname);
  return member !== undefined && member !== ownMember();
}
