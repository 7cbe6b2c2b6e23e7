import { forAnybody, integer, type Operations, optional, Refusal, Reply, text } from './requests';
import type { Origin } from './room';
import type { Session } from './session';
import { FIRST_GUEST_ID } from './state';

/**
 * All clients of a local service share the address of this machine. So that address bans and the
 * moderators' views mean something here too, each device gets a loopback address of its own.
 */
function addressOf(session: Session, device: string): string {
  const { address } = session.connection;
  if (!device || !/^(127\.|::1$)/.test(address)) return address;
  let hash = 7;
  for (const character of device) hash = (hash * 31 + character.charCodeAt(0)) & 0xffffff;
  return `127.${hash >> 16}.${(hash >> 8) & 255}.${hash & 255}`;
}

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
      // Tokens come from the accounts' API. Refused here, the client goes on with its name id.
      if (request.nameToken !== undefined) throw new Refusal('NAME_TOKEN_INVALID');
      if (session.identity) throw new Refusal('ALREADY_AUTHENTICATED');

      const device = request.installId?.trim() ?? '';
      // Clients take names that differ only in blanks for one and the same member.
      const typed = request.nickname?.replace(/[\s\p{Cc}]+/gu, ' ').trim() ?? '';
      const name = request.nameId ? state.names.get(request.nameId) : state.nameOf(typed);
      const nickname = name?.nickname ?? typed;
      const nameId = name?.nameId ?? request.nameId ?? state.guestId(nickname, device);
      if (!nickname) throw new Refusal('NICKNAME_REQUIRED');

      const origin: Origin = { device, address: addressOf(session, device) };
      const icon = request.icon?.trim() || '0';
      session.identity = { nameId, nickname, icon, origin, deviceType: request.deviceType };
      session.voice ??= state.voice.addLine();
      return new Reply('AUTH_OK', {
        sessionId: session.id,
        nameId,
        nickname,
        udp: session.voice.describe(),
      });
    },
  ),
};
