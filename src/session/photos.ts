/*
 * Decides whether the user may send pictures, and sends an uploaded one by its URL. Room and
 * private photos share the permission check and the media fields, then part: the first goes
 * through ordinary chat sending, the second straight to the transport. A refusal found here is
 * returned before anything is sent.
 */
import { tr } from '../i18n/translations';
import { model } from '../model/model';
import { integerOf } from '../text/lenient';
import { chatOperations } from './chat';
import { normalizeFileType } from './member_facts';
import { ask, type Outcome } from './requests';
import { localRoomNameId, selfAuthorityRank } from './self';

interface Photo {
  readonly url: string;
  readonly roomNo: string;
}

interface PrivatePhoto extends Photo {
  readonly toNameId: number;
  /** The id of the line that shows the photo already: the server's echo may outrun the reply. */
  readonly clientMsgId: string;
}

function selfExplicitFileType(): number {
  // The user's row in the member list comes first; model.MyFileType counts only when the row or
  // its type is missing.
  const own = model.room.members.find(localRoomNameId());
  return integerOf(normalizeFileType(own?.USclr_type ?? model.MyFileType));
}

function canSendImageMedia(): boolean {
  const rank = selfAuthorityRank();
  // Rank 3 with file type 0 may not send, with type 1 it may; rank 7 may with either. Ranks
  // outside 1 to 10 may not.
  return (rank >= 6 && rank <= 10) || (rank >= 1 && rank <= 5 && selfExplicitFileType() >= 1);
}

export const photoOperations = {
  selfExplicitFileType,
  canSendImageMedia,

  /** Sends an uploaded photo to the room, or to one member. */
  async sendImageMedia(photo: Photo | PrivatePhoto): Promise<Outcome> {
    if (!canSendImageMedia()) return { status: 'refused', reason: tr('photo_send_not_allowed') };
    if (photo.url.trim() === '') return { status: 'refused', reason: tr('photo_send_failed') };
    const { url: mediaUrl, roomNo } = photo;
    const media = { messageType: 'media', mediaKind: 'image', mediaUrl, legacyType: 'Image' };
    // The key's presence decides, not its value: a private photo with toNameId 0 is refused below
    // instead of appearing in the room.
    if (!('toNameId' in photo)) {
      const extra = { legacyCommand: 'Pupmsg(Photo)' };
      return chatOperations.sendChat({ ...media, text: '', roomNo, extra });
    }
    const { toNameId, clientMsgId } = photo;
    if (toNameId <= 0) return { status: 'refused', reason: tr('user_not_available') };
    const extra = { legacyCommand: 'Prvmsg(Photo)' };
    return ask((transport) =>
      transport.dmSend({ ...media, text: '', roomNo, toNameId, clientMsgId, extra }),
    );
  },
};
