/*
 * Shows the staff accounts as a searchable list that can be narrowed to one rank, with a card for
 * each account that opens a menu to edit or delete it. What the user may do, and much of the
 * wording, comes from `list.source`. Adding and editing are left to the form, while a deletion is
 * confirmed here and then sent through the list.
 */
import staffIcon from '@material-symbols/svg-400/rounded/admin_panel_settings.svg';
import remove from '@material-symbols/svg-400/rounded/delete.svg';
import edit from '@material-symbols/svg-400/rounded/edit.svg';
import add from '@material-symbols/svg-400/rounded/person_add.svg';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { tr } from '../../../i18n/translations';
import { RIGHT_NAMES } from '../../../session/members/rights';
import { confirm } from '../../../ui/confirm';
import { MainButton } from '../../../ui/main_button';
import { showMenu } from '../../../ui/menu/menu';
import { nameColor } from '../../../ui/name_color';
import { runWithFeedback } from '../../shared/request_feedback';
import { EntryCard } from '../paged_list/entry_card';
import type { EntryList } from '../paged_list/entry_list';
import { EntryListView } from '../paged_list/entry_list_view';
import { FactList } from '../paged_list/facts';
import { type Admin, encodeRights, isAccountPresent, MASTER_RANK, staffLabel } from './admin';
import { showAdminForm } from './admin_form';
import styles from './admins_tab.module.css';
import type { AdminSource } from './room_admins';

type AdminList = EntryList<Admin, AdminSource>;

/**
 * Stands for no filter. It can't be mistaken for a real rank, because those start at 1.
 */
const ANY_RANK = 0;

const PICTURE_FOLDER = '/assets/images/legacy_admin';
/**
 * Indexed by rank: index 0 is a placeholder, and ranks 4 and 5 share the master's picture. A
 * higher rank would need an entry of its own here.
 */
const RANK_PICTURES = ['', 'member', 'admin', 'super', 'master', 'master'];

/** The list of staff accounts. */
export const AdminsTab = observer(({ list }: { readonly list: AdminList }) => {
  const [rank, setRank] = useState(ANY_RANK);
  // The add button appears only if the user can manage at least one of the ranks. The form relies
  // on the same check, as it starts a new account at the first rank that can be managed.
  return (
    <EntryListView
      button={
        list.source.ranks.some(list.source.canManage) && (
          <MainButton className={styles.add} icon={add} onClick={() => showAdminForm({ list })}>
            {tr('add_admin')}
          </MainButton>
        )
      }
      empty={{ icon: staffIcon, title: tr(list.source.texts.none), noneFound: tr('no_admins') }}
      filterControls={
        <RankFilter
          admins={list.entries}
          onChange={setRank}
          rank={rank}
          ranks={list.source.ranks}
        />
      }
      label={tr('administration_staff')}
      list={list}
      filter={(admin) => rank === ANY_RANK || admin.rank === rank}
      searchLabel={tr('search_admins')}
    >
      {(admin) => <AdminCard admin={admin} list={list} />}
    </EntryListView>
  );
});

interface RankFilterProps {
  readonly admins: readonly Admin[];
  readonly ranks: readonly number[];
  readonly rank: number;
  readonly onChange: (rank: number) => void;
}

/**
 * The counts are taken from the entries before the rank filter, so choosing one rank doesn't
 * change the numbers on the other buttons. The ranks are shown in reverse after the button for
 * all: 1, 2, 3, 4 become 4, 3, 2, 1. `toReversed` copies the array, so the source's own order
 * stays as it is.
 */
function RankFilter({ admins, ranks, rank, onChange }: RankFilterProps) {
  const countOf = (wanted: number) => admins.filter((admin) => admin.rank === wanted).length;
  return (
    <div className={styles.ranks}>
      {[ANY_RANK, ...ranks.toReversed()].map((one) => (
        <button aria-pressed={one === rank} key={one} onClick={() => onChange(one)} type="button">
          {one === ANY_RANK ? tr('all_ranks') : staffLabel(one)}{' '}
          <span>{one === ANY_RANK ? admins.length : countOf(one)}</span>
        </button>
      ))}
    </div>
  );
}

interface AdminCardProps {
  readonly admin: Admin;
  readonly list: AdminList;
}

/**
 * The name's color is looked up with the rank capped at 4, so an account of rank 5 is colored like
 * other masters, while its badge still shows the 5. The `task` comes from the same `list.identify`
 * call as in `deleteAdmin`, so both refer to the account by one key.
 */
