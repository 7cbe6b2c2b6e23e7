import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode } from 'react';
import type { Person } from '../../../session/member_reader';
import { MemberFace } from '../members/member_face';
import { useRoom } from '../room_context';
import styles from './participant_video.module.css';
import { StreamView } from './stream_view';

interface ParticipantVideoProps {
  readonly stream: MediaStream | null;
  /** The member in the video. Their avatar is shown until the video starts. */
  readonly person: Person;
  readonly label: string;
  readonly isMirrored?: boolean;
  /** Shown over the video. */
  readonly children?: ReactNode;
}

/** The video in the window of a camera or a video call. */
export const ParticipantVideo = observer(
  ({ stream, person, label, isMirrored, children }: ParticipantVideoProps) => (
    <div
      className={styles.picture}
      style={{ '--stage': `${useRoom().windows.height}px` } as CSSProperties}
    >
      {stream ? (
        <StreamView isMirrored={isMirrored} label={label} stream={stream} />
      ) : (
        <span className={styles.face}>
          <MemberFace person={person} size={76} />
        </span>
      )}
      {children}
    </div>
  ),
);
