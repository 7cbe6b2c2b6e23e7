/*
 * Draws the current entrance as a picture with a caption, or nothing while there is none. It
 * observes the session's entrance state and keeps none of its own, so showing and hiding are
 * decided there.
 */
import crown from '@material-symbols/svg-400/rounded/workspace_premium-fill.svg';
import { observer } from 'mobx-react-lite';
import { createPortal } from 'react-dom';
import { tr } from '../../../i18n/translations';
import { shownNick } from '../../../model/nicknames';
import { shownEntrance } from '../../../session/members/entrances';
import { AdaptiveImage } from '../../../ui/adaptive_image';
import { Icon } from '../../../ui/icon';
import { Name } from '../../../ui/name';
import { screenArea } from '../../../ui/screen_area';
import { uploadedPictureSources } from '../../shared/images';
import styles from './entrance_overlay.module.css';

/** Shows a member's entrance effect over the whole app, without intercepting taps. */
export const EntranceOverlay = observer(() => {
  const entrance = shownEntrance();
  if (!entrance) return null;
  const { nickname, title, address, durationMs } = entrance;
  const aura = (
    <span className={styles.aura}>
      <Icon size={88} src={crown} />
    </span>
  );
  // The portal places the overlay in the screen area, which must already exist, instead of inside
  // the parent's element. The key changes with the nickname or address, so another entrance gets a
  // fresh element and its animation starts anew. A duration of 5000 ms gives an animation duration
  // of 900 ms.
  return createPortal(
    <div
      className={styles.overlay}
      key={`${nickname} ${address}`}
      role="status"
      style={{ animationDuration: `${durationMs * 0.18}ms` }}
    >
      <div className={styles.effect}>
        <AdaptiveImage
          fallback={aura}
          fit="contain"
          loading={aura}
          sources={uploadedPictureSources(address)}
        />
      </div>
      <p className={styles.caption}>
        <Name>{shownNick(nickname)}</Name> {title ? `• ${title}` : tr('entered_in_style')}
      </p>
    </div>,
    screenArea()!,
  );
});
