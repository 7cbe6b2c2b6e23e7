/*
 * Shows the account's services of one kind as cards, with notes above and a button to the store
 * below. The services come from `account`, while product names come from the store's catalogue,
 * which is loaded when the section first appears. Each card works out its title, end date and
 * status, and hands binding and renewal to the store's helpers. Cards are observers themselves, so
 * they can redraw without the whole section.
 */
import link from '@material-symbols/svg-400/rounded/link.svg';
import storefront from '@material-symbols/svg-400/rounded/storefront.svg';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { account } from '../../../account/account';
import type { AccountService, ServiceKind } from '../../../account/entitlements';
import { bindingText, canBind, isBinding } from '../../../account/owned/binding';
import { dayText } from '../../../account/owned/expiry';
import { isOrdering } from '../../../account/store/ordering';
import { localizedText } from '../../../account/store/products';
import { store } from '../../../account/store/store';
import { tr } from '../../../i18n/translations';
import { parseServerDate } from '../../../text/server_date';
import { Icon } from '../../../ui/icon';
import { listKey } from '../../../ui/list_key';
import { Name } from '../../../ui/name';
import { Note } from '../../../ui/note';
import { chooseBinding } from '../../store/choose_binding';
import { openStore } from '../../store/open_store';
import { KIND_DISPLAY } from '../../store/product_kinds';
import { isRenewing, renewService } from '../../store/renewal';
import { AccountDataGate } from './account_data_gate';
import { sectionIcon } from './sections';
import styles from './sections.module.css';

/** The account's services of one kind, with the names that they are bound to. */
export const ServicesSection = observer(({ kind }: { kind: ServiceKind }) => {
  // Stays undefined until there are entitlements, which keeps the "no services" text away until
  // the list is known to be empty for this kind.
  const services = account.entitlements?.services.filter((service) => service.kind === kind);
  // Load the store's catalogue, which contains the names of the purchased products.
  useEffect(() => void (store.hasCatalogue || store.open()), []);
  return (
    <div className={styles.section}>
      <Note>{tr(`panel_${kind}_note`)}</Note>
      {KIND_DISPLAY[kind].isHiddenInRooms && <Note>{tr('store_unseen')}</Note>}
      <AccountDataGate>
        {services?.length === 0 && <p className={styles.empty}>{tr('panel_no_services')}</p>}
      </AccountDataGate>
      {services?.map((service, index) => (
        <ServiceCard key={listKey(service, index)} service={service} />
      ))}
      <button className={styles.action} onClick={() => openStore(kind)} type="button">
        <Icon size={20} src={storefront} />
        {tr(kind === 'sound_emoji' ? 'panel_open_store' : 'panel_buy_or_renew')}
      </button>
    </div>
  );
});

/**
 * The binding, renewal and catalogue states are read while the card renders, so it needs its own
 * observer to follow those that are observable.
 */
const ServiceCard = observer(({ service }: { service: AccountService }) => {
  const { id, kind, isActive, isLifetime, endsAt, boundNameId } = service;
  // There may be no product, for instance before the catalogue has loaded. The title then falls
  // back to the service's own, and after that to a default for its kind. The `||` makes an empty
  // name fall through as well.
  const product = store.productOf(service);
  const title =
    (product ? localizedText(product.names) : service.title) || tr(`panel_${kind}_default`);
  // Three cases follow for a service with an end: a parsed date is formatted as a day, a text that
  // can't be parsed is shown as the server sent it, and a missing `endsAt` gives the "unknown"
  // text. Lifetime services skip the line.
  const end = parseServerDate(endsAt);
  // A `sound_emoji` service has no binding row and so no renewal button; the button below the
  // cards opens the store for it. On other kinds, renewal needs an id and is blocked during its
  // own renewal, and also while `isOrdering()` is true, which isn't tied to this service.
  return (
    <article className={styles.service} data-active={isActive}>
      <div className={styles.head}>
        <Icon src={sectionIcon(kind)} />
        <h2>
          <Name>{title}</Name>
        </h2>
        <span className={styles.pill} data-good={isActive || isLifetime}>
          {tr(statusKeyOf(service))}
        </span>
      </div>
      {!isLifetime && (
        <p>
          {endsAt
            ? tr('panel_ends', { date: end ? dayText(end) : endsAt })
            : tr('panel_end_unknown')}
        </p>
      )}
      {kind !== 'sound_emoji' && (
        <div className={styles.binding}>
          <span>{bindingText(service)}</span>
          <button
            aria-busy={isBinding(service)}
            disabled={!canBind(service) || isBinding(service)}
            onClick={() => chooseBinding(service)}
            type="button"
          >
            <Icon size={18} src={link} />
            {tr(boundNameId === null ? 'panel_bind' : 'panel_binding_change')}
          </button>
          {!isLifetime && (
            <button
              aria-busy={isRenewing(service)}
              disabled={!id || isRenewing(service) || isOrdering()}
              onClick={() => renewService(service)}
              type="button"
            >
              {tr('panel_renew')}
            </button>
          )}
        </div>
      )}
    </article>
  );
});

/**
 * Lifetime wins over `isActive`: a lifetime service that isn't active still reads as lifetime, and
 * its pill is marked good by the same rule. Otherwise, whatever isn't active is called expired.
 */
function statusKeyOf({ isActive, isLifetime }: AccountService) {
  if (isLifetime) return 'panel_lifetime';
  return isActive ? 'panel_running' : 'panel_expired';
}
