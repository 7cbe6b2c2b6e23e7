/*
 * Lists a user's services of one product and leads from each to the two things that can be done
 * with it. The binding is a button if the service can be bound, which opens the menu of
 * `chooseBinding`, and plain text otherwise. The renewal button hands the service to
 * `showOrderDialog` as the target, with the period of the given offer. Being an observer, the list
 * follows observable state such as a binding or an order in progress, during which the buttons
 * concerned are disabled.
 */
import renewal from '@material-symbols/svg-400/rounded/autorenew.svg';
import link from '@material-symbols/svg-400/rounded/link.svg';
import { observer } from 'mobx-react-lite';
import { account } from '../../account/account';
import type { AccountService } from '../../account/entitlements';
import { openAccount } from '../../account/lock/unlock';
import { bindingText, canBind, isBinding } from '../../account/owned/binding';
import { isOrdering } from '../../account/store/ordering';
import { localizedText, type Offer, type Product } from '../../account/store/products';
import { tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import { listKey } from '../../ui/list_key';
import { chooseBinding } from './choose_binding';
import { showOrderDialog } from './order_dialog';
import styles from './own_services.module.css';

interface OwnServicesProps {
  readonly product: Product;
  readonly services: readonly AccountService[];
  /** The period and price of a renewal; undefined if the product isn't sold for a period. */
  readonly offer: Offer | undefined;
}

/**
 * The services that the user has already bought of a product, each with a button to renew it. Buying the product
 * again would add another service, which isn't assigned to a name yet.
 */
export const OwnServices = observer(({ product, services, offer }: OwnServicesProps) => (
  <ul className={styles.services}>
    {services.map((service, index) => {
      // An expired service stays in the list and can still be renewed: `isActive` changes only the
      // wording. Renewal depends on an id, an offer and a product that isn't sold in dollars.
      const { id, kind, isActive } = service;
      const binding = bindingText(service);
      // Names the renewal's target in the order dialog. The binding is included because two
      // services of one product would otherwise have the same title.
      const title = `${localizedText(product.names)} • ${binding}`;
      return (
        <li key={listKey(service, index)}>
          <div className={styles.text}>
            {tr(isActive ? 'store_yours' : 'store_yours_over')}
            {canBind(service) ? (
              <button
                aria-busy={isBinding(service)}
                className={styles.binding}
                disabled={isBinding(service)}
                onClick={() => assign(service)}
                type="button"
              >
                <Icon size={18} src={link} />
                {binding}
              </button>
            ) : (
              <small>{binding}</small>
            )}
          </div>
          {id && offer && !product.isInDollars && (
            <button
              className={styles.renewal}
              disabled={isOrdering()}
              onClick={() => showOrderDialog(product, offer.plan, { id, kind, title })}
              type="button"
            >
              <Icon size={20} src={renewal} />
              {tr('panel_renew')}
            </button>
          )}
        </li>
      );
    })}
  </ul>
));

/**
 * Unlocks the account before the menu opens and does nothing if that fails or nobody is signed in.
 * `chooseBinding` itself handles the case that no name qualifies.
 */
async function assign(service: AccountService): Promise<void> {
  if ((await openAccount()) && account.user) await chooseBinding(service);
}
