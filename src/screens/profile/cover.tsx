import type { Profile } from '../../account/profile/profile_records';
import { AdaptiveImage } from '../../ui/adaptive_image';
import { backgroundSources } from '../shared/backgrounds';

/** The wide picture of a profile, as everybody sees it: the cover, or else the background, or else the photo. */
export function Cover({ profile }: { readonly profile: Profile }) {
  const { cover, background, avatar } = profile;
  return (
    <AdaptiveImage fallback={null} sources={backgroundSources(cover || background || avatar)} />
  );
}
