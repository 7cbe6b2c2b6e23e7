import renewal from '@material-symbols/svg-400/rounded/autorenew.svg';
import { observer } from 'mobx-react-lite';
import type { AccountService } from '../../account/entitlements';
import { bindingText } from '../../account/owned/binding';
import { isOrdering } from '../../account/store/ordering';
import { localizedText, type Offer, type Product } from '../../account/store/products';
import { tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import { listKey } from '../../ui/list_key';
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
      const { id, kind, isActive } = service;
      const binding = bindingText(service);
      const title = `${localizedText(product.names)} • ${binding}`;
      return (
        <li key={listKey(service, index)}>
          <p>
            {tr(isActive ? 'store_yours' : 'store_yours_over')}
            <small>{binding}</small>
          </p>
          {id && offer && !product.isInDollars && (
            <button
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
