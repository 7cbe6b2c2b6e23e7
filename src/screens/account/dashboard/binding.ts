/*
 * Ties one of the user's services to one of their names, or unties it. `chooseBinding` offers the
 * names that qualify in a menu, and the chosen entry runs `bind` as a task registered in
 * `underWay`, where `isBinding` looks it up by the same key. `bind` judges success by the
 * refreshed account, not by the reply alone.
 */
import unlink from '@material-symbols/svg-400/rounded/link_off.svg';
import chosen from '@material-symbols/svg-400/rounded/radio_button_checked.svg';
import other from '@material-symbols/svg-400/rounded/radio_button_unchecked.svg';
import { account } from '../../../account/account';
import type { AccountService, ServiceKind } from '../../../account/possessions';
import { tr } from '../../../i18n/translations';
import { settle } from '../../../remote/outcome';
import { type MenuEntry, showMenu } from '../../../ui/menu/menu';
import { showNotice } from '../../../ui/snack_bars';
import { underWay } from '../../../ui/under_way';
import { tellFailure } from '../actions';

/**
 * The lowest tier a name needs to bear each kind of service. A name of tier 3 can bear an
 * `entry_cover`, but not a `premium_entrance`.
 */
const LEAST_TIER: Readonly<Record<ServiceKind, number>> = {
  premium_entrance: 4,
  entry_cover: 3,
  chat_box: 1,
  sound_emoji: 1,
};

const TIERS = [
  'files_type_badge_1',
  'files_type_badge_2',
  'files_type_badge_3',
  'files_type_badge_4',
  'files_type_badge_5',
  'files_type_badge_6',
  'files_type_badge_7',
] as const;

/**
 * Tiers count from 1, so tier 2 reads index 1. A tier outside the list, such as 8, is shown as its
 * number.
 */
function tierName(tier: number): string | number {
  const name = TIERS[tier - 1];
  return name ? tr(name) : tier;
}

const taskOf = ({ id }: AccountService) => `bind service ${id}`;

export const isBinding = (service: AccountService): boolean => underWay.has(taskOf(service));

/** Lets the user choose the protected name that bears the service, or none. */
export async function chooseBinding(service: AccountService): Promise<void> {
  const { kind, boundNameId } = service;
  const names = (account.possessions?.names ?? []).filter(
    ({ tier, isActive }) => isActive && tier >= LEAST_TIER[kind],
  );
  if (names.length === 0) {
    return showNotice(tr('warning'), tr('panel_no_name_qualifies'));
  }
  const removal: MenuEntry = {
    label: tr('panel_binding_remove'),
    icon: unlink,
    run: () => underWay.run(taskOf(service), () => bind(service, null)),
  };
  const title = tr('panel_choose_name', { note: tr(`panel_${kind}_note`) });
  await showMenu({
    label: title,
    header: title,
    entries: [
      ...(boundNameId === null ? [] : [removal]),
      ...names.map(({ nameId, title: name, tier }) => ({
        label: name,
        icon: nameId === boundNameId ? chosen : other,
        hint: tr('panel_tier', { tier: tierName(tier) }),
        run: () => underWay.run(taskOf(service), () => bind(service, nameId)),
      })),
    ],
  });
}

async function bind({ id }: AccountService, nameId: number | null): Promise<void> {
  const answer = await account.send('patchJson', `/account-services/${id}/bind`, { nameId });
  // Unless the server refused, the change may have taken effect, so the account has to be
  // refreshed before `settle` looks at it.
  if (answer.status !== 'refused') await account.refreshAfterChange();
  const outcome = await settle(
    answer,
    () => account.possessions,
    ({ services }) => services.find((one) => one.id === id)?.boundNameId === nameId,
  );
  if (outcome.status !== 'done') return tellFailure(outcome);
  showNotice(tr('done'), tr(nameId === null ? 'panel_binding_removed' : 'panel_bound'));
}
