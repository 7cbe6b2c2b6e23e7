import person from '@material-symbols/svg-400/rounded/person.svg';
import { AdaptiveImage } from '../../ui/adaptive_image';
import { Icon } from '../../ui/icon';
import { pictureSources } from '../shared/media_sources';
import styles from './face.module.css';

/** The round picture of a profile. */
export function Face({ avatar }: { readonly avatar: string }) {
  return (
    <span className={styles.face}>
      <AdaptiveImage fallback={<Icon size={44} src={person} />} sources={pictureSources(avatar)} />
    </span>
  );
}
