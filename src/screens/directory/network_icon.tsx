/*
 * Picks an image address for a network and prepares what to show without one. The country is
 * looked up first, because it decides both the special Syrian image and the flag in the fallback.
 */
import globe from '@material-symbols/svg-400/rounded/globe.svg';
import type { Network } from '../../model/directory';
import { platform } from '../../platform/platform';
import { AdaptiveImage } from '../../ui/adaptive_image';
import { Icon } from '../../ui/icon';
import { emojiFlag, findCountryCode } from '../shared/country_flag';
import styles from './network_icon.module.css';

const SYRIAN_FLAG = '/assets/images/kq_syria_new.svg';

interface NetworkIconProps {
  readonly network: Network;
  /** In pixels. */
  readonly size: number;
}

/** A network's icon: its own image or, if it has none, its country's flag or a globe. */
export function NetworkIcon({ network, size }: NetworkIconProps) {
  const { nameAr, nameEn, imagePath } = network;
  // Both names and the image path are searched, so a network without a usable image can still get
  // a flag.
  const country = findCountryCode(nameAr, nameEn, imagePath);
  // Emoji fonts on phones still show Syria's former flag.
  const address = country === 'SY' ? SYRIAN_FLAG : imageSource(imagePath);
  return (
    <AdaptiveImage
      fallback={
        <span aria-hidden="true" className={styles.icon} style={{ width: size, height: size }}>
          {country ? (
            <span style={{ fontSize: size * 0.78 }}>{emojiFlag(country)}</span>
          ) : (
            <Icon size={size * 0.72} src={globe} />
          )}
        </span>
      }
      fit="contain"
      height={size}
      sources={address ? [address] : []}
      width={size}
    />
  );
}

/**
 * A number from 0 to 70 names a bundled icon on the web server, and leading zeros are dropped:
 * "007" gives n7.png. "71" goes on to the address check, which rejects it.
 */
function imageSource(image: string): string | undefined {
  const { web } = platform.network.servers;
  const address =
    /^\d+$/.test(image) && Number(image) <= 70
      ? `${web}/assets/legacy/network-icons/n${Number(image)}.png`
      : imageAddress(image, web);
  return address && platform.network.pictureSource(address);
}

/**
 * Accepts text with a slash or a known image extension. A relative path such as "a/b.png" is
 * resolved against the web server; other text gives undefined, as does an address that can't be
 * parsed.
 */
function imageAddress(image: string, web: string): string | undefined {
  if (!/^(https?:)?\/\/|\.(png|jpe?g|webp|svg)|\//i.test(image)) return undefined;
  return URL.canParse(image, web) ? new URL(image, web).href : undefined;
}
