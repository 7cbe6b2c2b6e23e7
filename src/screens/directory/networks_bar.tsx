/*
 * Builds a scrollable row of cards, starting with one for all networks and then the featured
 * network, if present. A tap changes the selection in the directory controller; each card observes
 * that selection and updates its pressed state. The arrow buttons move the row without selecting
 * anything.
 */
import previous from '@material-symbols/svg-400/rounded/chevron_left.svg';
import next from '@material-symbols/svg-400/rounded/chevron_right.svg';
import grid from '@material-symbols/svg-400/rounded/grid_view.svg';
import star from '@material-symbols/svg-400/rounded/star-fill.svg';
import swap from '@material-symbols/svg-400/rounded/swap_horiz.svg';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useRef } from 'react';
import { DirectoryController } from '../../directory/directory_controller';
import { FEATURED_NETWORK } from '../../directory/room_list';
import { dirAndLang, direction } from '../../i18n/direction';
import { networkName } from '../../i18n/room_names';
import { tr, withColon } from '../../i18n/translations';
import type { Network } from '../../model/directory';
import { model } from '../../model/model';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { NetworkIcon } from './network_icon';
import styles from './networks_bar.module.css';

/**
 * The distance that one tap on an arrow button moves the row.
 */
const SCROLL_STEP_PX = 220;

/** A horizontal list of networks. Tapping a network shows only its rooms. */
export const NetworksBar = observer(() => {
  const strip = useRef<HTMLUListElement>(null);
  const rooms = DirectoryController.current;
  const { directory } = model;
  // Positive steps go towards the end of the row. In right-to-left layouts the end is on the left,
  // where scroll offsets are negative, so the sign flips: one step forward is 220 in English and
  // -220 in Arabic.
  const scroll = (steps: 1 | -1) =>
    strip.current?.scrollBy({
      left: steps * SCROLL_STEP_PX * (direction.isRtl ? -1 : 1),
      behavior: 'smooth',
    });

  // The first card counts all rooms in the directory, whatever filters are active.
  return (
    <section aria-label={tr('swipe_networks_hint')} className={styles.bar}>
      <header className={styles.hint}>
        <Icon size={16} src={swap} />
        <p>{tr('swipe_networks_hint')}</p>
        <IconButton
          icon={previous}
          label={tr('networks_previous')}
          size={20}
          onClick={() => scroll(-1)}
        />
        <IconButton icon={next} label={tr('networks_next')} size={20} onClick={() => scroll(1)} />
      </header>
      <ul className={styles.strip} ref={strip}>
        <NetworkCard
          details={roomsText(directory.rooms.length)}
          icon={<Icon size={24} src={grid} />}
          id=""
          onTap={() => rooms.selectAllNetworks()}
          title={tr('all_networks')}
        />
        {featuredFirst(directory.regularNetworks).map((network) => (
          <NetworkCard
            details={detailsOf(network)}
            icon={iconOf(network)}
            id={network.id}
            key={network.id}
            onTap={() => rooms.selectNetwork(network.id)}
            title={networkName(network)}
          />
        ))}
      </ul>
    </section>
  );
});

interface NetworkCardProps {
  /**
   * Compared with the controller's selected network to decide whether the card is pressed, so it
   * must be unique in the row.
   */
  readonly id: string;
  readonly title: string;
  /**
   * The finished second line of the card, already translated and with its counts filled in.
   */
  readonly details: string;
  readonly icon: ReactNode;
  readonly onTap: () => void;
}

/**
 * Observes the selection itself, so a new choice updates the cards without redrawing the whole
 * bar.
 */
const NetworkCard = observer(({ id, title, details, icon, onTap }: NetworkCardProps) => (
  <li>
    <button
      aria-pressed={DirectoryController.current.selectedNetworkId === id}
      className={styles.card}
      onClick={onTap}
      type="button"
    >
      <span className={styles.icon}>{icon}</span>
      <span className={styles.text}>
        <strong className={styles.title} {...dirAndLang(title)}>
          {title}
        </strong>
        <span className={styles.details}>{details}</span>
      </span>
    </button>
  </li>
));

/**
 * Moves the featured network to the front and keeps the others in their given order: A, featured,
 * B becomes featured, A, B. Without a featured network the order is unchanged. The result is a new
 * array, so the model's list isn't reordered.
 */
function featuredFirst(networks: readonly Network[]): readonly Network[] {
  const isFeatured = (network: Network) => network.id === FEATURED_NETWORK;
  return [...networks.filter(isFeatured), ...networks.filter((network) => !isFeatured(network))];
}

/**
 * The featured network's count comes from the directory's list of featured rooms instead of the
 * network's own room count, and its user count is left out. Other networks show both numbers from
 * their own record.
 */
function detailsOf(network: Network): string {
  return network.id === FEATURED_NETWORK
    ? roomsText(model.directory.featuredRooms.length)
    : `${withColon(tr('users'))} ${network.memberCount}  •  ${roomsText(network.roomCount)}`;
}

function roomsText(count: number): string {
  return `${withColon(tr('rooms_count'))} ${count}`;
}

/**
 * The star stands in for the featured network only while it has no image path. In other cases the
 * network icon chooses between an image, a flag and a globe.
 */
function iconOf(network: Network): ReactNode {
  return network.id === FEATURED_NETWORK && !network.imagePath ? (
    <span className={styles.star}>
      <Icon size={26} src={star} />
    </span>
  ) : (
    <NetworkIcon network={network} size={31} />
  );
}
