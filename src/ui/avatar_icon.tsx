import { asNickname } from '../model/nicknames';
import { AdaptiveImage, type ImageBox, LoadedImage } from './adaptive_image';
import { defaultAvatarOf } from './default_avatar';

const EVERYBODY_ICON = 'assets/images/icons/users.png';
/** The number of avatar icons that members can choose from, numbered from 0. */
export const AVATAR_COUNT = 54;
const FIRST_SVG = 42;

/**
 * Loaded icons by URL. Without a reference, browsers drop an icon as soon as it isn't displayed,
 * and a busy room would download the same icons many times a second.
 */
const loadedIcons = new Map<string, HTMLImageElement>();

interface AvatarIconProps extends ImageBox {
  /** The icon's code, such as "us12", "12" or the path of an image; "All" stands for the public chat. */
  readonly code: string;
  /** The person's nickname, which determines the default avatar. */
  readonly name?: string;
}

/** A person's avatar icon, or a default avatar if they haven't chosen one or it can't be loaded. */
export function AvatarIcon({ code, name = '', ...box }: AvatarIconProps) {
  if (!isIconChosen(code)) return <DefaultAvatar {...box} name={name} />;
  const source = `/${avatarIconPath(code)}`;
  if (loadedIcons.has(source)) return <LoadedImage {...box} source={source} />;
  return (
    <AdaptiveImage
      {...box}
      fallback={<DefaultAvatar {...box} name={name} />}
      onLoad={() => loadedIcons.set(source, Object.assign(new Image(), { src: source }))}
      sources={[source]}
    />
  );
}

function DefaultAvatar({ name, ...box }: ImageBox & { readonly name: string }) {
  return <LoadedImage {...box} {...defaultAvatarOf(asNickname(name))} />;
}

/** Whether the person has chosen an icon. Icon 0 means none. */
export function isIconChosen(code: string): boolean {
  const trimmed = code.trim();
  return trimmed === 'All' || trimmed === EVERYBODY_ICON || avatarIconIndex(trimmed) > 0;
}

export function avatarIconPath(code: string): string {
  const trimmed = code.trim();
  if (trimmed === 'All' || trimmed === EVERYBODY_ICON) return EVERYBODY_ICON;
  const index = avatarIconIndex(trimmed);
  return `assets/drawable/user_icon/us${index}.${index < FIRST_SVG ? 'png' : 'svg'}`;
}

/**
 * Extracts the icon's number from its code: the last digits before the end or file extension,
 * otherwise the first ones.
 */
function avatarIconIndex(code: string): number {
  const digits =
    /(\d{1,2})(?:\.(?:png|svg|webp|gif|jpe?g))?$/i.exec(code)?.[1] ?? /\d{1,2}/.exec(code)?.[0];
  return Math.min(Number(digits ?? 0), AVATAR_COUNT - 1);
}
