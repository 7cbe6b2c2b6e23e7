/*
 * Shows the visits to a room as cards and opens a menu for the chosen visit, from which its
 * details can be copied or the visitor banned. The source supplies the texts, the rights and the
 * ban request, and its optional texts switch parts of the view on or off. Before a ban is offered,
 * the visit is compared with the other entries of the list, so that users don't ban themselves.
 */
import copy from '@material-symbols/svg-400/rounded/content_copy.svg';
import history from '@material-symbols/svg-400/rounded/history.svg';
import lockPhone from '@material-symbols/svg-400/rounded/mobile_lock_portrait.svg';
import offline from '@material-symbols/svg-400/rounded/wifi_off.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { bidiIsolate } from '../../../text/bidi';
import { avatarIconPath, isIconChosen } from '../../../ui/avatar_icon';
import { confirm } from '../../../ui/confirm';
import { type MenuEntry, showMenu } from '../../../ui/menu/menu';
import { nameColor } from '../../../ui/name_color';
import { Avatar } from '../../shared/avatar';
import { Flag } from '../../shared/flag';
import { runWithFeedback } from '../../shared/request_feedback';
import { ClearButton } from '../paged_list/clear_button';
import { EntryCard } from '../paged_list/entry_card';
import type { EntryList } from '../paged_list/entry_list';
import { EntryListView } from '../paged_list/entry_list_view';
import { copyFacts, FactList } from '../paged_list/facts';
import { isFromOwnAddress, isFromOwnDevice } from './own_device';
import type { EntryLogSource } from './room_entry_log';
import { type Visit, visitFacts, visitFactsToCopy } from './visit';

interface EntryLogTabProps {
  readonly list: EntryList<Visit, EntryLogSource>;
}

/** The log of who entered and left the room. */
export const EntryLogTab = observer(({ list }: EntryLogTabProps) => (
  <EntryListView
    button={<ClearButton list={list} />}
    empty={emptyTextsOf(list.source)}
    label={tr(list.source.texts.title)}
    list={list}
    searchLabel={tr('search_entry_log')}
  >
    {(visit) => (
      <EntryCard
        task={list.identify(visit)}
        badge={badgeText(visit, list.source)}
        facts={[rankText(visit, list.source), visit.entered, visit.duration, visit.shownIp]}
        leading={<Face visit={visit} />}
        onOpen={() => openVisit(visit, list)}
        title={visit.shownName || '—'}
        titleColor={nameColor(visit.rank, visit.nameColorType)}
        tone={visit.isInside ? 'good' : 'plain'}
      >
        {visit.country && (
          <span>
            <Flag code={visit.countryCode} country={visit.country} /> {visit.shownCountry}
          </span>
        )}
      </EntryCard>
    )}
  </EntryListView>
));

/**
 * Protection takes precedence over presence, but only if the source explains it. With
 * `roomEntryLog`, which has no `whyProtected`, a protected visitor gets the same badges as anyone
 * else.
 */
function badgeText({ isProtected, isInside }: Visit, { texts }: EntryLogSource): string {
  if (isProtected && texts.whyProtected) return tr('owner_protected_badge');
  return tr(isInside ? 'inside_now' : 'has_left');
}

/**
 * Empty if the source has no rank label or the rank is 0, as for ordinary visitors.
 */
const rankText = ({ rank }: Visit, { texts }: EntryLogSource) =>
  texts.rank && rank > 0 ? tr(texts.rank, { rank }) : '';

const emptyTextsOf = ({ texts: { none, noneNote } }: EntryLogSource) => ({
  icon: history,
  title: tr(none),
  note: noneNote && tr(noneNote),
});

/**
 * Every keystroke in the search field changes many cards at once. The images are decoded asynchronously, so that
 * they don't delay the text.
 */
function Face({ visit: { avatarIcon, avatarUrl, shownName } }: { readonly visit: Visit }) {
  // Only a chosen icon without a photo goes on to the plain image below. Photos and visitors
  // without an icon are left to `Avatar`.
  if (avatarUrl || !isIconChosen(avatarIcon))
    return <Avatar icon={avatarIcon} name={shownName} photo={avatarUrl} size={40} />;
  const source = `/${avatarIconPath(avatarIcon)}`;
  return <img alt="" decoding="async" height={36} loading="lazy" src={source} width={36} />;
}

function openVisit(visit: Visit, list: EntryLogTabProps['list']): void {
  const { source } = list;
  // The user's own devices and addresses are partly recognized from these visits. If the user's
  // own visit lists device "A", a visit under another name from "A" counts as their own too.
  const room = { visits: list.entries, roomNumber: source.roomNumber() };
  // Rules out both kinds of ban, by address as well as by device.
  const isBannable = !visit.isProtected && !isFromOwnDevice(visit, room);
  // A shared address prevents only the ban by address. Somebody behind the same connection as the
  // user can still be banned by device, provided that the source allows it.
  const canBan = (by: 'device' | 'address') =>
    isBannable && source.canBan(visit, by) && !(by === 'address' && isFromOwnAddress(visit, room));
  const { banned, banQuestion, whyProtected } = source.texts;
  // Returns the handler for a menu entry instead of running the ban. The label doubles as the
  // confirming button and as the title of the feedback.
  const ban = (by: 'device' | 'address', label: string) => async () => {
    const text = banQuestion && tr(banQuestion, { ban: label, name: visit.shownName });
    // Without a `banQuestion` the text is undefined, and the ban is carried out at once.
    if (text && !(await confirm({ title: tr('confirm_ban'), text, action: label, tone: 'danger' })))
      return;
    await runWithFeedback({
      task: list.identify(visit),
      title: label,
      successText: tr(banned),
      // The visit stays in the log after a ban, so the list isn't changed here as it is when a ban
      // is lifted.
      request: () => source.ban(visit, by),
    });
  };
  // Entries that don't apply become false and are filtered out before the menu is shown. A
  // protected visitor fails `canBan` for both kinds, so the disabled entry at the end, which gives
  // the reason, never appears next to a working ban entry.
  const entries: (MenuEntry | false)[] = [
    {
      label: tr('copy_visit'),
      icon: copy,
      run: () => void copyFacts(visitFactsToCopy(visit, source.roomNumber()), tr('visit_copied')),
    },
    canBan('device') && {
      label: tr('ban_visitor_device'),
      icon: lockPhone,
      tone: 'danger',
      run: ban('device', tr('ban_visitor_device')),
    },
    canBan('address') && {
      label: tr('ban_visitor_ip'),
      icon: offline,
      tone: 'danger',
      hint: bidiIsolate(visit.shownIp),
      run: ban('address', tr('ban_visitor_ip')),
    },
    visit.isProtected &&
      whyProtected !== undefined && {
        label: tr('ban_visitor_device'),
        icon: lockPhone,
        hint: tr(whyProtected),
        isDisabled: true,
        // Does nothing, because the entry is disabled and exists only to show its hint.
        run: () => {},
      },
  ];
  void showMenu({
    label: visit.shownName,
    header: <FactList facts={visitFacts(visit)} title={visit.shownName || '—'} />,
    entries: entries.filter((entry) => entry !== false),
  });
}
