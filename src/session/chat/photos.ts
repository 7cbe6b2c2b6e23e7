import { tr } from '../../i18n/translations';
import { canSendPhotos } from '../members/rights';
import { ask, type Outcome } from '../requests';
import { sendChat } from './public_messages';

interface Photo {
  readonly url: string;
  readonly roomNo: string;
}

interface PrivatePhoto extends Photo {
  readonly toNameId: number;
  /** The id of the line that shows the photo already: the server's echo may outrun the reply. */
  readonly clientMsgId: string;
}

/** Sends an uploaded photo to the room, or to one member. */
export async function sendPhoto(photo: Photo | PrivatePhoto): Promise<Outcome> {
  if (!canSendPhotos()) return { status: 'refused', reason: tr('photo_send_not_allowed') };
  if (photo.url.trim() === '') return { status: 'refused', reason: tr('photo_send_failed') };
  const { url: mediaUrl, roomNo } = photo;
  const media = { messageType: 'media', mediaKind: 'image', mediaUrl, legacyType: 'Image' };
  if (!('toNameId' in photo)) {
    const extra = { legacyCommand: 'Pupmsg(Photo)' };
    return sendChat({ ...media, text: '', roomNo, extra });
  }
  const { toNameId, clientMsgId } = photo;
  if (toNameId <= 0) return { status: 'refused', reason: tr('user_not_available') };
  const extra = { legacyCommand: 'Prvmsg(Photo)' };
  return ask((transport) =>
    transport.dmSend({ ...media, text: '', roomNo, toNameId, clientMsgId, extra }),
  );
}
