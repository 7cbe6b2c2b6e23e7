import { makeAutoObservable, observableRef } from 'mobx';
import { Additions } from '../../../account/profile/additions';
import { Answers } from '../../../account/profile/answers';
import {
  changeOwn,
  deleteOwn,
  loadPosts,
  ownProfileId,
} from '../../../account/profile/profile_server';
import { encodeLines, type Post, type PostKind } from '../../../account/profile/records';
import { tr } from '../../../i18n/translations';
import { settle } from '../../../remote/outcome';
import { showFailure } from '../../../ui/snack_bars';
import { COVER, isSure, type OwnChanges, PHOTO, pick, tellViewers, told } from './own_changes';

/** What is being written for a new moment or story. */
interface Draft {
  readonly text: string;
  readonly picture: File | null;
}

const WORDS = {
  moment: {
    empty: 'moment_empty',
    added: 'moment_added',
    failed: 'moment_failed',
    title: 'moment_delete',
    ask: 'moment_delete_ask',
    kept: 'moment_delete_failed',
  },
  story: {
    empty: 'story_empty',
    added: 'story_added',
    failed: 'story_failed',
    title: 'story_delete',
    ask: 'story_delete_ask',
    kept: 'story_delete_failed',
  },
} as const;

/** The user's own moments, or the stories, and the next one that they write. */
export class PostsEditor {
  posts: readonly Post[] = [];
  /** The server has told them. */
  isKnown = false;
  draft: Draft = { text: '', picture: null };
  private readonly answers = new Answers<readonly Post[]>((posts) => {
    this.posts = posts;
    this.isKnown = true;
  });
  private readonly additions = new Additions(() => this.load());

  constructor(
    readonly kind: PostKind,
    private readonly changes: OwnChanges,
  ) {
    makeAutoObservable<this, 'changes' | 'answers' | 'additions'>(this, {
      kind: false,
      changes: false,
      answers: false,
      additions: false,
      posts: observableRef,
      draft: observableRef,
    });
  }

  get isWriting(): boolean {
    const { text, picture } = this.draft;
    return text.trim() !== '' || picture !== null;
  }

  /** Resolves with what there is now, null where the server doesn't tell. */
  load(): Promise<readonly Post[] | null> {
    return this.answers.to(loadPosts(this.kind, ownProfileId()));
  }

  write(draft: Partial<Draft>): void {
    this.draft = { ...this.draft, ...draft };
  }

  async addPicture(): Promise<void> {
    const picture = await pick(this.kind === 'story' ? COVER : PHOTO);
    if (picture) this.write({ picture });
  }

  async publish(): Promise<void> {
    const { kind, draft } = this;
    const { picture } = draft;
    const text = draft.text.trim();
    if (!picture && (kind === 'story' || text === '')) {
      showFailure(tr('profile_note'), tr(WORDS[kind].empty));
      return;
    }
    await this.changes.make(async () => {
      const { added, failed } = WORDS[kind];
      const outcome = await this.additions.add({
        draft: picture ?? text,
        known: this.isKnown ? this.posts : null,
        // Lines that go with a picture end in another way.
        isIt: (post) =>
          encodeLines(post.text) === encodeLines(text) &&
          Boolean(post.picture) === Boolean(picture),
        request: () =>
          changeOwn({
            action: picture ? `${kind}_add_with_file` : 'moment_add',
            fields: kind === 'story' ? { caption: text } : { text },
            picture,
            failure: failed,
          }),
      });
      if (!told(outcome, added)) return;
      // What was written meanwhile stays.
      const now = this.draft;
      this.write({
        text: now.text === draft.text ? '' : now.text,
        picture: now.picture === picture ? null : now.picture,
      });
      await this.load();
      tellViewers('posts');
    });
  }

  async delete(id: string): Promise<void> {
    const { kind } = this;
    const { title, ask, kept } = WORDS[kind];
    if (!(await isSure(title, ask))) return;
    await this.changes.makeInTurn(async () => {
      const fields = { [`${kind}_id`]: id };
      const outcome = await settle(
        deleteOwn({ action: `${kind}_delete`, fields, failure: kept }),
        () => this.load(),
        (posts) => posts.every((post) => post.id !== id),
      );
      if (!told(outcome, null)) return;
      this.posts = this.posts.filter((post) => post.id !== id);
      tellViewers('posts');
    });
  }
}