const AdminCard = observer(({ admin, list }: AdminCardProps) => {
  const { name, rank, rights, isLocked, colorCode } = admin;
  const isHere = isAccountPresent(admin, list.source.presentMembers());
  return (
    <EntryCard
      task={list.identify(admin)}
      badge={staffLabel(rank)}
      facts={[isHere ? tr('inside_now') : '', isLocked ? tr('admin_locked') : '']}
      leading={
        <img
          alt=""
          height={30}
          src={`${PICTURE_FOLDER}/rank-${RANK_PICTURES[rank]}.png`}
          width={30}
        />
      }
      onOpen={() => openAdmin(admin, list)}
      title={name || '—'}
      titleColor={nameColor(Math.min(rank, MASTER_RANK), colorCode)}
      tone={isHere ? 'good' : 'plain'}
    >
      <Rights rights={rights} />
    </EntryCard>
  );
});

/** The rights of an account. */
function Rights({ rights }: Pick<Admin, 'rights'>) {
  // Null means that the rights are unknown, which differs from having none, so nothing is said
  // about them.
  if (!rights) return null;
  // The two extremes are put into words; only a mixed set is listed right by right.
  if (!rights.includes(true)) return <span>{tr('admin_no_rights')}</span>;
  if (!rights.includes(false)) return <span>{tr('admin_all_rights')}</span>;
  return (
    <span className={styles.rights}>
      {RIGHT_NAMES.map(
        (right, index) =>
          rights[index] && (
            <span key={right}>
              <img
                alt=""
                height={18}
                src={`${PICTURE_FOLDER}/adms0${String(index).padStart(2, '0')}.png`}
                width={18}
              />
              {tr(`right_${right}`)}
            </span>
          ),
      )}
    </span>
  );
}

function openAdmin(admin: Admin, list: AdminList): void {
  const { name, rank, rights, isLocked } = admin;
  // The menu also opens for accounts that the user can't manage, so that their facts can be read;
  // only its two actions are disabled.
  const isDisabled = !list.source.canManage(rank);
  // Unknown rights give an empty list here, just as having none does. The header tells the two
  // apart by looking at `rights` again, and leaves the fact's text empty if they are unknown.
  const rightLabels = RIGHT_NAMES.filter((_, index) => rights?.[index]).map((right) =>
    tr(`right_${right}`),
  );
  void showMenu({
    label: name || '—',
    header: (
      <FactList
        facts={[
          [tr(list.source.texts.rank), staffLabel(rank)],
          [tr('admin_rights'), rightLabels.join(' • ') || (rights ? tr('admin_no_rights') : '')],
          [tr('fact_device'), isLocked ? tr('admin_locked') : ''],
        ]}
        title={name || '—'}
      />
    ),
    entries: [
      {
        label: tr(list.source.texts.edit),
        icon: edit,
        isDisabled,
        run: () => showAdminForm({ list, admin }),
      },
      {
        label: tr(list.source.texts.delete),
        icon: remove,
        tone: 'danger',
        isDisabled,
        run: () => void deleteAdmin(admin, list),
      },
    ],
  });
}

async function deleteAdmin(admin: Admin, list: AdminList): Promise<void> {
  const { name } = admin;
  const { texts } = list.source;
  const title = tr(texts.delete);
  const text = tr(texts.deleteQuestion, { name: name || '—' });
  // Declining ends here, before a task is started or a request is sent.
  if (!(await confirm({ title, text, action: tr('delete'), tone: 'danger' }))) return;
  await runWithFeedback({
    task: list.identify(admin),
    title,
    successText: tr(texts.deleted, { name: name || '—' }),
    // The request is built from the `now` that `list.change` passes in, not from the `admin` that
    // was captured when the menu opened.
    request: () =>
      list.change(admin, (now) => {
        // Requests must repeat the name as the server wrote it, so the written name replaces the
        // decoded one.
        const { writtenName: name } = now;
        const rights = encodeRights(now);
        // The spread has to come first, so that the later fields win: `name` becomes the written
        // name, and `rights` a string of digits, such as 110000000000000 if the account has only
        // the first two of fifteen rights.
        const change = { ...now, name, rights, action: 'delete', password: '' } as const;
        // Arguments are evaluated first, so `source.change` has already been called when
        // `list.delete` receives its result, together with the account that is to go.
        return list.delete([now], list.source.change(change, now));
      }),
  });
}
