/*
 * Shows a form for buying a gift for a member and reports what became of the payment. The chosen
 * gift sets the price on the button and is what the request sends. A request can end with an
 * answer or without one, and in the second case a late confirmation may still arrive. The form
 * then closes itself and shows a notice, provided that it is still open.
 */
import gift from '@material-symbols/svg-400/rounded/redeem.svg';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import { account } from '../../../account/account';
import { tr, withColon } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { model } from '../../../model/model';
import { shownNick } from '../../../model/nicknames';
import { failureText } from '../../../remote/outcome';
import { sendGift } from '../../../session/members/gifts';
import { AssetImage } from '../../../ui/asset_images';
import { showDialog } from '../../../ui/dialogs';
import { RequestForm } from '../../../ui/request_form';
import { showNotice } from '../../../ui/snack_bars';
import { showFormOutcome, useUnconfirmedPaymentText } from '../../shared/request_feedback';
import styles from './gift_dialog.module.css';
import { GIFTS } from './gifts';
import { MemberName } from './member_name';
import { withName } from './with_name';

/** Opens the form for buying a gift for a member of the room. */
export function showGiftDialog(receiver: Member): void {
  void showDialog({
    label: withName(tr('send_gift'), receiver.nickname),
    content: (close) => <GiftForm onClose={() => close()} receiver={receiver} />,
  });
}

interface GiftFormProps {
  readonly receiver: Member;
  readonly onClose: () => void;
}

const GiftForm = observer(({ receiver, onClose }: GiftFormProps) => {
  /** Null once the dialog has been closed. */
  const fieldset = useRef<HTMLFieldSetElement>(null);
  // Holds an entry of `GIFTS` itself, not a copy, because the radio buttons find the checked one
  // by comparing references.
  const [chosen, setChosen] = useState<(typeof GIFTS)[number]>(GIFTS[0]);
  const uncertainPaymentText = useUnconfirmedPaymentText(chosen);
  const nickname = shownNick(receiver.nickname);
  // Null while there is no balance to show, in which case the line below the gifts is left out. A
  // balance of 0 is shown.
  const balance = account.balanceForGiftsFrom(model.ownNameId);
  // The balance may have changed in another tab.
  useEffect(() => void account.refresh(), []);
  const send = async () => {
    // The receiver is the member as they were when the dialog opened.
    const outcome = await sendGift(chosen, receiver);
    // The room may still announce the gift after the request has timed out, when the form already
    // says that the outcome is unknown.
    void outcome.late?.then(() => {
      // React clears the ref when the form unmounts. Without this check, a late confirmation would
      // call `onClose` for a dialog that the user has already closed.
      if (!fieldset.current) return;
      onClose();
      showNotice(tr('gift'), tr('gift_sent_to_name', { name: nickname }));
    });
    // Handled apart from other failures, since the coins may have been spent although no answer
    // came. The text for this case comes from the hook, which is given the chosen gift.
    if (outcome.status === 'unanswered')
      return uncertainPaymentText(failureText(outcome, 'gift_unanswered'));
    // A repeated request gets its own wording, so that the user doesn't take it for a second gift.
    const successKey = outcome.isRepeated ? 'gift_sent_once' : 'gift_sent_to_name';
    return showFormOutcome(outcome, tr('gift'), tr(successKey, { name: nickname }));
  };
  return (
    <RequestForm
      actions={[{ label: `${tr('send')} • ${chosen.coins}`, send }]}
      icon={gift}
      onClose={onClose}
      title={tr('send_gift')}
    >
      <MemberName member={receiver} />
      <fieldset className={styles.gifts} ref={fieldset}>
        <legend>{tr('gift')}</legend>
        {GIFTS.map((offered) => (
          <label key={offered.code}>
            <input
              checked={offered === chosen}
              name="gift"
              onChange={() => setChosen(offered)}
              type="radio"
            />
            <AssetImage path={`assets/drawable/${offered.code}.gif`} size={40} />
            <span>{tr(`gift_name_${offered.code}`)}</span>
            <small>{offered.coins}</small>
          </label>
        ))}
      </fieldset>
      {balance !== null && (
        <p>
          {withColon(tr('own_balance'))} {tr('coins_count', { count: balance })}
        </p>
      )}
    </RequestForm>
  );
});
