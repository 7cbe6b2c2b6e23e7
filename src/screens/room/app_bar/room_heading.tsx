/*
 * Shows the room's name and, unless the user has been removed from the room, a line about the mic.
 * RoomHeading reduces the user's own mic state and the list of speakers to a single state, which
 * styles the box and is passed down to choose the icon and its label. The title and details come
 * from the shared header texts, and a details value that isn't text holds the end time for a
 * countdown.
 */
import hand from '@material-symbols/svg-400/rounded/back_hand-fill.svg';
import micOff from '@material-symbols/svg-400/rounded/mic_off-fill.svg';
import micOn from '@material-symbols/svg-400/rounded/mic-fill.svg';
import { observer } from 'mobx-react-lite';
import { dirAndLang } from '../../../i18n/direction';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { ownAudibility } from '../../../session/mic/audibility';
import { currentRoomName } from '../../../session/room_name';
import { Icon } from '../../../ui/icon';
import { NameBadge } from '../members/name_badge';
import { Countdown } from '../mic/countdown';
import { micHeaderDetails, micHeaderTitle } from '../mic/header_texts';
import { useRoom } from '../room_context';
import styles from './room_heading.module.css';

/** The room's name, and the state of its mic. */
export const RoomHeading = observer(() => {
  const { mic } = useRoom();
  const { ownState, speakers } = mic;
  // A speaker without a member counts as not muted, so one such speaker is enough for 'others'.
  // For an empty list every() is true, but the next line then ignores the result.
  const others = speakers.every(({ member }) => member?.micSelfMuted) ? 'othersMuted' : 'others';
  // The user's own state wins: other speakers matter only while it is 'off'. With nobody on the
  // mic it stays 'off', which shows no icon.
  const state = ownState === 'off' && speakers.length > 0 ? others : ownState;
  return (
    <div className={styles.box} data-mic={state}>
      <h1 className={styles.room} {...dirAndLang(currentRoomName())}>
        {currentRoomName()}
      </h1>
      {!model.room.isRemoved && <Speaker state={state} />}
    </div>
  );
});

interface SpeakerProps {
  readonly state: keyof typeof STATE_ICONS | 'off';
}

/** Who is speaking, and how much time they have left. Only names are truncated, not other texts. */
const Speaker = observer(({ state }: SpeakerProps) => {
  const { mic: control } = useRoom();
  const primary = micHeaderTitle(control);
  const details = micHeaderDetails(control);
  const [speaker] = control.speakers;
  // The title is either the first speaker's nickname or some other text. Only a match marks it as
  // a name, which allows the badge beside it.
  const isName = primary === speaker?.nickname;
  return (
    <>
      <div className={styles.speaker}>
        <StateIcon state={state} />
        <p data-name={isName} {...dirAndLang(primary)}>
          {primary}
        </p>
        {isName && speaker.member && (
          <NameBadge look={speaker.member} nameId={speaker.member.nameId} />
        )}
        {typeof details !== 'string' && <Countdown endsAt={details.endsAt} showsHours />}
      </div>
      {typeof details === 'string' && details !== '' && <p className={styles.details}>{details}</p>}
    </>
  );
});

/**
 * The keys also define the states that SpeakerProps accepts, so a new state needs an entry here.
 */
const STATE_ICONS = {
  others: micOn,
  othersMuted: micOff,
  waiting: hand,
  heard: micOn,
  muted: micOff,
  unheard: micOff,
};

function stateLabel(state: keyof typeof STATE_ICONS): TranslationKey {
  const audibility = ownAudibility();
  // The user's own audibility, if there is any to report, takes precedence over the state passed
  // in. Without it, every state except 'waiting' and 'others' reads as muted.
  if (audibility) return audibility.textKey;
  if (state === 'waiting') return 'hand_raised';
  return state === 'others' ? 'on_mic_short' : 'call_muted';
}

const StateIcon = observer(({ state }: SpeakerProps) => {
  if (state === 'off') return null;
  return (
    <span aria-label={tr(stateLabel(state))} className={styles.icon} role="img">
      <Icon size={16} src={STATE_ICONS[state]} />
    </span>
  );
});
