import touch from '@material-symbols/svg-400/rounded/touch_app-fill.svg';
import { observer } from 'mobx-react-lite';
import { direction } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { Icon } from '../../../ui/icon';
import styles from './sound_blocked_bar.module.css';

/** Asks the user to touch the screen, since the browser blocks all sound until they do. */
export const SoundBlockedBar = observer(() => {
  const { calledMember, soundMuted } = model.room;
  const isSoundExpected = !soundMuted || calledMember !== 0;
  if (!model.isSoundBlocked || !isSoundExpected) return null;
  return (
    <p className={styles.bar} dir={direction.current} role="status">
      <Icon size={20} src={touch} />
      {tr('room_sound_needs_touch')}
    </p>
  );
});
