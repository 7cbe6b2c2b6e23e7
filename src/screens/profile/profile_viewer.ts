import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { pickCount } from '../../account/profile/pick';
import {
  addComment,
  findProfile,
  likeProfile,
  loadPosts,
  reportView,
  toggleLike,
} from '../../account/profile/profile_server';
import {
  cleanId,
  type Post,
  type PostKind,
  type Profile,
  profileOfMember,
} from '../../account/profile/records';
import { tr } from '../../i18n/translations';
import { type Member, newMember } from '../../model/members';
import { model } from '../../model/model';
import type { Timer } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { type Outcome, settle } from '../../remote/outcome';
import { type ProfilePart, profileChanges } from '../../session/members/profile_changes';
import { isOwnMember } from '../../session/own_member';
import { showFailure } from '../../ui/snack_bars';

/** Changes come in bursts; one question answers them all. */
const PAUSE_MS = 350;

/** Somebody's profile while it is looked at. What the room knows of them is there from the start. */
export class ProfileViewer {
  profile: Profile;
  stories: readonly Post[] = [];
  moments: readonly Post[] = [];
  /** The server has told the profile. */
  isComplete = false;
  /** The lists that it has told. */
  private toldPosts: ReadonlySet<PostKind> = new Set();
  isLoading = true;
  private readonly member: Member;
  /** How often the profile was asked for, and which of these questions the shown one answers. */
  private asked = 0;
  private answered = 0;
  private isLiking = false;
  /** Whose likes are on their way: a second tap would take the first one back. */
  private readonly likedPosts = new Set<string>();
  private reload: { timer: Timer; part: ProfilePart } | null = null;

  constructor(readonly nameId: number) {
    this.member = model.room.members.find(nameId) ?? newMember(nameId);
    this.profile = profileOfMember(this.member);
    makeAutoObservable<this, 'toldPosts' | 'member' | 'isLiking' | 'likedPosts' | 'reload'>(this, {
      profile: observableRef,
      stories: observableRef,
      moments: observableRef,
      toldPosts: observableRef,
      member: false,
      isLiking: false,
      likedPosts: false,
      reload: false,
    });
  }

  /** As the room knows it; a profile may have another name. */
  get nickname(): string {
    return this.member.nickname;
  }

  get isOwn(): boolean {
    return isOwnMember(this.nameId, this.nickname);
  }

  hasPosts(kind: PostKind): boolean {
    return this.toldPosts.has(kind);
  }

  /** Whether it is still there: its owner may delete it while it is looked at. */
  has(kind: PostKind, id: string): boolean {
    const posts = kind === 'story' ? this.stories : this.moments;
    return posts.some((post) => post.id === id);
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
    this.asked += 1;
    const question = this.asked;
    const found = await this.find();
    if (question < this.answered) return;
    runInAction(() => {
      if (!found) return;
      this.answered = question;
      this.isComplete = true;
      if (found === 'none') this.toldPosts = new Set(['story', 'moment']);
      else this.profile = { ...found, name: found.name || this.nickname };
    });
    if (found && found !== 'none') await this.loadPosts();
    if (question === this.asked) this.isLoading = false;
  }

  async loadPosts(): Promise<void> {
    const { id } = this.profile;
    const [stories, moments] = await Promise.all([loadPosts('story', id), loadPosts('moment', id)]);
    runInAction(() => {
      this.stories = stories ?? this.stories;
      this.moments = moments ?? this.moments;
      this.toldPosts = new Set([
        ...this.toldPosts,
        ...(stories ? (['story'] as const) : []),
        ...(moments ? (['moment'] as const) : []),
      ]);
    });
  }

  /** Shows the like at once, and takes it back when the server does not have it. */
  async toggleLiked(): Promise<void> {
    if (this.isLiking) return;
    this.isLiking = true;
    const { id, isLiked, likes } = this.profile;
    const guess = Math.max(likes + (isLiked ? -1 : 1), 0);
    this.showLiked(!isLiked, guess);
    const outcome = await settle(
      likeProfile(id, !isLiked),
      () => this.find(),
      (found) => found !== 'none' && found.isLiked !== isLiked,
    );
    this.isLiking = false;
    if (outcome.status === 'done') {
      this.showLiked(!isLiked, pickCount(outcome.reply, 'likes', guess));
    } else {
      this.showLiked(isLiked, likes);
      showFailure(tr('network'), tr('profile_like_failed'));
    }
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

  async comment(kind: PostKind, postId: string, text: string, parentId: string): Promise<Outcome> {
    const outcome = await addComment(kind, postId, text, parentId);
    if (outcome.status === 'done') {
      // A list that has come in between counts the comment already.
      const { reply } = outcome;
      this.update(kind, postId, (post) => ({
        commentCount: pickCount(reply, 'comment_count commentCount', post.commentCount + 1),
      }));
    } else if (outcome.status === 'unanswered') void this.loadPosts();
    return outcome;
  }

  private find(): ReturnType<typeof findProfile> {
    const ids = [this.profile.id, this.member.profileId, String(this.nameId)].map(cleanId);
    return findProfile({ ids: [...new Set(ids.filter(Boolean))], nickname: this.nickname });
  }

  private showLiked(isLiked: boolean, likes: number): void {
    this.profile = { ...this.profile, isLiked, likes };
  }

  private update(kind: PostKind, id: string, change: (post: Post) => Partial<Post>): void {
    const updated = (posts: readonly Post[]) =>
      posts.map((post) => (post.id === id ? { ...post, ...change(post) } : post));
    if (kind === 'story') this.stories = updated(this.stories);
    else this.moments = updated(this.moments);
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
