import { tr } from '../../i18n/translations';
import { pendingTasks } from '../../ui/pending_tasks';
import { showNotice } from '../../ui/snack_bars';
import { account, showAccountFailure } from '../account';
import type { AccountService, OwnedName, ServiceKind } from '../entitlements';

const MIN_TIER: Readonly<Record<ServiceKind, number>> = {
  premium_entrance: 4,
  entry_cover: 3,
  chat_box: 1,
  sound_emoji: 1,
};

/**
 * Returns the account's protected names to which a service of this kind can be bound; undefined until
 * the names are known.
 */
export const namesEligibleFor = (kind: ServiceKind): readonly OwnedName[] | undefined =>
  account.entitlements?.names.filter(({ tier, isActive }) => isActive && tier >= MIN_TIER[kind]);

/**
 * Returns a text with the name to which the service is bound, or with the name's id if the server's list
 * doesn't include it.
 */
export function bindingText({ boundNameId }: AccountService): string {
  if (boundNameId === null) return tr('panel_binding_none');
  const name = account.entitlements?.names.find(({ nameId }) => nameId === boundNameId);
  return tr('panel_bound_to', { name: name?.title ?? `#${boundNameId}` });
}

/** Whether the service can be bound to a name now. Sound emoji belong to the whole account. */
export const canBind = ({ id, kind, isActive }: AccountService): boolean =>
  id !== '' && isActive && kind !== 'sound_emoji';

const taskOf = ({ id }: AccountService) => `bind service ${id}`;

export const isBinding = (service: AccountService): boolean => pendingTasks.has(taskOf(service));

/** Binds the service to a protected name; null unbinds it. */
export function bind(service: AccountService, nameId: number | null): Promise<void> {
  const { id } = service;
  const withBinding = (one: AccountService) =>
    one.id === id ? { ...one, boundNameId: nameId } : one;
  return pendingTasks.run(taskOf(service), async () => {
    const { entitlementsState } = account;
    const request = account.send('patchJson', `/account-services/${id}/bind`, { nameId });
    const outcome = await entitlementsState.resolveUnanswered(
      request,
      (now) => now?.services.find((one) => one.id === id)?.boundNameId === nameId,
    );
    if (outcome.status !== 'done') return showAccountFailure(outcome);
    entitlementsState.write((now) => now && { ...now, services: now.services.map(withBinding) });
    showNotice(tr('done'), tr(nameId === null ? 'panel_binding_removed' : 'panel_bound'));
  });
}
