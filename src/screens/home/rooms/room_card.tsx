import star from '@material-symbols/svg-400/rounded/star-fill.svg';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useId } from 'react';
import { tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { CustomRoomsImage } from '../../shared/photos';
import { showRoomLoginDialog } from './login/room_login_dialog';
import { networkName, roomName } from './names';
import { networkIcon } from './network_icon';
import styles from './room_card.module.css';
import type { ListedRoom } from './room_list';
import { RoomsCtrl } from './rooms_ctrl';

/** How a room is entered: freely, with a word, or past its door. */
type Entrance = 'open' | 'locked' | 'door';

const ENTRANCES: Readonly<Record<string, Entrance>> = { 1: 'locked', 2: 'door' };

/** One room of a list: a tap enters it, a tap on its star makes it a favourite. */
export const RoomCard = observer(({ entry }: { entry: ListedRoom }) => {
  const { room, network, featured } = entry;
  const title = useId();
  const entrance = ENTRANCES[room.All_lock] ?? 'open';
  return (
    <article
      aria-labelledby={title}
      className={styles.card}
      data-entrance={entrance}
      data-featured={featured}
      style={{ '--room': roomColor(room.All_style) } as CSSProperties}
    >
      <button
        className={styles.enter}
        onClick={() => showRoomLoginDialog(room.All_number)}
        type="button"
      >
        <Thumbnail entrance={entrance} entry={entry} />
        <span className={styles.words}>
          <span className={styles.title} dir="auto" id={title}>
            {roomName(room)}
          </span>
          <span className={styles.description} dir="auto">
            {room.All_desc || 'غرفة Kestro'}
          </span>
          <span className={styles.network}>
            {network && (
              <>
                {networkIcon(network.Web_image, network.Web_name_ar, network.Web_name_en, 18)}
                <span dir="auto">{networkName(network)}</span>
              </>
            )}
            <bdi dir="ltr">#{room.All_number}</bdi>
          </span>
        </span>
        <Users busy={entry.busy} count={room.All_count} entrance={entrance} />
      </button>
      <FavoriteStar describedBy={title} roomNumber={room.All_number} />
    </article>
  );
});

interface ThumbnailProps {
  readonly entry: ListedRoom;
  readonly entrance: Entrance;
}

function Thumbnail({ entry: { room, busy, featured }, entrance }: ThumbnailProps) {
  return (
    <span className={styles.thumbnail}>
      <CustomRoomsImage path={room.All_image} roomSize={room.All_size} />
      {entrance === 'door' && (
        <span className={styles.closed}>
          <img alt="" src="/assets/images/kq_ui_room_gate.svg" width="35" />
        </span>
      )}
      {entrance === 'locked' && (
        <span className={styles.closed}>
          <img alt="" src="/assets/drawable/romlock1.png" width="32" />
        </span>
      )}
      {featured && (
        <span className={styles.featured}>
          <Icon size={14} src={star} />
        </span>
      )}
      {busy && entrance === 'open' && <span className={styles.live} />}
    </span>
  );
}

interface UsersProps {
  readonly count: string;
  readonly busy: boolean;
  readonly entrance: Entrance;
}

/** How many are inside; who stands at a door doesn't learn it. */
function Users({ count, busy, entrance }: UsersProps) {
  return (
    <span className={styles.users} data-busy={busy}>
      {entrance === 'door' ? (
        '~'
      ) : (
        <>
          <img alt={tr('users')} src="/assets/drawable/ic_userss.gif" width="18" />
          {count}
        </>
      )}
    </span>
  );
}

interface FavoriteStarProps {
  readonly roomNumber: string;
  readonly describedBy: string;
}

const FavoriteStar = observer(({ roomNumber, describedBy }: FavoriteStarProps) => {
  const rooms = RoomsCtrl.current;
  const favorite = rooms.favorites.has(roomNumber);
  return (
    <button
      aria-describedby={describedBy}
      aria-label={tr(favorite ? 'remove_from_favorites' : 'add_to_favorites')}
      className={styles.star}
      data-favorite={favorite}
      onClick={() => rooms.toggleFavorite(roomNumber)}
      type="button"
    >
      <span>
        <Icon size={20} src={star} />
      </span>
    </button>
  );
});

function roomColor(style: string): string {
  const digits = /^#?([0-9a-f]{6})$/i.exec(style)?.[1];
  return `#${digits ?? '808080'}`;
}
