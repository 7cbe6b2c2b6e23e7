import type { Profile } from '../../account/profile/profile_records';
import { AdaptiveImage } from '../../ui/adaptive_image';
import { backgroundSources } from '../shared/backgrounds';

/** The wide picture at the top of a profile: the cover or, if there is none, the background or the photo. */
export function Cover({ profile }: { readonly profile: Profile }) {
  const { cover, background, avatar } = profile;
  return (
    <AdaptiveImage fallback={null} sources={backgroundSources(cover || background || avatar)} />
  );
}
