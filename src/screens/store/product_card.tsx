/*
 * Renders one product as a card with its texts, period choice, prices, notes and buy button.
 * ProductCard keeps the chosen period and derives one offer from it, which goes to both Price and
 * BuyButton, so the price shown belongs to the period ordered. While the store has a renewal
 * target for the product, the card lists repeating periods only, and BuyButton passes the target
 * on to the order dialog. Services the user already owns add a note or a list of renewals.
 */
import wallet from '@material-symbols/svg-400/rounded/account_balance_wallet.svg';
import renewal from '@material-symbols/svg-400/rounded/autorenew.svg';
import play from '@material-symbols/svg-400/rounded/play_circle.svg';
import cart from '@material-symbols/svg-400/rounded/shopping_cart.svg';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { account } from '../../account/account';
import { buyInAppStore, isOrdering } from '../../account/store/ordering';
import {
  COINS_PER_DOLLAR,
  localizedText,
  type Offer,
  type Plan,
  type Product,
  roundedPrice,
} from '../../account/store/products';
import { store } from '../../account/store/store';
import { dirAndLang } from '../../i18n/direction';
import { type TranslationKey, tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { AdaptiveImage } from '../../ui/adaptive_image';
import { SelectField } from '../../ui/fields';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { MainButton } from '../../ui/main_button';
import { uploadedPictureSources } from '../shared/images';
import { showOrderDialog } from './order_dialog';
import { OwnServices } from './own_services';
import { hasPreview, showPreview } from './preview';
import styles from './product_card.module.css';
import { KIND_DISPLAY, planLabel } from './product_kinds';

/** A product with its periods, prices and the button to buy it. */
export const ProductCard = observer(({ product }: { product: Product }) => {
  // Undefined until the user picks a period. Holding the plan name rather than the offer lets the
  // choice still match after the catalogue is reloaded with new offer objects.
  const [plan, setPlan] = useState<Plan>();
  const { id, kind, isOneTime } = product;
  const renewed = store.renewalTargetFor(product);
  // Without entitlements the list is empty, and the card looks as it does to a user who owns
  // nothing.
  const owned = account.entitlements?.services.filter(({ productId }) => productId === id) ?? [];
  // A lifetime service counts whether or not it is active, a one-time product only while it is
  // active.
  const isPermanent = owned.some(
    ({ isActive, isLifetime }) => isLifetime || (isOneTime && isActive),
  );
  // Expired services stay in the list, since isActive isn't checked. It is empty during a renewal,
  // when the card's own button already renews.
  const renewable = isOneTime || renewed ? [] : owned.filter(({ isLifetime }) => !isLifetime);
  const periods = product.offers.filter((one) => one.plan !== 'once');
  // Can be empty during a renewal although the product has a 'once' offer. With the offers once
  // and m1, in that order, and nothing picked, a purchase starts at once and a renewal at m1.
  const offers = renewed ? periods : product.offers;
  // The selected period may no longer be offered.
  const offer = offers.find((one) => one.plan === plan) ?? offers[0];
  // OwnServices looks its offer up in the periods, because the selected one may be 'once', which
  // can't extend a service. The buy button disappears only for an owned one-time product; a
  // lifetime service of another product adds the note but keeps the button.
  return (
    <article className={styles.card}>
      <div className={styles.head}>
        <span className={styles.picture}>
          <AdaptiveImage
            fallback={<Icon src={KIND_DISPLAY[kind].icon} />}
            isLazy
            sources={uploadedPictureSources(product.image)}
          />
        </span>
        <div className={styles.text}>
          <h2 {...dirAndLang(localizedText(product.names))}>{localizedText(product.names)}</h2>
          <p {...dirAndLang(localizedText(product.descriptions))}>
            {localizedText(product.descriptions)}
          </p>
        </div>
        {hasPreview(product) && (
          <IconButton icon={play} label={tr('store_try')} onClick={() => showPreview(product)} />
        )}
      </div>
      {/*
       * Hidden for renewals: the user already knows the features, and on small phones they would push the button
       * off the screen.
       */}
      {!renewed && (
        <ul className={styles.features}>
          {tr(`store_features_${kind}`)
            .split(' · ')
            .map((feature) => (
              <li key={feature}>{feature}</li>
            ))}
        </ul>
      )}
      {kind !== 'coins' && !isOneTime && offer && (
        <SelectField
          choices={offers.map((one) => ({ value: one.plan, label: planLabel(one.plan) }))}
          label={tr('store_duration')}
          onChange={setPlan}
          value={offer.plan}
        />
      )}
      <Price offer={offer} product={product} />
      {isPermanent && <p className={styles.note}>{tr('store_yours_for_good')}</p>}
      {renewable.length > 0 && (
        <OwnServices
          offer={periods.find((one) => one.plan === plan) ?? periods[0]}
          product={product}
          services={renewable}
        />
      )}
      {KIND_DISPLAY[kind].isHiddenInRooms && <p className={styles.note}>{tr('store_unseen')}</p>}
      {!(isPermanent && isOneTime) && <BuyButton offer={offer} product={product} />}
    </article>
  );
});

/**
 * The offer is undefined if the product has none that fits, so both components must cope without
 * it.
 */
interface OfferProps {
  readonly product: Product;
  readonly offer: Offer | undefined;
}

function Price({ product, offer }: OfferProps) {
  const price = offer?.price ?? 0;
  // The price is in the product's own currency. At a rate of 100 coins per dollar, 250 coins would
  // give 2.5 before rounding.
  const dollars = `$${roundedPrice(product.isInDollars ? price : price / COINS_PER_DOLLAR)}`;
  return (
    <dl className={styles.prices}>
      {!product.isInDollars && (
        <div>
          <dt>{tr('store_in_coins')}</dt>
          <dd className={styles.coins}>{tr('store_price', { price: roundedPrice(price) })}</dd>
        </div>
      )}
      <div>
        <dt>{tr(product.isInDollars ? 'store_price_dollars' : 'store_in_dollars')}</dt>
        <dd dir="ltr">{dollars}</dd>
      </div>
    </dl>
  );
}

const BUY_LABELS: Partial<Record<Product['kind'], TranslationKey>> = {
  coins: 'store_buy_coins',
  room: 'store_buy_room',
};

const BuyButton = observer(({ product, offer }: OfferProps) => {
  const { kind, isInDollars } = product;
  const renewed = store.renewalTargetFor(product);
  // Only a renewal gets this note. A normal purchase without an offer keeps its button, but
  // disabled.
  if (renewed && !offer) return <p className={styles.note}>{tr('renewal_no_period')}</p>;
  if (isInDollars && !platform.purchases.isAvailable) {
    const messageKey = kind === 'coins' ? 'store_no_checkout' : 'service_needs_dollars';
    return <p className={styles.note}>{tr(messageKey)}</p>;
  }
  // The offer is present whenever a click gets here, since the button is disabled without one.
  // Keep the two conditions together.
  const buy = () =>
    isInDollars ? buyInAppStore(product) : showOrderDialog(product, offer!.plan, renewed);
  return (
    <MainButton
      disabled={!offer || isOrdering()}
      icon={renewed ? renewal : kind === 'coins' ? wallet : cart}
      onClick={buy}
    >
      {tr(renewed ? 'panel_renew' : (BUY_LABELS[kind] ?? 'store_buy'))}
    </MainButton>
  );
});
