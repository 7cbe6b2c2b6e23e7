import { makeObservable, observable, observableRef } from 'mobx';
import { findProfile } from '../../account/profile/find_profile';
import { pickCount } from '../../account/profile/pick';
import {
  addComment,
  likeProfile,
  likesIn,
  photosWith,
  postsOf,
  reportView,
  toggleLike,
} from '../../account/profile/profile_server';
import {
  encodeLines,
  type Photo,
  type Post,
  type PostKind,
  type Profile,
  type ProfileComment,
  readComment,
} from '../../account/profile/records';
import { tr } from '../../i18n/translations';
import { type Member, newMember } from '../../model/members';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import type { Timer } from '../../platform/clock';
import { platform } from '../../platform/platform';
import {
  type AdditionOutcome,
  hasServerId,
  type OptimisticList,
  type OptimisticValue,
  SERVER_LAG_MS,
  type Write,
} from '../../remote/optimistic_value';
import { type ProfilePart, profileChanges } from '../../session/members/profile_changes';
import { isOwnMember, ownMember } from '../../session/own_member';
import { showFailure } from '../../ui/snack_bars';

/** Changes come in bursts; one question answers them all. */
const RELOAD_DELAY_MS = 350;

interface NewComment {
  readonly kind: PostKind;
  readonly postId: string;
  readonly comments: OptimisticList<ProfileComment>;
  readonly text: string;
  readonly answered: ProfileComment | null;
}

/** Somebody's profile while it is looked at. What the room knows of them is there from the start. */
export class ProfileViewer {
  readonly photos: OptimisticList<Photo>;
  readonly posts: Readonly<Record<PostKind, OptimisticList<Post>>>;
  isLoading = true;
  private readonly member: Member;
  private readonly profileState: OptimisticValue<Profile>;
  /** What the user has just made of their like, until the server has answered. */
  private pendingLike: Write<Profile> | null = null;
  /** Whose likes are on their way: a second tap would take the first one back. */
  private readonly pendingPostLikes = new Set<string>();
  private scheduledReload: { timers: readonly Timer[]; part: ProfilePart } | null = null;

  constructor(readonly nameId: number) {
    this.member = model.room.members.find(nameId) ?? newMember(nameId);
    this.profileState = findProfile(this.member);
    this.photos = photosWith(this.profileState);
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

  /** The server has told the profile. */
  get isComplete(): boolean {
    return this.profileState.isLoaded;
  }

  /** As the room knows it; a profile may have another name. */
  get nickname(): Nickname {
    return this.member.nickname;
  }

  /** As the room's server writes it. */
  get writtenName(): string {
    return this.member.writtenName;
  }

  /** The one that the room shows of who has no photo. */
  get icon(): string {
    return this.member.avatarIcon;
  }

  get isOwn(): boolean {
    return isOwnMember(this.nameId, this.nickname);
  }

  /** Loads the profile and follows its changes. Returns what ends that. */
  open(): () => void {
    void this.load();
    const stopListening = profileChanges.listen(({ nameId, part }) => {
      // A profile may have an id of its own.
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

  /** Shows the like at once, and takes it back when the server does not have it. */
  async toggleLiked(): Promise<void> {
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

  async toggleLike(kind: PostKind, { id, isLiked }: Post): Promise<void> {
    const key = `${kind} ${id}`;
    if (this.pendingPostLikes.has(key)) return;
    this.pendingPostLikes.add(key);
    const toggle = () =>
      this.posts[kind].resolveUnanswered(toggleLike(kind, id), (posts) =>
        posts.some((post) => post.id === id && post.isLiked !== isLiked),
      );
    let outcome = await toggle();
    // An earlier tap had arrived without an answer, and this one has taken it back.
    if (outcome.status === 'done' && likesIn(outcome.reply).isLiked === isLiked) {
      outcome = await toggle();
    }
    if (outcome.status === 'done') {
      const reported = likesIn(outcome.reply);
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

  /** Adds a comment to those of the post, as an answer to another one if that is given. */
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
      isIt: (comment) =>
        encodeLines(comment.text) === encodeLines(text) && !isOtherMember(comment.byName),
      request: () => addComment(kind, postId, text, parentId),
    });
    if (outcome.status === 'done') {
      // A list that has come in between may count it already.
      const count = pickCount(outcome.reply, 'comment_count commentCount', previousCount + 1);
      this.writePost(kind, postId, (post) => ({
        ...post,
        commentCount: Math.max(post.commentCount, count),
      }));
    }
    return outcome;
  }

  /** Writes to one of the posts; the reply may tell more of it. */
  private writePost(
    kind: PostKind,
    id: string,
    write: Write<Post>,
    told: Partial<Post> = {},
  ): void {
    const posts = this.posts[kind];
    const now = updatePost(id, (post) => ({ ...write(post), ...told }))(posts.value);
    posts.write(updatePost(id, write), now);
  }

  private scheduleReload(part: ProfilePart): void {
    const isFull = part === 'profile' || this.scheduledReload?.part === 'profile';
    this.cancelReload();
    const load = () => void (isFull ? this.load() : this.loadPosts());
    const timers = [
      platform.clock.after(RELOAD_DELAY_MS, load),
      // The first answer may still be the old one.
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

/** The user's like, which is one of those that are counted. */
function withLike<Thing extends Likeable>(isLiked: boolean): Write<Thing> {
  return (told) => {
    const likes = Math.max(told.likes + (isLiked ? 1 : -1), 0);
    return told.isLiked === isLiked ? told : { ...told, isLiked, likes };
  };
}

function updatePost(id: string, write: Write<Post>): Write<readonly Post[]> {
  return (posts) => posts.map((post) => (post.id === id ? write(post) : post));
}

/** Servers may call the user otherwise than the room does, but not as somebody else there. */
function isOtherMember(nickname: Nickname): boolean {
  const member = model.room.members.findByNickname(nickname);
  return member !== undefined && member !== ownMember();
}
