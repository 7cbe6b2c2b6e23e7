/*
 * Shows bans as cards in a paged list and opens a menu for the ban that the user picks. Texts,
 * permissions and requests come from the list's source, so the view itself holds no rules about
 * who may lift what. Lifting runs from the menu entry through an optional question to a request
 * with feedback, and the list makes the change together with the source's request.
 */
import copy from '@material-symbols/svg-400/rounded/content_copy.svg';
import banned from '@material-symbols/svg-400/rounded/person_off.svg';
import shield from '@material-symbols/svg-400/rounded/shield.svg';
import undo from '@material-symbols/svg-400/rounded/undo.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { bidiIsolate } from '../../../text/bidi';
import { confirm } from '../../../ui/confirm';
import { Icon } from '../../../ui/icon';
import { showMenu } from '../../../ui/menu/menu';
import { countryName } from '../../shared/country_flag';
import { runWithFeedback } from '../../shared/request_feedback';
import { maskedBanAddress } from '../masked_address';
import { EntryCard } from '../paged_list/entry_card';
import type { EntryList } from '../paged_list/entry_list';
import { EntryListView } from '../paged_list/entry_list_view';
import { copyFacts, FactList } from '../paged_list/facts';
import { type Ban, banBadge, banFacts, factsToCopy } from './ban';
import type { BanSource } from './room_bans';

type BanList = EntryList<Ban, BanSource>;

/** Lists the bans, and lets the user lift them. */
export const BansTab = observer(({ list }: { readonly list: BanList }) => (
  <EntryListView
    empty={{
      icon: shield,
      title: tr(list.source.texts.none),
      note: tr(list.source.texts.noneNote),
    }}
    label={tr('administration_bans')}
    list={list}
    note={list.source.texts.note && tr(list.source.texts.note)}
    searchLabel={tr('search_bans')}
  >
    {(ban) => (
      <EntryCard
        task={list.identify(ban)}
        badge={banBadge(ban)}
        facts={[
          ban.admin && `${tr('by_admin')} ${bidiIsolate(ban.admin)}`,
          countryName('', ban.country),
          ban.date,
          ban.ip && maskedBanAddress(ban.ip),
        ]}
        leading={<Icon size={22} src={banned} />}
        onOpen={() => openBan(ban, list)}
        title={ban.shownName || tr('banned_user')}
        tone="bad"
      />
    )}
  </EntryListView>
));

function openBan(ban: Ban, list: BanList): void {
  const name = ban.shownName || tr('banned_user');
  // Decided once, when the menu opens. A ban that can't be lifted keeps its menu entry, but
  // disabled and with a hint that says so.
  const canLift = list.source.canLift(ban);
  void showMenu({
    label: name,
    header: <FactList facts={[...banFacts(ban), [tr('fact_device'), ban.device]]} title={name} />,
    entries: [
      {
        label: tr('copy_ban'),
        icon: copy,
        // The room number is read when the entry is chosen, and is copied only if the ban doesn't
        // name a room itself.
        run: () => void copyFacts(factsToCopy(ban, list.source.roomNumber()), tr('ban_copied')),
      },
      {
        label: tr('lift_ban'),
        icon: undo,
        isDisabled: !canLift,
        hint: tr(canLift ? 'lift_ban_subtitle' : 'lift_ban_not_allowed'),
        // A source without `liftQuestion`, such as `roomBans`, leaves `text` undefined, so the
        // request starts without a question.
        run: async () => {
          const { lifted, liftQuestion } = list.source.texts;
          const action = tr('lift_ban');
          const text = liftQuestion && tr(liftQuestion);
          if (text && !(await confirm({ title: action, text, action }))) return;
          // The task has the same key as the ban's card, which ties the feedback to that card.
          await runWithFeedback({
            task: list.identify(ban),
            title: tr('ban_lifting'),
            successText: tr(lifted, { name }),
            // Both the removal and the request use `now`, the entry that `list.change` hands over,
            // and not the `ban` captured when the menu was opened.
            request: () => list.change(ban, (now) => list.delete([now], list.source.lift(now))),
          });
        },
      },
    ],
  });
}
