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
const PAUSE_MS = 350;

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
  private liking: Write<Profile> | null = null;
  /** Whose likes are on their way: a second tap would take the first one back. */
  private readonly likedPosts = new Set<string>();
  private reload: { timers: readonly Timer[]; part: ProfilePart } | null = null;

  constructor(readonly nameId: number) {
    this.member = model.room.members.find(nameId) ?? newMember(nameId);
    this.profileState = findProfile(this.member);
    this.photos = photosWith(this.profileState);
    this.posts = {
      story: postsOf('story', this.profileState),
      moment: postsOf('moment', this.profileState),
    };
    makeObservable<this, 'liking'>(this, { isLoading: observable, liking: observableRef });
  }

  get profile(): Profile {
    const { value } = this.profileState;
    return this.liking?.(value) ?? value;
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
    const forget = profileChanges.listen(({ nameId, part }) => {
      // A profile may have an id of its own.
      if ([`${this.nameId}`, this.profileState.value.id].includes(`${nameId}`))
        this.reloadSoon(part);
    });
    return () => {
      forget();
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
    if (this.liking) return;
    const { id, isLiked } = this.profileState.value;
    const like = liked<Profile>(!isLiked);
    this.liking = like;
    const request = likeProfile(id, !isLiked);
    const outcome = await this.profileState.resolveUnanswered(
      request,
      (now) => now.isLiked !== isLiked,
    );
    this.liking = null;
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
    if (this.likedPosts.has(key)) return;
    this.likedPosts.add(key);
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
      const told = likesIn(outcome.reply);
      this.update(kind, id, liked(told.isLiked ?? !isLiked), told);
    }
    this.likedPosts.delete(key);
  }

  async reportView(storyId: string): Promise<void> {
    if (!hasServerId({ id: storyId })) return;
    const views = await reportView(storyId);
    if (views === null) return;
    const { story: stories } = this.posts;
    stories.value = within(storyId, (story) => ({ ...story, views }))(stories.value);
  }

  /** Adds a comment to those of the post, as an answer to another one if that is given. */
  async comment({ kind, postId, comments, text, answered }: NewComment): Promise<AdditionOutcome> {
    const parentId = answered?.id ?? '';
    const counted = this.posts[kind].value.find(({ id }) => id === postId)?.commentCount ?? 0;
    const outcome = await comments.add({
      draft: `${parentId} ${text}`,
      item: readComment({
        text,
        time: tr('owned_now'),
        by_name: model.ownNickname,
        parent_name: answered?.byName,
      }),
      isIt: (comment) =>
        encodeLines(comment.text) === encodeLines(text) && !isSomebodyElse(comment.byName),
      request: () => addComment(kind, postId, text, parentId),
    });
    if (outcome.status === 'done') {
      // A list that has come in between may count it already.
      const count = pickCount(outcome.reply, 'comment_count commentCount', counted + 1);
      this.update(kind, postId, (post) => ({
        ...post,
        commentCount: Math.max(post.commentCount, count),
      }));
    }
    return outcome;
  }

  /** Writes to one of the posts; the reply may tell more of it. */
  private update(kind: PostKind, id: string, write: Write<Post>, told: Partial<Post> = {}): void {
    const posts = this.posts[kind];
    const now = within(id, (post) => ({ ...write(post), ...told }))(posts.value);
    posts.write(within(id, write), now);
  }

  private reloadSoon(part: ProfilePart): void {
    const isFull = part === 'profile' || this.reload?.part === 'profile';
    this.cancelReload();
    const load = () => void (isFull ? this.load() : this.loadPosts());
    const timers = [
      platform.clock.after(PAUSE_MS, load),
      // The first answer may still be the old one.
      platform.clock.after(SERVER_LAG_MS, () => {
        this.reload = null;
        load();
      }),
    ];
    this.reload = { timers, part: isFull ? 'profile' : 'posts' };
  }

  private cancelReload(): void {
    for (const timer of this.reload?.timers ?? []) timer.cancel();
  }
}

interface Likeable {
  readonly isLiked: boolean;
  readonly likes: number;
}

/** The user's like, which is one of those that are counted. */
function liked<Thing extends Likeable>(isLiked: boolean): Write<Thing> {
  return (told) => {
    const likes = Math.max(told.likes + (isLiked ? 1 : -1), 0);
    return told.isLiked === isLiked ? told : { ...told, isLiked, likes };
  };
}

function within(id: string, write: Write<Post>): Write<readonly Post[]> {
  return (posts) => posts.map((post) => (post.id === id ? write(post) : post));
}

/** Servers may call the user otherwise than the room does, but not as somebody else there. */
function isSomebodyElse(nickname: Nickname): boolean {
  const member = model.room.members.findByNickname(nickname);
  return member !== undefined && member !== ownMember();
}
