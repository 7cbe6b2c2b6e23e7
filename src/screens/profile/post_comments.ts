import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { Additions } from '../../account/profile/additions';
import { Answers } from '../../account/profile/answers';
import { loadComments } from '../../account/profile/profile_server';
import type { PostKind, ProfileComment } from '../../account/profile/records';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import type { Outcome } from '../../remote/outcome';
import type { ProfileViewer } from './profile_viewer';

/** What people say to a moment or a story. */
export class PostComments {
  /** Null until the server has told them. */
  comments: readonly ProfileComment[] | null = null;
  /** The server gave no answer to the last question. */
  hasFailed = false;
  private readonly answers = new Answers<readonly ProfileComment[]>((comments) => {
    this.comments = comments;
  });
  private readonly additions = new Additions(() => this.load());

  constructor(
    private readonly viewer: ProfileViewer,
    private readonly kind: PostKind,
    private readonly postId: string,
  ) {
    makeAutoObservable<this, 'answers' | 'additions' | 'viewer' | 'kind' | 'postId'>(this, {
      comments: observableRef,
      answers: false,
      additions: false,
      viewer: false,
      kind: false,
      postId: false,
    });
  }

  /** Resolves with what there is now, null where the server doesn't tell. */
  async load(): Promise<readonly ProfileComment[] | null> {
    const loaded = await this.answers.to(loadComments(this.kind, this.postId));
    runInAction(() => {
      this.hasFailed = !loaded;
    });
    return loaded;
  }

  /** Adds the user's own, as an answer to another one if that is given. */
  async add(text: string, parentId = ''): Promise<Outcome> {
    const outcome = await this.additions.add({
      draft: `${parentId} ${text}`,
      known: this.comments,
      isIt: (comment) => comment.text === text && sameNick(comment.byName, model.ownNickname),
      request: () => this.viewer.comment(this.kind, this.postId, text, parentId),
    });
    if (outcome.status === 'done') void this.load();
    return outcome;
  }
}
