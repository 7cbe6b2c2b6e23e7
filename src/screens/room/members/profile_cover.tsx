import { platform } from '../../../platform/platform';
import { AdaptiveImage } from '../../../ui/adaptive_image';
import styles from './profile_cover.module.css';

/** The picture that a member has chosen to lie behind their name. */
export function ProfileCover({ background }: { readonly background: string }) {
  return (
    <span className={styles.cover}>
      <AdaptiveImage fallback={null} sources={coverSources(background.trim())} />
    </span>
  );
}

const FOLDER = '/assets/images/file_back';

function coverSources(code: string): readonly string[] {
  if (/^https?:/.test(code)) return [platform.network.pictureSource(code)];
  const old = /^back0([1-3])$/.exec(code);
  if (old) return [`${FOLDER}/back0${Number(old[1]) - 1}.png`];
  const isPicture = /^[1-9]\d?$/.test(code) && Number(code) <= 38;
  return isPicture ? [`${FOLDER}/bk${code}.png`] : [];
}
