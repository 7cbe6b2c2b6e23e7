import { observer } from 'mobx-react-lite';
import { HEARD_LEVEL, type MicSpeaker } from '../../../session/mic/mic_places';
import { roomVoice } from '../../../session/mic/room_voice';
import { useIsScreenVisible } from '../../../ui/screen_visibility';
import { useRerenderAfter } from '../../../ui/use_rerender_after';
import { useRoom } from '../room_context';
import styles from './level_bars.module.css';

/** How often the volume of a voice that arrives over a link is read. */
const READ_INTERVAL_MS = 250;
/** The minimum level at which each of the five bars lights up. */
const LEVELS = [12, 24, 36, 48, 60];

/** Bars that show how loudly somebody is speaking. `level` is between 0 and 100. */
function LevelBars({ level }: { readonly level: number }) {
  return (
    <span aria-hidden="true" className={styles.bars} data-heard={level >= HEARD_LEVEL}>
      {LEVELS.map((lowest) => (
        <span data-lit={level >= lowest} key={lowest} />
      ))}
    </span>
  );
}

/** Bars that show how loudly the user is speaking. A separate component, because it re-renders often. */
export const OwnLevelBars = observer(() => <LevelBars level={useRoom().mic.micInputLevel} />);

/**
 * Bars that show how loudly somebody else is speaking, according to the server or the link to their
 * phone. A separate component, because it re-renders often.
 */
export const SpeakerLevelBars = observer(({ speaker }: { readonly speaker: MicSpeaker }) => {
  useRerenderAfter(useIsScreenVisible() ? READ_INTERVAL_MS : null);
  const linkLevel = roomVoice().linkLevelOf(speaker.member?.nameId ?? 0);
  return <LevelBars level={Math.max(speaker.level, linkLevel)} />;
});
