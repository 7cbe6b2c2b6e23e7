/*
 * Shows the comments of one moment or story in a sheet and sends new ones. `showComments` opens
 * the dialog and closes it by itself once the post is gone from the viewer's posts. Inside,
 * `Comments` loads the list and holds which comment is being answered, while `Composer` holds the
 * typed text. Sending goes from the form through `sendComment` to `viewer.comment`, and a callback
 * travels back down to clear the field only when the comment has arrived. Only a user whose name
 * is confirmed gets the text field and the reply buttons.
 */
import close from '@material-symbols/svg-400/rounded/close.svg';
import send from '@material-symbols/svg-400/rounded/send.svg';
import { when } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type RefCallback, type RefObject, useEffect, useRef, useState } from 'react';
import { commentsOf } from '../../account/profile/profile_api';
import type { PostKind, ProfileComment } from '../../account/profile/profile_records';
import { direction } from '../../i18n/direction';
import { tr } from '../../i18n/translations';
import { hasServerId } from '../../remote/lagging_value';
import { failureText } from '../../remote/outcome';
import { ownNameStatus } from '../../session/own_member';
import { showDialog } from '../../ui/dialogs';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { LoadFailure } from '../../ui/load_failure';
import { Loading } from '../../ui/loading';
import { Name } from '../../ui/name';
import { pendingTasks } from '../../ui/pending_tasks';
import { roomAccent } from '../../ui/room_accent';
import { showFailure } from '../../ui/snack_bars';
import { WrittenText } from '../../ui/written_text';
import styles from './comments_sheet.module.css';
import { Picture } from './picture';
import type { ProfileViewer } from './profile_viewer';

const TEXTS = {
  moment: { title: 'comments_title', hint: 'add_comment_hint' },
  story: { title: 'story_comments_title', hint: 'story_comment_hint' },
} as const;

/** Shown instead of the text field to users who can't comment, so that they don't write a comment for nothing. */
const REQUIREMENT_TEXTS = {
  guest: 'comment_needs_name',
  withoutPassword: 'name_password_needed',
} as const;

/** Shows the comments on a moment or a story, and lets the user add one. */
export async function showComments(
  viewer: ProfileViewer,
  kind: PostKind,
  postId: string,
): Promise<void> {
  // Closes the sheet from outside: its signal goes to the dialog, and the watcher below aborts it.
  const deletion = new AbortController();
  // Fires once, when no post with this id is left. An empty list fulfils this too, because `every`
  // is true for it.
  const stopWatching = when(
    () => viewer.posts[kind].value.every((post) => post.id !== postId),
    () => deletion.abort(),
  );
  await showDialog({
    label: tr(TEXTS[kind].title),
    kind: 'sheet',
    content: () => <Comments kind={kind} postId={postId} viewer={viewer} />,
    signal: deletion.signal,
  });
  // If the user closed the sheet, the post usually still exists and the watcher is still waiting.
  // Without this call it would go on observing the posts after the sheet is gone.
  stopWatching();
}

interface CommentsProps {
  readonly viewer: ProfileViewer;
  readonly kind: PostKind;
  readonly postId: string;
}

