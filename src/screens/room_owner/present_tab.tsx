/*
 * Shows the people in a managed room as cards and opens a menu of moderation actions for each. A
 * chosen action has to be confirmed before it goes to `moderate`, and the request runs under the
 * same task as the person's card, which `list.identify` provides. Protected people and those
 * without a positive name id still get the menu, but its actions are disabled.
 */
import ban from '@material-symbols/svg-400/rounded/block.svg';
import people from '@material-symbols/svg-400/rounded/group.svg';
import kick from '@material-symbols/svg-400/rounded/logout.svg';
import mute from '@material-symbols/svg-400/rounded/volume_off.svg';
import unmute from '@material-symbols/svg-400/rounded/volume_up.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../i18n/translations';
import { confirm } from '../../ui/confirm';
import { showMenu } from '../../ui/menu/menu';
import { nameColor } from '../../ui/name_color';
import { ownVisitFilter } from '../administration/entry_log/own_device';
import { EntryCard } from '../administration/paged_list/entry_card';
import type { EntryList } from '../administration/paged_list/entry_list';
import { EntryListView } from '../administration/paged_list/entry_list_view';
import { FactList } from '../administration/paged_list/facts';
import { Avatar } from '../shared/avatar';
import { Flag } from '../shared/flag';
import { runWithFeedback } from '../shared/request_feedback';
import { type Moderation, moderate, type PresentMember } from './managed_lists';
import type { ManagedRoom } from './managed_room';

interface PresentTabProps {
  readonly room: ManagedRoom;
  readonly list: EntryList<PresentMember>;
}

/** Lists the people in the room, and lets the room's owner moderate them. */
export const PresentTab = observer(({ room, list }: PresentTabProps) => (
  <EntryListView
    empty={{ icon: people, title: tr('owner_nobody_here') }}
    label={tr('owner_present_now')}
    list={list}
    note={tr('owner_ranks_protected')}
    searchLabel={tr('search_users')}
  >
    {(member) => (
      <EntryCard
        task={list.identify(member)}
        badge={member.isProtected ? tr('owner_protected_badge') : ''}
        facts={factTexts(member)}
        leading={
          <Avatar
            icon={member.avatarIcon}
            name={member.nickname}
            photo={member.avatarUrl}
            size={40}
          />
        }
        onOpen={() => openMember(member, room, list)}
        title={member.nickname}
        titleColor={nameColor(member.rank, member.nameColorType)}
        tone={member.isProtected ? 'bad' : 'good'}
      >
        {member.country && (
          <span>
            <Flag code={member.countryCode} country={member.country} /> {member.country}
          </span>
        )}
      </EntryCard>
    )}
  </EntryListView>
));

/**
 * Facts that don't apply become empty texts, which openMember filters out before joining. A `mic`
 * of 0 gives no text, 1 and -1 mean on the microphone, and any other number is shown as the place
 * in the queue, such as 3.
 */
function factTexts({ rank, isOwner, mic, isCameraOn, isMuted }: PresentMember): readonly string[] {
  const micText = Math.abs(mic) === 1 ? tr('owner_on_mic') : tr('owner_waits', { place: mic });
  return [
    tr('owner_rank', { rank }),
    isOwner ? tr('owner_badge') : '',
    mic === 0 ? '' : micText,
    isCameraOn ? tr('owner_camera') : '',
    isMuted ? tr('tooltip_text_mute') : '',
  ];
}

/**
 * The menu offers the actions in this order.
 */
const ACTIONS: readonly { readonly action: Moderation; readonly icon: string }[] = [
  { action: 'kick', icon: kick },
  { action: 'ban', icon: ban },
  { action: 'mute', icon: mute },
  { action: 'unmute', icon: unmute },
];

/** These actions aren't offered for the owner's own entry, because they would lock the owner out. */
const REMOVALS: readonly Moderation[] = ['kick', 'ban'];

type PresentList = EntryList<PresentMember>;

function openMember(member: PresentMember, room: ManagedRoom, list: PresentList): void {
  const { nickname, nameId, isProtected } = member;
  // The entry is the owner's own if it is marked as such or if the filter for this room's number
  // recognises the name. Everybody in this list is present, hence `isInside`.
  const isOwn =
    member.isOwner || ownVisitFilter(room.number)({ shownName: nickname, isInside: true });
  // Any text here disables all the actions, but only the kick entry displays it, so that it isn't
  // repeated. Protection is the first reason given, then a name id of 0 or less.
  const hint = isProtected ? tr('owner_ranks_protected') : nameId <= 0 && tr('owner_no_name_id');
  void showMenu({
    label: nickname,
    header: (
      <FactList
        facts={[
          [tr('fact_status'), factTexts(member).filter(Boolean).join(' • ')],
          [tr('fact_country'), member.country],
        ]}
        title={nickname}
      />
    ),
    entries: ACTIONS.filter(({ action }) => !(isOwn && REMOVALS.includes(action))).map(
      ({ action, icon }) => ({
        label: tr(action === 'unmute' ? 'owner_release' : `owner_${action}`),
        icon,
        isDisabled: Boolean(hint),
        hint: action === 'kick' && hint ? hint : undefined,
        run: () => void confirmAndModerate(member, action, room, list),
      }),
    ),
  });
}

async function confirmAndModerate(
  member: PresentMember,
  action: Moderation,
  room: ManagedRoom,
  list: PresentList,
): Promise<void> {
  // For "unmute" this is a different text from the menu's, which uses owner_release.
  const label = tr(`owner_${action}`);
  const text = tr('owner_moderate_question', { action: label, name: member.nickname });
  const tone = REMOVALS.includes(action) ? 'danger' : undefined;
  // Declining ends here, before any request is made.
  if (!(await confirm({ title: label, text, action: label, tone }))) return;
  await runWithFeedback({
    task: list.identify(member),
    title: label,
    successText: tr('owner_moderated', { action: label }),
    // `member` dates from when the menu was opened. The list is passed along so that the person's
    // current entry can be found, as their name id may have changed since.
    request: () => moderate(room, list, member, action),
  });
}
