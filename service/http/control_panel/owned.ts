/*
 * Lets owners list and change their names and roots, and list their rooms. Ownership is a map in
 * the account from an id to a last day, whereas the name, room or root itself lives in the shared
 * state, so creating or deleting a name has to update both. Handlers look things up through the
 * account first, which keeps other accounts' items out of reach, and they finish their checks
 * before the first write, so a refused request changes nothing.
 */
import { integer, optional, text } from '../../protocol/fields';
import { Refusal } from '../../protocol/refusal';
import { roomAuthority } from '../../rooms/rights';
import { randomDigits } from '../../shared/random_digits';
import { type Account, isExpired } from '../../state/accounts';
import { requireFreeNickname } from '../../state/goods';
import type { ProtectedName } from '../../state/names';
import { ROOT_RANK } from '../../state/roots';
import type { ServiceState } from '../../state/service_state';
import type { ControlPanel } from './panel';

const id = integer(1, Number.MAX_SAFE_INTEGER);
/** An account with this many free names has to buy further ones. */
const MAX_FREE_NAMES = 5;
/** The lowest tier of a protected name: clients treat names with tier 0 as unprotected. */
const FREE_TIER = 1;
const SIX_DIGITS = /^\d{6}$/;

/** The names, rooms and roots of an account, and the changes that their owner can make. */
export function serveOwned(panel: ControlPanel): void {
  const { state } = panel;

  panel.forOwner('GET', '/names', {}, ({ account }) => ({ data: namesOf(account, state) }));

  panel.forOwner('POST', '/names', { nickname: text(200) }, ({ account, fields }) => {
    const nickname = requireFreeNickname(state, fields.nickname);
    // Names of the same tier can also be on sale, but then they expire.
    const freeNames = [...account.names].filter(
      ([nameId, lastDay]) => lastDay === null && state.names.get(nameId)?.tier === FREE_TIER,
    );
    // With five names of tier 1 that have no last day, a sixth is refused. A name of that tier
    // with a last day doesn't count.
    if (freeNames.length >= MAX_FREE_NAMES) throw new Refusal('TOO_MANY_NAMES');
    // The reply doesn't contain this password. The owner can enter with a token from
    // `/names/:id/token`, or choose a password with PATCH.
    const password = randomDigits(6);
    const { nameId } = state.names.protect({ nickname, password, tier: FREE_TIER });
    // Null marks the name as having no end, which is also what makes it count towards the limit
    // above.
    account.names.set(nameId, null);
    return undefined;
  });

  panel.forOwner(
    'PATCH',
    '/names/:id',
    {
      id,
      nickname: optional(text(200)),
      un_pass: optional(text(20)),
      un_code: optional(text(20)),
    },
    ({ account, fields }) => {
      const name = requireName(account, fields.id);
      const { nickname, un_pass: password, un_code: code } = fields;
      // Both formats are checked before anything is stored, so a bad code can't leave a new
      // password behind.
      if (password !== undefined && !SIX_DIGITS.test(password)) throw new Refusal('BAD_PASSWORD');
      if (code !== undefined && !/^\d{4}$/.test(code)) throw new Refusal('BAD_CODE');
      // A nickname that already leads to this very name skips the check, which would otherwise
      // find it taken by the name itself.
      if (nickname !== undefined && state.names.findByNickname(nickname.trim()) !== name) {
        name.nickname = requireFreeNickname(state, nickname);
      }
      name.code = code ?? name.code;
      if (password !== undefined) {
        name.password = password;
        // Devices remembered under the old password have to enter the new one.
        name.devices.clear();
      }
      return undefined;
    },
  );

  panel.forOwner('DELETE', '/names/:id', { id }, ({ account, fields }) => {
    const { nameId } = requireName(account, fields.id);
    account.names.delete(nameId);
    state.names.remove(nameId);
    // The services outlive the name. Removing their bindings keeps them from pointing to an id
    // that no longer exists, and they can be bound to another name.
    for (const service of account.services) {
      if (service.boundNameId === nameId) delete service.boundNameId;
    }
    return undefined;
  });

  panel.forOwner('POST', '/names/:id/token', { id }, ({ account, session, fields }) => {
    const { nameId } = requireName(account, fields.id);
    // The assertion holds because requireName has just found the id in this map. A last day of
    // null is a valid value here, not a missing one.
    if (isExpired(account.names.get(nameId)!)) throw new Refusal('NAME_EXPIRED');
    // The token is linked to the session that asked for it, so ending that session can revoke it.
    return { token: state.names.issueToken(nameId, session) };
  });

  // Expired rooms are listed as well, and `date_end` tells clients which ones they are.
  panel.forOwner('GET', '/rooms', {}, ({ account }) => ({
    data: [...account.rooms].map(([number, lastDay]) => {
      const { nameAr, nameEn, networkId } = state.room(number).init;
      return {
        id: Number(number),
        number,
        name_ar: nameAr,
        name_en: nameEn,
        network_id: networkId,
        date_end: lastDay,
      };
    }),
  }));

  panel.forOwner('GET', '/roots', {}, ({ account, request }) => {
    // Taken from the query string directly, because the panel parses only the fields of the body
    // and the path.
    const { roomNumber } = request.query as { roomNumber?: string };
    const roots = state.roots.of(account.accountId);
    return {
      data: roots
        .filter((root) => root.roomNumber === roomNumber)
        .map(({ rootId, name, lastDay }) => ({
          id: rootId,
          name,
          type: ROOT_RANK,
          sla7yat: roomAuthority(ROOT_RANK).rights,
          date_end: lastDay,
        })),
    };
  });

  panel.forOwner(
    'PATCH',
    '/roots/:id',
    {
      id,
      roomNumber: optional(text(20)),
      name: optional(text(60)),
      password: optional(text(20)),
    },
    ({ account, fields }) => {
      const root = state.roots.of(account.accountId).find(({ rootId }) => rootId === fields.id);
      if (!root) throw new Refusal('NOT_FOUND');
      const { roomNumber = root.roomNumber, password } = fields;
      // A blank name counts as no change: "  " is trimmed to an empty string, so the current name
      // is kept.
      const name = fields.name?.trim() || root.name;
      if (password !== undefined && !SIX_DIGITS.test(password)) throw new Refusal('BAD_PASSWORD');
      // If the room and name lead back to this root, as when only the password changes, there is
      // nothing to reserve. Otherwise the new combination has to be available until the root's
      // last day.
      if (state.roots.findByName(roomNumber, name) !== root) {
        state.roots.requireAvailable(account, roomNumber, name, root.lastDay);
      }
      Object.assign(root, { roomNumber, name, password: password ?? root.password });
      return undefined;
    },
  );

  // Returns a name only if the account owns it and the state still has it. Both failures give the
  // same NOT_FOUND, so callers can't tell another account's name from an unknown one.
  function requireName(account: Account, nameId: number): ProtectedName {
    const name = account.names.has(nameId) && state.names.get(nameId);
    if (!name) throw new Refusal('NOT_FOUND');
    return name;
  }
}

function namesOf(account: Account, { names }: ServiceState): object[] {
  return [...account.names].flatMap(([nameId, lastDay]) => {
    const name = names.get(nameId);
    // An empty array makes flatMap drop the row, so a name that is missing from the state isn't
    // listed.
    if (!name) return [];
    const { nickname, since, uses } = name;
    return { id: nameId, nickname, uses, image: 0, date_begin: since, date_end: lastDay };
  });
}