const Comments = observer(({ viewer, kind, postId }: CommentsProps) => {
  // The initializer runs only on the first render, so that each later render works with the same
  // list object. Calling `commentsOf` directly would run it on every render, and a new object
  // would start the loading effect again.
  const [comments] = useState(() => commentsOf(kind, postId));
  // The comment that the next one replies to, or null for a comment on the post itself.
  const [answered, setAnswered] = useState<ProfileComment | null>(null);
  /** The comments that existed when the user last sent one. Newer comments are scrolled into view. */
  const [knownIds, setKnownIds] = useState<ReadonlySet<string> | null>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  // `void` discards the promise, because an effect may return nothing but a cleanup function.
  useEffect(() => void comments.load(), [comments]);
  const nameStatus = ownNameStatus();
  // As a constant derived from `nameStatus`, it also narrows the type: where it is false,
  // `nameStatus` can only be a key of `REQUIREMENT_TEXTS`.
  const canWrite = nameStatus === 'confirmed';

  // Chooses the comment to answer, or cancels the reply with null. Both put the focus in the text
  // field, so that the user can go on typing.
  const replyTo = (comment: ProfileComment | null) => {
    setAnswered(comment);
    field.current?.focus();
  };
  // Works with the `answered` of the render in which the user sent the comment, even if another
  // comment is chosen while the request runs. `onSent` comes from `Composer` and clears its field.
  const sendComment = async (text: string, onSent: () => void) => {
    // Must come before the request, so that whatever joins the list from now on counts as new.
    // With ids 1 and 2 recorded here, a comment 3 is scrolled into view, but 1 and 2 are not.
    setKnownIds(new Set(comments.value.map(({ id }) => id)));
    const outcome = await viewer.comment({ kind, postId, comments, text, answered });
    // Ends the reply only if it is still the one that was sent. If the user answered A and has
    // since chosen B, B stays chosen.
    const end = () => {
      setAnswered((now) => (now === answered ? null : now));
      onSent();
    };
    if (outcome.status === 'done') return end();
    showFailure(tr('comments_title'), failureText(outcome));
    // A request that seemed to fail may still turn out to have succeeded. Until then the text and
    // the chosen comment stay, so that the user can try again.
    void outcome.late?.then(end);
  };
  const { value: list, isLoaded, hasFailed } = comments;
  return (
    <div className={styles.sheet} style={roomAccent()}>
      <h2>{tr(TEXTS[kind].title)}</h2>
      <div className={styles.list}>
        {hasFailed && (
          <LoadFailure onRetry={() => void comments.load()} errorMessage={tr('comments_failed')} />
        )}
        {!isLoaded && !hasFailed && <Loading />}
        {isLoaded && list.length === 0 && <p className={styles.none}>{tr('no_comments_yet')}</p>}
        <ul>
          {list.map((comment) => (
            <Comment
              comment={comment}
              key={comment.id}
              onAnswer={canWrite && hasServerId(comment) ? () => replyTo(comment) : undefined}
              ref={knownIds && !knownIds.has(comment.id) ? scrollToComment : undefined}
            />
          ))}
        </ul>
      </div>
      {answered && (
        <p className={styles.answered}>
          <span>{tr('comment_reply_to', { name: answered.byName || tr('user_generic') })}</span>
          <IconButton icon={close} label={tr('cancel')} size={20} onClick={() => replyTo(null)} />
        </p>
      )}
      {canWrite ? (
        <Composer
          field={field}
          hint={tr(answered ? 'comment_reply_hint' : TEXTS[kind].hint)}
          onSend={sendComment}
        />
      ) : (
        <p className={styles.missing}>{tr(REQUIREMENT_TEXTS[nameStatus])}</p>
      )}
    </div>
  );
});

/**
 * Defined outside the component so that it stays the same function across renders. React calls a
 * ref callback again when its identity changes, so an inline function would scroll on every
 * render. The argument is null when the element is removed.
 */
function scrollToComment(comment: HTMLElement | null): void {
  comment?.scrollIntoView({ block: 'nearest' });
}

interface CommentProps {
  readonly comment: ProfileComment;
  readonly onAnswer: (() => void) | undefined;
  readonly ref: RefCallback<HTMLLIElement> | undefined;
}

function Comment({ comment, onAnswer, ref }: CommentProps) {
  const { byName, parentName, text, picture, createdAt } = comment;
  return (
    <li className={styles.comment} ref={ref}>
      <strong>
        <Name>{byName || tr('user_generic')}</Name>
      </strong>
      {parentName && (
        <small>
          ↳ <Name>{parentName}</Name>
        </small>
      )}
      {text && (
        <p>
          <WrittenText text={text} />
        </p>
      )}
      {picture && (
        <div className={styles.picture}>
          <Picture opens picture={picture} />
        </div>
      )}
      <div className={styles.foot}>
        <time dir="ltr">{createdAt}</time>
        {onAnswer && (
          <button onClick={onAnswer} type="button">
            {tr('comment_reply')}
          </button>
        )}
      </div>
    </li>
  );
}

interface ComposerProps {
  readonly field: RefObject<HTMLTextAreaElement | null>;
  readonly hint: string;
  /** The typed text stays in the field until `onSent` is called, which may happen later if the reply is lost. */
  readonly onSend: (text: string, onSent: () => void) => Promise<void>;
}

const Composer = observer(({ field, hint, onSend }: ComposerProps) => {
  const [text, setText] = useState('');
  const form = useRef<HTMLFormElement>(null);
  // The ref object itself is the key of the task, not the form element in it. It stays the same
  // for as long as the composer is mounted.
  const isSending = pendingTasks.has(form);

  // Sends the trimmed text but compares the field with the untrimmed one. For "hi " it sends "hi",
  // and the field is emptied only if it still holds "hi ". Text of nothing but spaces is not sent.
  const submit = async () => {
    const comment = text.trim();
    if (comment === '') return;
    // Keep any text that the user has typed in the meantime.
    await onSend(comment, () => setText((typed) => (typed === text ? '' : typed)));
  };
  return (
    <form
      aria-busy={isSending}
      className={styles.composer}
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load a new page.
        event.preventDefault();
        void pendingTasks.run(form, submit);
      }}
      ref={form}
    >
      <textarea
        aria-label={hint}
        dir={direction.forField(text)}
        onChange={(event) => setText(event.target.value)}
        placeholder={hint}
        ref={field}
        rows={text.length > 40 || text.includes('\n') ? 3 : 1}
        value={text}
      />
      <button
        aria-label={tr('send_label')}
        disabled={isSending}
        // Keeps the focus in the text field; otherwise the keyboard would close.
        onMouseDown={(event) => event.preventDefault()}
        type="submit"
      >
        <Icon src={send} />
      </button>
    </form>
  );
});
