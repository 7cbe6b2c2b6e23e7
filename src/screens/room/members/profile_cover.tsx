import { AdaptiveImage } from '../../../ui/adaptive_image';
import { backgroundSources } from '../../shared/backgrounds';
import styles from './profile_cover.module.css';

/** The background picture that a member has chosen for their name. */
export function ProfileCover({ background }: { readonly background: string }) {
  return (
    <span className={styles.cover}>
      <AdaptiveImage fallback={null} sources={backgroundSources(background)} />
    </span>
  );
}
