/*
 * Shows one room with its picture, names, network and member count. Two sibling buttons share the
 * card: a large one that enters the room and a star that toggles the favorite. The room's lock
 * state decides which overlay, live mark and member count appear. The list reuses cards for other
 * rooms, so everything shown is derived from the current entry and the controller; local state
 * kept here would carry over to the next room.
 */
import featuredMark from '@material-symbols/svg-400/rounded/crown-fill.svg';
import star from '@material-symbols/svg-400/rounded/star-fill.svg';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useId } from 'react';
import { DirectoryController } from '../../directory/directory_controller';
import type { ListedRoom } from '../../directory/room_list';
import { dirAndLang } from '../../i18n/direction';
import { networkName, roomName } from '../../i18n/room_names';
import { tr } from '../../i18n/translations';
import { parseHexColor } from '../../ui/colors';
import { Icon } from '../../ui/icon';
import { enterRoom } from '../entry/enter_room';
import { RoomImage } from '../shared/images';
import { NetworkIcon } from './network_icon';
import styles from './room_card.module.css';

/** A room in a list. Tapping the card enters the room; tapping the star adds it to the favorites. */
export const RoomCard = observer(({ entry }: { entry: ListedRoom }) => {
  const { room, network, featured } = entry;
  // Names the article and also describes the star button, so a screen reader can tell which room
  // each star belongs to. The id differs for each mounted card, even if a room is listed twice.
  const title = useId();
  // The star stays outside the enter button because HTML doesn't allow nested buttons, and a tap
  // on it must not enter the room. A color that can't be parsed falls back to gray, so the style
  // variable always has a value.
  return (
    <article
      aria-labelledby={title}
      className={styles.card}
      data-lock={room.lock}
      data-featured={featured}
      style={{ '--room': parseHexColor(room.color) ?? '#808080' } as CSSProperties}
    >
      <button className={styles.enter} onClick={() => enterRoom(room.number)} type="button">
        <Thumbnail entry={entry} />
        <span className={styles.text}>
          <span className={styles.title} {...dirAndLang(roomName(room))} id={title}>
            {roomName(room)}
          </span>
          <span className={styles.description} {...dirAndLang(room.description)}>
            {room.description || tr('room_without_description')}
          </span>
          <span className={styles.network}>
            {network && (
              <>
                <NetworkIcon network={network} size={18} />
                <span {...dirAndLang(networkName(network))}>{networkName(network)}</span>
              </>
            )}
            <bdi dir="ltr">#{room.number}</bdi>
          </span>
        </span>
        <Members entry={entry} />
      </button>
      <FavoriteStar describedBy={title} roomNumber={room.number} />
    </article>
  );
});

/**
 * The lock state has one value at a time, so at most one overlay covers the picture. The featured
 * mark is independent of it and can appear with either. The live mark needs a room that is both
 * busy and open, so a busy room with a door doesn't get it.
 */
function Thumbnail({ entry: { room, busy, featured } }: { entry: ListedRoom }) {
  return (
    <span className={styles.thumbnail}>
      <RoomImage path={room.imagePath} isFeatured={featured} />
      {room.lock === 'door' && (
        <span className={styles.lockOverlay}>
          <img alt={tr('entry_door')} src="/assets/images/kq_ui_room_gate.svg" width="35" />
        </span>
      )}
      {room.lock === 'closed' && (
        <span className={styles.lockOverlay}>
          <img alt={tr('rooms_private')} src="/assets/drawable/romlock1.png" width="32" />
        </span>
      )}
      {featured && (
        <span className={styles.featured}>
          <Icon size={15} src={featuredMark} />
        </span>
      )}
      {busy && room.lock === 'open' && <span className={styles.live} />}
    </span>
  );
}

/** The number of members. Hidden for rooms with a door. */
function Members({ entry: { room, busy } }: { entry: ListedRoom }) {
  // A tilde takes the place of the number for a room with a door. Closed and open rooms show their
  // count, including zero.
  return (
    <span className={styles.members} data-busy={busy}>
      {room.lock === 'door' ? (
        '~'
      ) : (
        <>
          <img alt={tr('users')} src="/assets/drawable/ic_userss.gif" width="18" />
          {room.memberCount}
        </>
      )}
    </span>
  );
}

interface FavoriteStarProps {
  readonly roomNumber: string;
  /**
   * The id of the element holding the room's name, not the name itself.
   */
  readonly describedBy: string;
}

/**
 * Reads the favorites itself, so a change to them can redraw the star without redrawing the rest
 * of the card. The label names the action of the next tap, while the data attribute carries the
 * present state for styling.
 */
const FavoriteStar = observer(({ roomNumber, describedBy }: FavoriteStarProps) => {
  const rooms = DirectoryController.current;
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
