import photo from '@material-symbols/svg-400/rounded/image.svg';
import gift from '@material-symbols/svg-400/rounded/redeem.svg';
import games from '@material-symbols/svg-400/rounded/sports_esports.svg';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { showMenu } from '../../../ui/menu/menu';
import type { Point } from '../../../ui/menu/place';
import { navigation } from '../../../ui/navigation';
import type { Composer } from '../composer';
import { showGiftDialog } from '../menus/gift_dialog';
import { showNotice } from '../notice';

/** Offers what else than words the user can send. */
export function showMoreActions(composer: Composer, anchor: Point): void {
  void showMenu({
    label: tr('more_actions'),
    anchor,
    entries: [
      { label: tr('quick_send_photo'), icon: photo, run: () => void composer.sendPhoto() },
      { label: tr('send_gift'), icon: gift, run: giveToPeer },
      { label: tr('games'), icon: games, run: () => navigation.open('/GamesScr') },
    ],
  });
}

/** A gift is for the member of the open conversation. Guests have no account that could keep it. */
function giveToPeer(): void {
  const { openPeer, members } = model.room;
  const peer = members.findByNickname(openPeer);
  if (openPeer !== '' && !peer) showNotice(tr('gift'), tr('user_not_found'));
  else if (!peer?.tier) showNotice(tr('gift'), tr('gift_open_private_first'));
  else showGiftDialog(peer);
}
