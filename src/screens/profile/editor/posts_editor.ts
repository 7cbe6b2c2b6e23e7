/*
 * Holds the draft of a new moment or story and carries out publishing and deleting for one kind of
 * post. `write` and `addPicture` fill the draft, `publish` sends it, and `finishDraft` empties it
 * after success. Requests run through the `OwnChanges` that is passed in, so they don't overlap
 * with other changes that use the same object. After a success, `notifyViewers` tells the screens
 * that show the profile to take notice.
 */
import { makeObservable, observableRef } from 'mobx';
import {
  changeOwnProfile,
  deleteFromOwnProfile,
  postsOf,
} from '../../../account/profile/profile_api';
import {
  encodeLines,
  type Post,
  type PostKind,
  type Profile,
  readPost,
} from '../../../account/profile/profile_records';
import { tr } from '../../../i18n/translations';
import type { LaggingList, LaggingValue } from '../../../remote/lagging_value';
import { showFailure } from '../../../ui/snack_bars';
import {
  COVER_SIZE,
  confirmDelete,
  notifyViewers,
  type OwnChanges,
  PHOTO_SIZE,
  showOutcome,
} from './own_changes';

/** The unpublished text and picture of a new moment or story. */
interface Draft {
  readonly text: string;
  readonly picture: File | null;
}

const TEXT_KEYS = {
  moment: {
    empty: 'moment_empty',
    added: 'moment_added',
    failed: 'moment_failed',
    deleteTitle: 'moment_delete',
    deleteQuestion: 'moment_delete_ask',
    deleteFailed: 'moment_delete_failed',
  },
  story: {
    empty: 'story_empty',
    added: 'story_added',
    failed: 'story_failed',
    deleteTitle: 'story_delete',
    deleteQuestion: 'story_delete_ask',
    deleteFailed: 'story_delete_failed',
  },
} as const;

/** The user's own moments or stories, and the draft of the next one. */
export class PostsEditor {
  /**
   * Replaced as a whole and never changed in place, because only the reference is observed. The
   * chosen file in it is left as a plain object.
   */
  draft: Draft = { text: '', picture: null };
  readonly posts: LaggingList<Post>;

  constructor(
    readonly kind: PostKind,
    private readonly profile: LaggingValue<Profile>,
    private readonly changes: OwnChanges,
  ) {
    this.posts = postsOf(kind, profile);
    makeObservable(this, { draft: observableRef });
  }

  /**
   * True for a draft that would be lost: any text other than spaces, or a picture.
   */
  get isWriting(): boolean {
    const { text, picture } = this.draft;
    return text.trim() !== '' || picture !== null;
  }

  write(draft: Partial<Draft>): void {
    this.draft = { ...this.draft, ...draft };
  }

  async addPicture(): Promise<void> {
    // Null if the user chose nothing or the picture couldn't be prepared. The draft then keeps the
    // picture it had.
    const picture = await this.changes.pickPicture(this.kind === 'story' ? COVER_SIZE : PHOTO_SIZE);
    if (picture) this.write({ picture });
  }

  async publish(): Promise<void> {
    // Remembers the draft as it was when sent, since the user can go on editing while the request
    // runs. `finishDraft` compares against it.
    const { kind, draft } = this;
    const { picture } = draft;
    const text = draft.text.trim();
    // A story needs a picture, while a moment needs a picture or text. Past this check a draft
    // without a picture can only be a moment, which is why the action without a file is plainly
    // `moment_add`.
    if (!picture && (kind === 'story' || text === '')) {
      showFailure(tr('profile_note'), tr(TEXT_KEYS[kind].empty));
      return;
    }
    await this.changes.run(async () => {
      const { added, failed } = TEXT_KEYS[kind];
      const outcome = await this.posts.add({
        draft: picture ?? text,
        item: { ...readPost(kind, { text, time: tr('owned_now') }), picture: picture ?? '' },
        // The server may change the text. If the post has a picture, the server also returns different line
        // endings.
        matches: (post, isAdded) =>
          isAdded ||
          (encodeLines(post.text) === encodeLines(text) &&
            Boolean(post.picture) === Boolean(picture)),
        isPrepended: true,
        request: () =>
          changeOwnProfile({
            id: this.profile.value.id,
            action: picture ? `${kind}_add_with_file` : 'moment_add',
            fields: kind === 'story' ? { caption: text } : { text },
            picture,
            failure: failed,
          }),
      });
      // On failure the draft stays for another try. If the lost request turns out later to have
      // succeeded, the draft is cleared then, without a notice.
      if (showOutcome(outcome, added)) this.finishDraft(draft);
      else void outcome.late?.then(() => this.finishDraft(draft));
    });
  }

  /** Clears the draft after it was published, but keeps what the user has changed in the meantime. */
  private finishDraft({ text, picture }: Draft): void {
    // Text and picture are compared separately. If "a" was sent with a picture and the field now
    // says "ab", the text stays and the picture is cleared.
    const now = this.draft;
    this.write({
      text: now.text === text ? '' : now.text,
      picture: now.picture === picture ? null : now.picture,
    });
    notifyViewers('posts');
  }

  async delete(postId: string): Promise<void> {
    const { kind } = this;
    const { deleteTitle, deleteQuestion, deleteFailed } = TEXT_KEYS[kind];
    if (!(await confirmDelete(deleteTitle, deleteQuestion))) return;
    // The user has already confirmed, so the deletion waits for a pending change, whereas `run`
    // would drop it.
    await this.changes.runInTurn(async () => {
      const { id } = this.profile.value;
      const fields = { [`${kind}_id`]: postId };
      const request = deleteFromOwnProfile({
        id,
        action: `${kind}_delete`,
        fields,
        failure: deleteFailed,
      });
      // A failure is shown and ends here, so viewers are notified only of a real deletion. The
      // null means that success brings no notice.
      if (!showOutcome(await this.posts.delete(postId, request), null)) return;
      notifyViewers('posts');
    });
  }
}
