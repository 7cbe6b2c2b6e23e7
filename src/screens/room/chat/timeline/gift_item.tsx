/*
 * Renders a gift as a card: a picture, a sentence naming the giver, and a row of optional details
 * ending with the time.
 */
import giftIcon from '@material-symbols/svg-400/rounded/redeem-fill.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../../i18n/translations';
import type { GiftLine } from '../../../../model/lines';
import { AssetImage } from '../../../../ui/asset_images';
import { Icon } from '../../../../ui/icon';
import { Name } from '../../../../ui/name';
import styles from './gift_item.module.css';
import cardStyles from './line_card.module.css';
import { LineTime } from './line_time';

/** A line about a gift, with its picture, the giver and the receiver. */
export const GiftItem = observer(({ line }: { readonly line: GiftLine }) => {
  const { code, coins, toRoom, receiver } = line.gift;
  // An empty actor also falls back to the generic name.
  const giver = line.actor || tr('user_generic');
  // Absent details become empty strings, which are filtered out below, so a gift with 0 coins
  // shows no number.
  const details = [receiver, coins > 0 ? String(coins) : '', toRoom ? tr('room') : ''];
  // Only "gift" plus exactly three digits, such as gift042, goes into an asset path; other codes
  // get the icon.
  return (
    <article className={`${cardStyles.card} ${styles.gift}`}>
      {/^gift\d{3}$/.test(code) ? (
        <AssetImage path={`assets/drawable/${code}.gif`} size={40} />
      ) : (
        <Icon size={32} src={giftIcon} />
      )}
      <span className={styles.text}>
        <b>{tr('gift_sent', { name: giver })}</b>
        <small>
          {details
            .filter((detail) => detail !== '')
            .map((detail) => (
              <span key={detail}>
                <Name>{detail}</Name>
              </span>
            ))}
          <LineTime time={line.time} />
        </small>
      </span>
    </article>
  );
});
