/*
 * Joins the comments that the server tells about one post with those the user has just written.
 * The constructor ties loading to a kind and a post id, and add hands each new comment to
 * OwnItems, which works on the same Told. The request itself goes through the viewer.
 */
import { OwnItems } from '../../account/profile/own_items';
import { loadComments } from '../../account/profile/profile_server';
import { type PostKind, type ProfileComment, readComment } from '../../account/profile/records';
import { Told } from '../../account/profile/told';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import type { Outcome } from '../../remote/outcome';
import type { ProfileViewer } from './profile_viewer';

/** What people say to a moment or a story. */
export class PostComments {
  readonly told: Told<readonly ProfileComment[]>;
  private readonly own: OwnItems<ProfileComment>;

  constructor(
    private readonly viewer: ProfileViewer,
    private readonly kind: PostKind,
    private readonly postId: string,
  ) {
    this.told = new Told(`comments of ${kind} ${postId}`, () => loadComments(kind, postId), []);
    this.own = new OwnItems(this.told, 'last');
  }

  /** Adds the user's own, as an answer to another one if that is given. */
  add(text: string, answered?: ProfileComment): Promise<Outcome> {
    const { id: parentId = '', byName = '' } = answered ?? {};
    const told = { text, time: tr('owned_now'), by_name: model.ownNickname, parent_name: byName };
    // The draft contains the parent's id, so the same text under two comments makes two drafts:
    // 'Nice' as an answer to 12 becomes '12 Nice'.
    return this.own.add({
      draft: `${parentId} ${text}`,
      item: readComment(told),
      isIt: (comment) => comment.text === text && sameNick(comment.byName, model.ownNickname),
      request: () => this.viewer.comment(this.kind, this.postId, text, parentId),
    });
  }
}
