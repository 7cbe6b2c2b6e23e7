import person from '@material-symbols/svg-400/rounded/person-fill.svg';
import { AdaptiveImage, PaintedBox, type PictureBox } from './adaptive_image';
import styles from './avatar_icon.module.css';
import { Icon } from './icon';

const EVERYBODY_ICON = 'assets/images/icons/users.png';
/** The icons that members choose from, numbered from 0. */
export const AVATAR_COUNT = 54;
const FIRST_SVG = 42;

/**
 * The icons that have come, by their address. A busy room shows each of them many times a second;
 * without somebody who holds it, the browser forgets it between two lines and fetches it anew.
 */
const loadedIcons = new Map<string, HTMLImageElement>();

interface AvatarIconProps extends PictureBox {
  /** Such as "us12", "12" or a picture's whole path; "All" stands for the public chat. */
  readonly code: string;
}

/** The avatar icon of a member. */
export function AvatarIcon({ code, ...box }: AvatarIconProps) {
  const source = `/${avatarIconPath(code)}`;
  if (loadedIcons.has(source)) return <PaintedBox {...box} source={source} />;
  return (
    <AdaptiveImage
      {...box}
      fallback={
        <span className={styles.fallback} style={{ width: box.width, height: box.height }}>
          <Icon size={18} src={person} />
        </span>
      }
      onLoad={() => loadedIcons.set(source, Object.assign(new Image(), { src: source }))}
      sources={[source]}
    />
  );
}

export function avatarIconPath(code: string): string {
  const trimmed = code.trim();
  if (trimmed === 'All' || trimmed === EVERYBODY_ICON) return EVERYBODY_ICON;
  const index = avatarIconIndex(trimmed);
  return `assets/drawable/user_icon/us${index}.${index < FIRST_SVG ? 'png' : 'svg'}`;
}

/** The last one or two digits of the code, else the first ones found in it. */
function avatarIconIndex(code: string): number {
  const digits =
    /(\d{1,2})(?:\.(?:png|svg|webp|gif|jpe?g))?$/i.exec(code)?.[1] ?? /\d{1,2}/.exec(code)?.[0];
  return Math.min(Number(digits ?? 0), AVATAR_COUNT - 1);
}
