/*
 * Finds the pictures or video for a product and plays them in a dialog. `hasPreview` is a quick
 * check on the product alone, while `showPreview` lets `previewOf` work out the real sources,
 * which can wait for the entrance catalogue and can still come out empty. An entrance found there
 * takes precedence over the product's own fields. Whether an address counts as a video decides
 * both how its sources are built and which element shows them.
 */
import sparkles from '@material-symbols/svg-400/rounded/star_shine.svg';
import { useState } from 'react';
import { entranceCatalogue } from '../../account/store/entrance_catalogue';
import { localizedText, type Product } from '../../account/store/products';
import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { pictureUrls } from '../../remote/endpoints';
import { AdaptiveImage } from '../../ui/adaptive_image';
import { showDialog } from '../../ui/dialogs';
import { Icon } from '../../ui/icon';
import { Loading } from '../../ui/loading';
import { NoticeCard } from '../../ui/notice_card';
import { rememberScreen } from '../../ui/remember_screen';
import { showNotice } from '../../ui/snack_bars';
import { uploadedPictureSources } from '../shared/images';
import { messagePictureSources } from '../shared/media_sources';
import styles from './preview.module.css';

const PREVIEWABLE: readonly Product['kind'][] = ['premium_entrance', 'entry_cover', 'sound_emoji'];

export function hasPreview({ kind, image, assetRef }: Product): boolean {
  return PREVIEWABLE.includes(kind) && (image !== '' || assetRef !== '');
}

interface Preview {
  readonly title: string;
  readonly sources: readonly string[];
  readonly isVideo: boolean;
}

/** Shows what the product looks like in use. */
export async function showPreview(product: Product): Promise<void> {
  // Must be taken before the wait below, so that a user who has moved on meanwhile doesn't get a
  // dialog over another screen.
  const isStillHere = rememberScreen();
  const { title, sources, isVideo } = await previewOf(product);
  if (!isStillHere()) return;
  // Also guarantees the first source, which is the only one that `Video` gets.
  if (sources.length === 0) {
    return showNotice(tr('store_try'), tr('store_nothing_to_try'));
  }
  await showDialog({
    label: title,
    content: (close) => (
      <NoticeCard actions={[{ label: tr('close'), run: () => close() }]} title={title}>
        <div className={styles.stage}>
          {isVideo ? (
            <Video url={sources[0]!} />
          ) : (
            <AdaptiveImage
              fallback={
                <span className={styles.missing}>
                  <Icon size={72} src={sparkles} />
                </span>
              }
              fit="contain"
              loading={<Loading />}
              sources={sources}
            />
          )}
        </div>
      </NoticeCard>
    ),
  });
}

/**
 * Muted and inline because browsers commonly block autoplay with sound, and phones may otherwise
 * switch to full screen.
 */
function Video({ url }: { url: string }) {
  const [isLoaded, setIsLoaded] = useState(false);
  const source = platform.network.videoSource(url);
  return (
    <>
      <video autoPlay loop muted onLoadedData={() => setIsLoaded(true)} playsInline src={source} />
      {!isLoaded && <Loading />}
    </>
  );
}

async function previewOf({ kind, names, image, assetRef }: Product): Promise<Preview> {
  const title = localizedText(names);
  const isAddress = /^https?:\/\//.test(assetRef);
  // Only a premium entrance waits for the catalogue; its `assetRef` is the id to look up. Other
  // kinds give false at once.
  const entrance = kind === 'premium_entrance' && (await entranceCatalogue.find(assetRef));
  if (entrance) {
    const { titles, effectUrl, thumbUrl, effectType, localAsset } = entrance;
    const address = effectUrl || thumbUrl;
    // The type describes the effect, not the thumbnail. With type "webm", no effect address and
    // the thumbnail "a.png", the result is false and the thumbnail is shown as a picture.
    const isVideo = isVideoAddress(address) || (effectUrl !== '' && isVideoType(effectType));
    return {
      title: localizedText(titles) || title,
      sources: address ? sourcesOf(address, isVideo) : messagePictureSources(localAsset),
      isVideo,
    };
  }
  // An `assetRef` that isn't a web address can't be loaded directly, so the product's image is
  // used. For a sound emoji, the image is used in either case.
  const address = isAddress && kind !== 'sound_emoji' ? assetRef : image;
  const isVideo = isVideoAddress(address);
  return { title, sources: sourcesOf(address, isVideo), isVideo };
}

const isVideoType = (type: string) => ['video', 'mp4', 'webm'].includes(type);
/**
 * Not tied to the end of the address, so that "a.MP4?x=1" counts as well.
 */
const isVideoAddress = (address: string) => /\.(mp4|webm)/i.test(address);

function sourcesOf(address: string, isVideo: boolean): readonly string[] {
  return isVideo ? pictureUrls(address) : uploadedPictureSources(address);
}
