/*
 * Builds the room's top bar from small observers, each of which reads its own part of the model
 * and so rerenders separately from the others. They all end in BarButton, which adds the haptic
 * click, the count and the pressed state, then hands the pressed element to the caller's handler.
 * State is shared through the global model and the room context; the buttons keep none of their
 * own.
 */
import door from '@material-symbols/svg-400/rounded/door_front.svg';
import forum from '@material-symbols/svg-400/rounded/forum-fill.svg';
import group from '@material-symbols/svg-400/rounded/group-fill.svg';
import menu from '@material-symbols/svg-400/rounded/more_vert.svg';
import soundOff from '@material-symbols/svg-400/rounded/volume_off-fill.svg';
import soundOn from '@material-symbols/svg-400/rounded/volume_up-fill.svg';
import { observer } from 'mobx-react-lite';
import type { MouseEvent } from 'react';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { platform } from '../../../platform/platform';
import { conversations } from '../../../session/chat/conversations';
import { isStaff } from '../../../session/members/rights';
import { muteRoomSound } from '../../../session/mic/mic_mutes';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { roomPalette } from '../../../ui/room_palette';
import { showDoorQueueSheet } from '../door/door_queue_sheet';
import { useWideWindow } from '../members/wide_window';
import { showRoomMenu } from '../menus/room_menu';
import { useRoom } from '../room_context';
import { barGradient } from '../room_surfaces';
import styles from './room_app_bar.module.css';
import { RoomHeading } from './room_heading';

/** The room's top bar. The members button comes first, on the side from which the members drawer opens. */
export const RoomAppBar = observer(() => {
  const room = useRoom();
  const { primary, second, onPrimary } = roomPalette();
  return (
    <header className={styles.bar} style={{ ...barGradient(primary, second), color: onPrimary }}>
      <MembersButton />
      {model.room.isActivePage && <SoundButton />}
      <RoomHeading />
      <DoorButton />
      <PrivateButton />
      <BarButton
        icon={menu}
        tooltip="menu_tooltip"
        onPress={(button) => showRoomMenu(room, button)}
      />
    </header>
  );
});

const MembersButton = observer(() => {
  const room = useRoom();
  // The window's width decides both what a press toggles and which flag shows as on. The two must
  // switch together: in a wide window the panel belongs to the room context, while the drawer's
  // open state is read from the model. Only the drawer is given the button's element.
  const isWide = useWideWindow();
  return (
    <BarButton
      count={model.room.members.size}
      icon={group}
      tooltip="users_tooltip"
      onPress={(button) => (isWide ? room.toggleMemberPanel() : room.toggleDrawer(button))}
      isOn={isWide ? room.isMemberPanelOpen : model.room.isMembersDrawerOpen}
    />
  );
});

const SoundButton = observer(() => {
  // Sound counts as off if the user muted it or if it is blocked, so the icon shows what can
  // really be heard. A press while it is off calls muteRoomSound(false), even when blocking is the
  // only cause.
  const isOff = model.room.soundMuted || model.isSoundBlocked;
  return (
    <BarButton
      icon={isOff ? soundOff : soundOn}
      isHighlighted={isOff}
      isOn={!isOff}
      label={tr('call_sound')}
      tooltip="mute_unmute"
      onPress={() => muteRoomSound(!isOff)}
    />
  );
});

/** Shown to staff while the room has a door or somebody is waiting at it. */
const DoorButton = observer(() => {
  const count = model.room.doorRequests.length;
  // Requests keep the button visible after the lock changes: with another lock and 2 people
  // waiting, staff can still open the queue.
  const hasDoor = model.room.settings.lock === 'door' || count > 0;
  if (!hasDoor || !isStaff()) return null;
  return (
    <BarButton count={count} icon={door} tooltip="door_requests" onPress={showDoorQueueSheet} />
  );
});

const PrivateButton = observer(() => {
  // An open conversation and the inbox both count as private. From either, a press leads back to
  // the public chat; from the public chat, it opens the inbox.
  const isPrivate = model.room.openPeerNickname !== '' || model.room.isInboxOpen;
  return (
    <BarButton
      count={conversations.unreadCount()}
      icon={forum}
      tooltip="private_tooltip"
      onPress={() => (isPrivate ? conversations.openPublicChat() : conversations.openInbox())}
      isOn={isPrivate}
    />
  );
});

interface BarButtonProps {
  readonly icon: string;
  readonly tooltip: TranslationKey;
  readonly onPress: (button: HTMLElement) => void;
  /** Shown beside the icon, unless it is 0. */
  readonly count?: number;
  /** For toggle buttons: whether the feature is on. */
  readonly isOn?: boolean;
  /** Highlights the button; by default, if `isOn` is true. */
  readonly isHighlighted?: boolean | undefined;
  /** For toggle buttons: the feature's name, if the tooltip describes an action instead. */
  readonly label?: string;
}

const BarButton = observer((props: BarButtonProps) => {
  // The default for isHighlighted applies only when the prop is undefined. SoundButton passes its
  // own value to reverse the rule, so that the button stands out while the sound is off.
  const {
    icon,
    tooltip,
    onPress,
    count = 0,
    isOn,
    isHighlighted = isOn,
    label = tr(tooltip),
  } = props;
  const press = (event: MouseEvent<HTMLElement>) => {
    platform.phone.selectionClick();
    // currentTarget is the button itself, even when the click lands on the icon or the count
    // inside it.
    onPress(event.currentTarget);
  };
  // With a count of 120 the badge shows 99+, but the label still has the full 120. Buttons without
  // isOn get no aria-pressed, so they aren't presented as toggles.
  return (
    <IconButton
      aria-pressed={isOn}
      className={styles.button}
      data-marked={isHighlighted}
      icon={
        <>
          <Icon src={icon} />
          {count > 0 && <span className={styles.count}>{count > 99 ? '99+' : count}</span>}
        </>
      }
      label={count > 0 ? `${label} ${count}` : label}
      onClick={press}
      title={tr(tooltip)}
    />
  );
});
