import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode } from 'react';
import { MemberFace } from '../members/member_face';
import { useRoom } from '../room_context';
import styles from './picture.module.css';
import { StreamView } from './stream_view';

interface PictureProps {
  readonly stream: MediaStream | null;
  /** Of the member that it shows, whose face stands in until the picture comes. */
  readonly nameId: number;
  readonly label: string;
  readonly isMirrored?: boolean;
  /** Lies over the picture. */
  readonly children?: ReactNode;
}

/** What a camera shows in a window of the room. */
export const Picture = observer(({ stream, nameId, label, isMirrored, children }: PictureProps) => (
  <div
    className={styles.picture}
    style={{ '--stage': `${useRoom().windows.height}px` } as CSSProperties}
  >
    {stream ? (
      <StreamView isMirrored={isMirrored} label={label} stream={stream} />
    ) : (
      <span className={styles.face}>
        <MemberFace nameId={nameId} size={76} />
      </span>
    )}
    {children}
  </div>
));
