import photo from '@material-symbols/svg-400/rounded/image.svg';
import camera from '@material-symbols/svg-400/rounded/photo_camera.svg';
import gift from '@material-symbols/svg-400/rounded/redeem.svg';
import games from '@material-symbols/svg-400/rounded/sports_esports.svg';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { isRegistered } from '../../../model/name_ids';
import { memberOf } from '../../../session/members/peers';
import { showMenu } from '../../../ui/menu/menu';
import { navigation } from '../../../ui/navigation';
import { showNotice } from '../../../ui/snack_bars';
import { showGiftDialog } from '../menus/gift_dialog';
import type { RoomController } from '../room_controller';

/** Opens the menu for sharing something other than text: photos, the user's camera, gifts and games. */
export function showMoreActions({ composer, cameras }: RoomController, button: HTMLElement): void {
  void showMenu({
    label: tr('more_actions'),
    anchor: button,
    entries: [
      { label: tr('quick_send_photo'), icon: photo, run: () => void composer.sendPhoto() },
      {
        label: tr(cameras.isOwnCameraOn ? 'stop_camera' : 'start_camera'),
        icon: camera,
        run: () => void cameras.toggleCamera(),
      },
      { label: tr('send_gift'), icon: gift, run: openGiftDialog },
      { label: tr('games'), icon: games, run: () => navigation.open('/GamesScr') },
    ],
  });
}

/**
 * Opens the gift dialog for the peer of the open conversation. Guests can't receive gifts, since
 * they have no account.
 */
function openGiftDialog(): void {
  const { openConversation } = model.room;
  const peer = openConversation && memberOf(openConversation);
  if (openConversation && !peer) showNotice(tr('gift'), tr('user_not_found'));
  else if (!peer || !isRegistered(peer.nameId))
    showNotice(tr('gift'), tr('gift_open_private_first'));
  else showGiftDialog(peer);
}
