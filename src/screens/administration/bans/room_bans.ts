/*
 * Defines what the list of bans needs from its source and provides it for the current room. Raw
 * entries become bans in `parseBan`, and those bans then supply the search text, the keys and the
 * argument for the lifting request.
 */
import type { TranslationKey } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { isSameNick } from '../../../model/nicknames';
import type { Outcome } from '../../../remote/outcome';
import { liftBan } from '../../../session/administration/administration';
import { canLiftBans, canSeeServerBans } from '../../../session/administration/staff_rights';
import type { EntrySource } from '../paged_list/entry_list';
import { failureDescriber, withFailureText } from '../room_failures';
import { roomSource } from '../room_source';
import { type Ban, banFacts, banKey, bannedKey, parseBan } from './ban';

export interface BanSource extends EntrySource<Ban> {
  readonly texts: {
    readonly none: TranslationKey;
    readonly noneNote: TranslationKey;
    readonly lifted: TranslationKey;
    /** The question to confirm before lifting a ban. Undefined if no confirmation is needed. */
    readonly liftQuestion?: TranslationKey;
    /** An optional note that explains the bans in general. */
    readonly note?: TranslationKey;
  };
  canLift(ban: Ban): boolean;
  lift(ban: Ban): Promise<Outcome>;
}

/** The bans of the current room. */
export const roomBans: BanSource = {
  ...roomSource({
    kind: 'blocks',
    // Yields null for a server ban if the user may not see such bans. The right is checked during
    // parsing, not when the list is drawn.
    parse(data) {
      const ban = parseBan(data);
      return ban.isAtServer && !canSeeServerBans() ? null : ban;
    },
    // The facts contain the address only in its masked form, so the full one is added to be
    // searchable.
    searchText: (ban) =>
      [...banFacts(ban).map(([, value]) => value), ban.id, ban.ip, ban.scope].join('\n'),
  }),
  person: bannedKey,
  identity: banKey,
  texts: { none: 'no_bans', noneNote: 'no_bans_subtitle', lifted: 'ban_lifted' },
  // Without the general right, users can still lift bans that carry their own nickname as admin. A
  // ban with an empty admin never counts as their own.
  canLift: ({ admin, isAtServer }) =>
    canLiftBans({ atServer: isAtServer }) || (admin !== '' && isSameNick(admin, model.ownNickname)),
  lift: (ban) => withFailureText(liftBan(ban), failureDescriber('ban_lift_failed')),
};
