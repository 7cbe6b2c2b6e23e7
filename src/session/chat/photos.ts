import { tr } from '../../i18n/translations';
import { localRefusal, type Outcome } from '../../remote/outcome';
import { photoRefusalReason } from '../members/rights';
import { sendChat } from './public_messages';

/** The fields of a message with an uploaded photo. In the public chat, a command for older clients is added. */
export function photoFields(url: string) {
  return { text: '', messageType: 'media', mediaKind: 'image', mediaUrl: url, legacyType: 'Image' };
}

/** Sends an uploaded photo to the room. */
export async function sendPhoto(url: string, roomNo: string): Promise<Outcome> {
  const reason = photoRefusalReason();
  if (reason) return localRefusal(reason);
  if (url.trim() === '') return localRefusal(tr('photo_send_failed'));
  return sendChat({ ...photoFields(url), roomNo, extra: { legacyCommand: 'Pupmsg(Photo)' } });
}
