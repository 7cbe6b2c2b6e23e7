import { makeObservable, observable, observableRef } from 'mobx';
import { pickCount } from '../../account/profile/pick';
import {
  addComment,
  findProfile,
  likeProfile,
  photosWith,
  postsOf,
  reportView,
  toggleLike,
} from '../../account/profile/profile_server';
import {
  cleanId,
  type Photo,
  type Post,
  type PostKind,
  type Profile,
  type ProfileComment,
  profileOfMember,
  readComment,
} from '../../account/profile/records';
import { inPlaceOf, Told } from '../../account/profile/told';
import type { ToldList } from '../../account/profile/told_list';
import { tr } from '../../i18n/translations';
import { type Member, newMember } from '../../model/members';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import type { Timer } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { type Outcome, settle } from '../../remote/outcome';
import { type ProfilePart, profileChanges } from '../../session/members/profile_changes';
import { isOwnMember } from '../../session/own_member';
import { showFailure } from '../../ui/snack_bars';

/** Changes come in bursts; one question answers them all. */
const PAUSE_MS = 350;

interface NewComment {
  readonly kind: PostKind;
  readonly postId: string;
  readonly comments: ToldList<ProfileComment>;
  readonly text: string;
  readonly answered: ProfileComment | null;
}

/** Somebody's profile while it is looked at. What the room knows of them is there from the start. */
export class ProfileViewer {
  readonly photos: ToldList<Photo>;
  readonly posts: Readonly<Record<PostKind, ToldList<Post>>>;
  isLoading = true;
  private readonly member: Member;
  private readonly told: Told<Profile>;
  /** What the user has just made of their like, until the server has answered. */
  private liking: Pick<Profile, 'isLiked' | 'likes'> | null = null;
  /** Whose likes are on their way: a second tap would take the first one back. */
  private readonly likedPosts = new Set<string>();
  private reload: { timer: Timer; part: ProfilePart } | null = null;

  constructor(readonly nameId: number) {
    this.member = model.room.members.find(nameId) ?? newMember(nameId);
    const look = profileOfMember(this.member);
    this.told = new Told(`profile ${look.id}`, () => this.find(), look);
    this.photos = photosWith(this.told);
    const posts = (kind: PostKind) => postsOf(kind, look.id, () => this.profile.id);
    this.posts = { story: posts('story'), moment: posts('moment') };
    makeObservable<this, 'liking'>(this, { isLoading: observable, liking: observableRef });
  }

  get profile(): Profile {
    return { ...this.told.now, ...this.liking };
  }

  /** The server has told the profile. */
  get isComplete(): boolean {
    return this.told.isKnown;
  }

  /** As the room knows it; a profile may have another name. */
  get nickname(): string {
    return this.member.nickname;
  }

  get isOwn(): boolean {
    return isOwnMember(this.nameId, this.nickname);
  }

  /** Loads the profile and follows its changes. Returns what ends that. */
  open(): () => void {
    void this.load();
    const forget = profileChanges.listen(({ nameId, part }) => {
      if (nameId === this.nameId) this.reloadSoon(part);
    });
    return () => {
      forget();
      this.reload?.timer.cancel();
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
    const { now: before } = this.told;
    const { id, isLiked, likes } = before;
    const guess = { isLiked: !isLiked, likes: Math.max(likes + (isLiked ? -1 : 1), 0) };
    this.liking = guess;
    const outcome = await settle(
      likeProfile(id, !isLiked),
      () => this.told.load(),
      (now) => now.isLiked !== isLiked,
    );
    this.liking = null;
    if (outcome.status === 'done') {
      const liked = { ...guess, likes: pickCount(outcome.reply, 'likes', guess.likes) };
      this.told.write(inPlaceOf(before, liked));
    } else showFailure(tr('network'), tr('profile_like_failed'));
  }

  async toggleLike(kind: PostKind, post: Post): Promise<void> {
    const key = `${kind} ${post.id}`;
    if (this.likedPosts.has(key)) return;
    this.likedPosts.add(key);
    const toggle = () => toggleLike(kind, post);
    let likes = await toggle();
    // An earlier tap had arrived without an answer, and this one has taken it back.
    const isTakenBack = likes !== null && likes !== 'refused' && likes.isLiked === post.isLiked;
    if (isTakenBack) likes = await toggle();
    if (likes === null) await this.loadPosts();
    else if (likes !== 'refused') this.update(kind, post.id, () => likes);
    this.likedPosts.delete(key);
  }

  async reportView(storyId: string): Promise<void> {
    const views = await reportView(storyId);
    if (views !== null) this.update('story', storyId, () => ({ views }));
  }

  /** Adds a comment to those of the post, as an answer to another one if that is given. */
  async comment({ kind, postId, comments, text, answered }: NewComment): Promise<Outcome> {
    const parentId = answered?.id ?? '';
    const counted = this.posts[kind].now.find(({ id }) => id === postId)?.commentCount ?? 0;
    const outcome = await comments.add({
      draft: `${parentId} ${text}`,
      item: readComment({
        text,
        time: tr('owned_now'),
        by_name: model.ownNickname,
        parent_name: answered?.byName,
      }),
      isIt: (comment) => comment.text === text && sameNick(comment.byName, model.ownNickname),
      request: () => addComment(kind, postId, text, parentId),
    });
    if (outcome.status === 'done') {
      const { reply } = outcome;
      this.update(kind, postId, (post) => {
        // A list that has come in between may count it already.
        const guess = Math.max(post.commentCount, counted + 1);
        return { commentCount: pickCount(reply, 'comment_count commentCount', guess) };
      });
    }
    return outcome;
  }

  private async find(): Promise<Profile | null> {
    const ids = [this.profile.id, this.member.profileId, String(this.nameId)].map(cleanId);
    const unique = [...new Set(ids.filter(Boolean))];
    const found = await findProfile({ ids: unique, nickname: this.nickname });
    // Of a profile that was there, "none" only says that the server is in trouble.
    if (found === 'none') return this.isComplete ? null : profileOfMember(this.member);
    return found && { ...found, name: found.name || this.nickname };
  }

  private update(kind: PostKind, id: string, change: (post: Post) => Partial<Post>): void {
    const posts = this.posts[kind];
    const before = posts.now.find((post) => post.id === id);
    if (!before) return;
    const lay = inPlaceOf(before, change(before));
    posts.write((told) => {
      const late = told.find((post) => post.id === id && lay(post) !== post);
      return late ? told.map((post) => (post === late ? lay(post) : post)) : told;
    });
  }

  private reloadSoon(part: ProfilePart): void {
    const isFull = part === 'profile' || this.reload?.part === 'profile';
    this.reload?.timer.cancel();
    const timer = platform.clock.after(PAUSE_MS, () => {
      this.reload = null;
      void (isFull ? this.load() : this.loadPosts());
    });
    this.reload = { timer, part: isFull ? 'profile' : 'posts' };
  }
}
