/*
 * Shows the form for a new moment or story and, below it, the posts of that kind that already
 * exist. One pair of components serves both kinds: `editor.kind` picks the texts and the icon.
 * What the user types or picks goes into the editor's draft, and publishing and deleting are calls
 * to the same editor, so the form and the list both render from its observable state.
 */
import add from '@material-symbols/svg-400/rounded/add_photo_alternate.svg';
import bolt from '@material-symbols/svg-400/rounded/bolt.svg';
import bin from '@material-symbols/svg-400/rounded/delete.svg';
import list from '@material-symbols/svg-400/rounded/list.svg';
import send from '@material-symbols/svg-400/rounded/send.svg';
import stories from '@material-symbols/svg-400/rounded/web_stories.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { TextField } from '../../../ui/fields';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { MainButton } from '../../../ui/main_button';
import { MomentCard } from '../moment_card';
import { Picture } from '../picture';
import { EmptyTab } from '../tabs/empty_tab';
import form from './facts_form.module.css';
import styles from './own_posts.module.css';
import type { PostsEditor } from './posts_editor';
import { Section, SectionHead } from './section';

/**
 * Both kinds must have the same keys, since the components look them up without knowing the kind.
 * `as const` keeps the exact strings, so that `tr` can check them as translation keys.
 */
const TEXTS = {
  moment: {
    icon: bolt,
    add: 'edit_profile_add_moment',
    text: 'edit_profile_moment_text_optional',
    publish: 'edit_profile_publish_moment',
    own: 'edit_profile_my_moments',
    none: 'no_moments_yet',
    remove: 'moment_delete',
  },
  story: {
    icon: stories,
    add: 'edit_profile_add_story',
    text: 'edit_profile_story_caption_optional',
    publish: 'edit_profile_publish_story',
    own: 'edit_profile_story_24h',
    none: 'edit_profile_no_active_story',
    remove: 'story_delete',
  },
} as const;

interface OwnPostsProps {
  readonly editor: PostsEditor;
  /**
   * Passed in separately because `PostsEditor` keeps its `OwnChanges` private. It disables only
   * the publish button: deleting waits for its turn in the editor, so its button can stay active.
   */
  readonly isBusy: boolean;
}

/** A form for a new moment or story, followed by those that the user has already published. */
export const OwnPosts = observer(({ editor, isBusy }: OwnPostsProps) => {
  // Fixed for the life of an editor, so a switch between moments and stories takes another editor.
  const { kind } = editor;
  const { value: posts, isLoaded } = editor.posts;
  const texts = TEXTS[kind];
  return (
    <>
      <Composer editor={editor} isBusy={isBusy} />
      <div className={styles.own}>
        <SectionHead icon={list} title={tr(texts.own)} />
      </div>
      {posts.length === 0 && <EmptyTab isLoaded={isLoaded} text={texts.none} />}
      <ul className={styles.posts}>
        {posts.map((post) => (
          <li key={post.id}>
            <MomentCard post={post}>
              <IconButton
                icon={bin}
                label={tr(texts.remove)}
                size={22}
                className={styles.delete}
                onClick={() => editor.delete(post.id)}
              />
            </MomentCard>
          </li>
        ))}
      </ul>
    </>
  );
});

/**
 * The draft lives in the editor and not in the state of this component. Text and picture therefore
 * survive when the form is unmounted, for as long as the editor exists.
 */
const Composer = observer(({ editor, isBusy }: OwnPostsProps) => {
  const { kind } = editor;
  const texts = TEXTS[kind];
  // `text` is shown exactly as typed, since `publish` does the trimming. `picture` is the chosen
  // file or null, and its name stands next to the button.
  const { text, picture } = editor.draft;
  return (
    <Section icon={texts.icon} title={tr(texts.add)}>
      <TextField
        label={tr(texts.text)}
        rows={kind === 'story' ? 1 : 3}
        onChange={(typed) => editor.write({ text: typed })}
        text={text}
      />
      <div className={form.buttons}>
        <button onClick={() => editor.addPicture()} type="button">
          <Icon size={20} src={add} />
          {tr('edit_profile_choose_image')}
        </button>
        <span className={styles.chosen}>
          {picture && (
            <span className={styles.picture}>
              <Picture picture={picture} />
            </span>
          )}
          <bdi>{picture?.name ?? tr('edit_profile_no_image_selected')}</bdi>
        </span>
      </div>
      <MainButton
        className={styles.publish}
        disabled={isBusy}
        icon={send}
        onClick={() => editor.publish()}
      >
        {tr(texts.publish)}
      </MainButton>
    </Section>
  );
});
