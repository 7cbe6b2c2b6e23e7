import { integer, optional, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import type { Origin } from '../rooms/member';
import { nicknameKey } from '../shared/nicknames';
import { FIRST_GUEST_ID } from '../state/names';
import { forAnybody, type Operations, Reply } from './caller';

export const authentication: Operations = {
  HELLO: forAnybody({ locale: optional(text(40)) }, ({ session }, { locale = '' }) => {
    session.locale = locale;
    return {};
  }),

  PING: forAnybody({}, () => ({})),

  AUTH: forAnybody(
    {
      nickname: optional(text(60)),
      nameId: optional(integer(1, FIRST_GUEST_ID - 1)),
      nameToken: optional(text(500)),
      icon: optional(text(20)),
      installId: optional(text(200)),
      deviceType: optional(text(60)),
    },
    ({ state, session }, request) => {
      if (session.identity) throw new Refusal('ALREADY_AUTHENTICATED');

      const device = request.installId?.trim() ?? '';
      // Clients treat names that differ only in whitespace as the same member.
      const normalizedNickname = request.nickname?.replace(/[\s\p{Cc}]+/gu, ' ').trim() ?? '';
      const { names } = state;
      const token = request.nameToken ? names.findToken(request.nameToken) : undefined;
      // After this error, the client tries again with its name id.
      if (request.nameToken && !token) throw new Refusal('NAME_TOKEN_INVALID');
      const requestedId = token?.nameId ?? request.nameId;
      const name = requestedId ? names.get(requestedId) : names.findByNickname(normalizedNickname);
      const nickname = name?.nickname ?? normalizedNickname;
      const nameId = name?.nameId ?? requestedId ?? names.guestId(nickname, device);
      if (!nicknameKey(nickname)) throw new Refusal('NICKNAME_REQUIRED');

      const origin: Origin = { device, address: session.connection.address };
      const avatarIcon = request.icon?.trim() || '0';
      const { deviceType } = request;
      session.identity = {
        nameId,
        nickname,
        avatarIcon,
        origin,
        deviceType,
        accountSession: token?.issuedFor,
      };
      session.voice ??= state.voice.addClient();
      return new Reply('AUTH_OK', {
        sessionId: session.id,
        nameId,
        nickname,
        udp: session.voice.describe(),
        update: state.update,
      });
    },
  ),
};
