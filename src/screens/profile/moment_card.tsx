/*
 * Lays out one post from top to bottom: picture, text, then a footer with the time and the
 * caller's buttons. An empty picture or text leaves out its whole block, so no blank space remains
 * for it.
 */
import clock from '@material-symbols/svg-400/rounded/schedule.svg';
import type { ReactNode } from 'react';
import type { Post } from '../../account/profile/profile_records';
import { hasServerId } from '../../remote/lagging_value';
import { bidiIsolate } from '../../text/bidi';
import { Icon } from '../../ui/icon';
import { WrittenText } from '../../ui/written_text';
import styles from './moment_card.module.css';
import { Picture } from './picture';

interface MomentCardProps {
  readonly post: Post;
  /** Buttons for the actions that the user can take on the post. */
  readonly children: ReactNode;
}

/** A moment or a story in a list. */
export function MomentCard({ post, children }: MomentCardProps) {
  // The buttons act on the post through its id, so they are left out as long as hasServerId
  // doesn't accept the post.
  return (
    <article className={styles.card}>
      {post.picture && (
        <div className={styles.picture}>
          <Picture opens picture={post.picture} />
        </div>
      )}
      {post.text && (
        <p className={styles.text}>
          <WrittenText text={post.text} />
        </p>
      )}
      <footer className={styles.footer}>
        <Icon size={16} src={clock} />
        <time>{bidiIsolate(post.createdAt)}</time>
        {hasServerId(post) && children}
      </footer>
    </article>
  );
}
