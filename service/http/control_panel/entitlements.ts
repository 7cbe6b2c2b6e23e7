/*
 * Answers requests for an account's profile and for everything it owns, and binds purchased
 * services to its names. The account holds the ids and last days of what it owns, while labels,
 * tiers and rooms are looked up in the shared service state. A last day of null means that there
 * is no end, and describeTerm turns each last day of a name, room or root into the fields that
 * clients show.
 */
import { integer, nameId, optional } from '../../protocol/fields';
import { Refusal } from '../../protocol/refusal';
import { daysUntil } from '../../shared/days';
import { type Account, type AccountService, isExpired, type LastDay } from '../../state/accounts';
import { productOfName } from '../../state/goods';
import type { ServiceState } from '../../state/service_state';
import type { ControlPanel } from './panel';

/** The minimum tier that a name needs to have each kind of purchase bound to it. Other kinds can't be bound. */
const MIN_TIER_TO_BIND: Partial<Record<AccountService['kind'], number>> = {
  premium_entrance: 4,
  entry_cover: 3,
  chat_box: 1,
};

/** The details of an account, and everything that it owns. */
export function serveEntitlements(panel: ControlPanel): void {
  const { state } = panel;

  panel.forOwner('GET', '/me', {}, ({ account }) => ({
    data: {
      id: account.accountId,
      username: account.username,
      email: account.email,
      mobile: account.mobile,
      avatarIndex: account.avatarIndex,
      walletCoins: account.wallet.coins,
    },
  }));

  panel.forOwner('GET', '/entitlements', {}, ({ account }) => ({
    data: describeEntitlements(account, state),
  }));

  panel.forOwner(
    'PATCH',
    '/account-services/:serviceId/bind',
    { serviceId: integer(1, Number.MAX_SAFE_INTEGER), nameId: optional(nameId) },
    ({ account, fields }) => {
      // Searches only the account's own services, so the id of someone else's service gives the
      // same NOT_FOUND as an unknown id.
      const service = account.services.find(({ serviceId }) => serviceId === fields.serviceId);
      if (!service) throw new Refusal('NOT_FOUND');
      // A request without a name removes the binding. This comes before the checks of kind and
      // expiry, so an expired service can still be unbound.
      if (fields.nameId === undefined) {
        delete service.boundNameId;
        return undefined;
      }
      // A kind without an entry in the table, such as `sound_emoji`, yields undefined and is
      // refused.
      const tier = MIN_TIER_TO_BIND[service.kind];
      if (tier === undefined) throw new Refusal('SERVICE_NOT_BINDABLE');
      if (isExpired(service.lastDay)) throw new Refusal('SERVICE_EXPIRED');
      // Gives false for a name of another account and undefined for one that is gone; both end in
      // NOT_FOUND.
      const name = account.names.has(fields.nameId) && state.names.get(fields.nameId);
      if (!name) throw new Refusal('NOT_FOUND');
      // For example, `premium_entrance` needs tier 4, so a name of tier 3 is refused and one of
      // tier 4 is accepted.
      if (name.tier < tier) throw new Refusal('NAME_TIER_TOO_LOW');
      service.boundNameId = name.nameId;
      // An effect chosen in the profile takes precedence, so the earlier choice would hide this one.
      if (service.kind === 'premium_entrance') {
        state.profiles.of(name.nameId).facts.entranceEffect = '';
      }
      return undefined;
    },
  );
}

/**
 * Builds one reply from the account and the shared state. Fields that are undefined disappear when
 * the reply is turned into JSON, so `endsAt` is absent for a lifetime service.
 */
function describeEntitlements(account: Account, state: ServiceState): object {
  const { services } = account;
  const names = [...account.names].map(([id, lastDay]) => {
    // If the state no longer has the name, the row stays in the list with only its id and term.
    const name = state.names.get(id);
    const productId = name && productOfName(state, name.tier)?.id;
    return { id, label: name?.nickname, type: name?.tier, productId, ...describeTerm(lastDay) };
  });
  const rooms = [...account.rooms].map(([number, lastDay]) => ({
    id: Number(number),
    number,
    label: state.room(number).init.nameAr,
    ...describeTerm(lastDay),
  }));
  const roots = state.roots.of(account.accountId).map(({ rootId, name, lastDay }) => {
    return { id: rootId, label: name, ...describeTerm(lastDay) };
  });
  // Gathers the last days of names, rooms, services and roots for the two counts of timed items. A
  // name without an end and a room that is still running give an `activeTimed` of 1, since null is
  // left out.
  const lastDays = [...account.names.values(), ...account.rooms.values()].concat(
    [...services, ...state.roots.of(account.accountId)].map(({ lastDay }) => lastDay),
  );
  const count = (kind: AccountService['kind']) =>
    services.filter((service) => service.kind === kind).length;
  return {
    summary: {
      names: names.length,
      rooms: rooms.length,
      roots: roots.length,
      premiumEntranceServices: count('premium_entrance'),
      chatBoxes: count('chat_box'),
      entryCovers: count('entry_cover'),
      soundEmojiServices: count('sound_emoji'),
      activeTimed: lastDays.filter((lastDay) => lastDay !== null && !isExpired(lastDay)).length,
      expiredTimed: lastDays.filter(isExpired).length,
    },
    accountServices: services.map(({ serviceId, lastDay, ...service }) => ({
      ...service,
      id: serviceId,
      active: !isExpired(lastDay),
      lifetime: lastDay === null,
      endsAt: lastDay ?? undefined,
    })),
    names,
    rooms,
    roots,
  };
}

/**
 * Without an end there are no days to count, so `daysLeft` is left undefined instead of being
 * given a number that clients might take for a deadline.
 */
function describeTerm(lastDay: LastDay): object {
  const expired = isExpired(lastDay);
  return { active: !expired, expired, daysLeft: lastDay === null ? undefined : daysUntil(lastDay) };
}
