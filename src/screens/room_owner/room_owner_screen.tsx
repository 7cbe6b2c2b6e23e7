/*
 * Lets an owner look after a room through a set of tabs. The component creates a single
 * RoomOwnerPanel, whose ManagedRoom is the common base of the staff, entry, report, ban and
 * presence lists. The TABS table links a tab id to its label, its icon and a function that picks
 * what the tab needs from the panel. A refresh goes through the shared room, and its record,
 * failure and isRefreshing then decide what the panels show.
 */
import { Tabs } from '@base-ui/react/tabs';
import staff from '@material-symbols/svg-400/rounded/admin_panel_settings.svg';
import block from '@material-symbols/svg-400/rounded/block.svg';
import people from '@material-symbols/svg-400/rounded/group.svg';
import key from '@material-symbols/svg-400/rounded/key.svg';
import history from '@material-symbols/svg-400/rounded/login.svg';
import receipt from '@material-symbols/svg-400/rounded/receipt_long.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import { type TranslationKey, tr } from '../../i18n/translations';
import { bidiIsolate } from '../../text/bidi';
import { LoadFailure } from '../../ui/load_failure';
import { Loading } from '../../ui/loading';
import { PageHeader } from '../../ui/page_header';
import { RefreshButton } from '../../ui/refresh_button';
import { roomAccent } from '../../ui/room_accent';
import { useRefreshOnShow } from '../../ui/screen_visibility';
import { TabStrip } from '../../ui/tab_strip';
import styles from '../administration/administration_screen.module.css';
import type { Admin } from '../administration/admins/admin';
import { AdminsTab } from '../administration/admins/admins_tab';
import type { AdminSource } from '../administration/admins/room_admins';
import type { Ban } from '../administration/bans/ban';
import { BansTab } from '../administration/bans/bans_tab';
import type { BanSource } from '../administration/bans/room_bans';
import { EntryLogTab } from '../administration/entry_log/entry_log_tab';
import type { EntryLogSource } from '../administration/entry_log/room_entry_log';
import type { Visit } from '../administration/entry_log/visit';
import { EntryList } from '../administration/paged_list/entry_list';
import type { AdminReport } from '../administration/reports/admin_report';
import { AdminReportsTab } from '../administration/reports/admin_reports_tab';
import type { AdminReportSource } from '../administration/reports/room_admin_reports';
import {
  managedBans,
  managedEntryLog,
  managedMembers,
  managedReports,
  managedStaff,
  type PresentMember,
} from './managed_lists';
import { ManagedRoom, openedRoom } from './managed_room';
import { MasterTab } from './master_tab';
import { PresentTab } from './present_tab';
import { SettingsTab } from './settings_tab';

/** The data for the room owner's screen, shared by all its tabs. */
class RoomOwnerPanel {
  /**
   * Field initializers run from top to bottom, and the lists below read this.room, so this field
   * must stay first. Moved below them, it would still be undefined when they are built.
   */
  readonly room = new ManagedRoom(openedRoom());
  readonly staff = new EntryList<Admin, AdminSource>(managedStaff(this.room));
  readonly entryLog = new EntryList<Visit, EntryLogSource>(managedEntryLog(this.room));
  readonly reports = new EntryList<AdminReport, AdminReportSource>(managedReports(this.room));
  readonly bans = new EntryList<Ban, BanSource>(managedBans(this.room));
  readonly present = new EntryList<PresentMember>(managedMembers(this.room));
}

/**
 * The render function receives the panel as an argument, which lets the table be one module
 * constant while each mounted screen has its own data.
 */
interface TabDefinition {
  readonly label: TranslationKey;
  readonly icon: string;
  readonly render: (panel: RoomOwnerPanel) => ReactNode;
}

/**
 * The keys are the tab ids: the strip, the chosen state and the panels must agree on them. The
 * order of the entries is the order of the tabs, which holds for names like these; a key that
 * looks like an integer would move to the front.
 */
const TABS: Readonly<Record<string, TabDefinition>> = {
  master: {
    label: 'owner_tab_master',
    icon: key,
    render: ({ room }) => <MasterTab room={room} />,
  },
  settings: {
    label: 'administration_settings',
    icon: tune,
    render: ({ room }) => <SettingsTab room={room} />,
  },
  staff: { label: 'panel_staff', icon: staff, render: (panel) => <AdminsTab list={panel.staff} /> },
  entryLog: {
    label: 'panel_entry_log',
    icon: history,
    render: ({ entryLog }) => <EntryLogTab list={entryLog} />,
  },
  reports: {
    label: 'owner_tab_log',
    icon: receipt,
    render: ({ reports }) => <AdminReportsTab list={reports} />,
  },
  bans: { label: 'owner_tab_bans', icon: block, render: ({ bans }) => <BansTab list={bans} /> },
  present: {
    label: 'owner_present',
    icon: people,
    // Takes the room as well as the list, unlike the other list tabs, which get their list alone.
    render: ({ room, present }) => <PresentTab list={present} room={room} />,
  },
};

/** The screen on which owners manage a room without entering it. */
export const RoomOwnerScreen = observer(() => {
  // The initializer is a function, so React builds the panel once per mounted screen. Passing a
  // new panel directly would construct a room and its lists again on each render and throw them
  // away.
  const [panel] = useState(() => new RoomOwnerPanel());
  // Must be a key of TABS. The table is typed with plain string keys, so the compiler won't notice
  // a misspelt id, and then no panel would match.
  const [chosen, setChosen] = useState('master');
  const { room } = panel;
  // The promise is dropped on purpose: progress and errors are read from room.isRefreshing and
  // room.failure during rendering.
  useRefreshOnShow(() => void room.refresh(), room);
  // The room's name is isolated, because its text direction may differ from that of the page.
  const subtitle = [bidiIsolate(room.title), room.number].filter(Boolean).join(' • ');
  // A tab's content needs room.record. Without one, a panel shows the loading sign during a
  // refresh and is otherwise empty, for example after a failed first load, when the failure notice
  // above offers the retry. Once there is a record, a later refresh or failure leaves the content
  // in place, with the notice above it.
  return (
    <main aria-label={tr('owner_title')} className={styles.screen} style={roomAccent()}>
      <PageHeader subtitle={subtitle} title={tr('owner_title')}>
        <RefreshButton isBusy={room.isRefreshing} onClick={() => void room.refresh()} />
      </PageHeader>
      <Tabs.Root className={styles.tabs} onValueChange={setChosen} value={chosen}>
        <TabStrip
          chosen={chosen}
          label={tr('owner_title')}
          tabs={Object.entries(TABS).map(([id, { label, icon }]) => ({
            id,
            label: tr(label),
            icon,
          }))}
        />
        {room.failure && (
          <LoadFailure
            isBusy={room.isRefreshing}
            onRetry={() => void room.refresh()}
            errorMessage={room.failure}
          />
        )}
        {Object.entries(TABS).map(([id, { render }]) => (
          <Tabs.Panel className={styles.panel} key={id} value={id}>
            {room.record ? render(panel) : room.isRefreshing && <Loading />}
          </Tabs.Panel>
        ))}
      </Tabs.Root>
    </main>
  );
});
