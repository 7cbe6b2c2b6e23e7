/*
 * Offers the names that qualify for a service's kind in a menu, marks the one it is bound to, and
 * passes the pick to `bind`, where null stands for no binding.
 */
import unlink from '@material-symbols/svg-400/rounded/link_off.svg';
import chosen from '@material-symbols/svg-400/rounded/radio_button_checked.svg';
import other from '@material-symbols/svg-400/rounded/radio_button_unchecked.svg';
import type { AccountService } from '../../account/entitlements';
import { bind, namesEligibleFor } from '../../account/owned/binding';
import { tr } from '../../i18n/translations';
import { type MenuEntry, showMenu } from '../../ui/menu/menu';
import { showNotice } from '../../ui/snack_bars';
import { tierName } from '../../ui/tier_badge';

/** Lets the user choose the protected name that the service is bound to, or remove the binding. */
export async function chooseBinding(service: AccountService): Promise<void> {
  const { kind, boundNameId } = service;
  const names = namesEligibleFor(kind);
  // Covers a missing list as well as an empty one, so the menu below has at least one name to
  // choose.
  if (!names?.length) {
    return showNotice(tr('warning'), tr('panel_no_name_qualifies'));
  }
  // Gets into the menu only if `boundNameId` isn't null, and then comes before the names.
  const removal: MenuEntry = {
    label: tr('panel_binding_remove'),
    icon: unlink,
    run: () => bind(service, null),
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
        hint: tr('panel_tier', { tier: tierName(tier) ?? tier }),
        // Also runs for the name that is already bound; nothing here filters it out.
        run: () => bind(service, nameId),
      })),
    ],
  });
}
