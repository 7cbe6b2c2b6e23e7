/*
 * Draws the administration screen from a table of tabs. On each render the table is filtered by
 * the user's rights, one of the remaining tabs becomes the active one, and a single controller
 * supplies both the tab's content and the target of the refresh button in the header. If no tab is
 * allowed, a notice that access is locked takes the place of the tabs.
 */
import { Tabs } from '@base-ui/react/tabs';
import staff from '@material-symbols/svg-400/rounded/admin_panel_settings.svg';
import block from '@material-symbols/svg-400/rounded/block.svg';
import history from '@material-symbols/svg-400/rounded/history.svg';
import info from '@material-symbols/svg-400/rounded/info.svg';
import locked from '@material-symbols/svg-400/rounded/lock_person.svg';
import receipt from '@material-symbols/svg-400/rounded/receipt_long.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import { type TranslationKey, tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { rankLabel } from '../../session/members/ranks';
import { canOpen, canOpenAdministration } from '../../session/members/rights';
import { ownLook } from '../../session/own_member';
import { currentRoomName } from '../../session/room_name';
import { bidiIsolate } from '../../text/bidi';
import { Icon } from '../../ui/icon';
import { PageHeader } from '../../ui/page_header';
import { RefreshButton } from '../../ui/refresh_button';
import { roomAccent } from '../../ui/room_accent';
import { TabStrip } from '../../ui/tab_strip';
import { useCloseAfterRoomExit } from '../shared/close_after_room_exit';
import { useUnsavedForm } from '../shared/unsaved_form';
import { AdministrationController } from './administration_controller';
import styles from './administration_screen.module.css';
import { AdminsTab } from './admins/admins_tab';
import { BansTab } from './bans/bans_tab';
import { EntryLogTab } from './entry_log/entry_log_tab';
import { InformationTab } from './information_tab';
import { AdminReportsTab } from './reports/admin_reports_tab';
import { RoomSettingsTab } from './settings/room_settings_tab';

interface TabDefinition {
  /**
   * Apart from 'information', an id must be the name of a controller field, because the screen
   * reads `panel[id]` to find what the refresh button acts on. The type lets the compiler check
   * this.
   */
  readonly id: 'information' | keyof AdministrationController;
  readonly label: TranslationKey;
  readonly icon: string;
  /**
   * A function and not a value, so that the rights are asked for at each render instead of once
   * when the module loads.
   */
  readonly isAllowed: () => boolean;
  readonly render: (panel: AdministrationController) => ReactNode;
}

/**
 * The order here is the order of the tabs on the strip. It also decides the fallback, since the
 * first allowed entry is shown when the selected one isn't allowed.
 */
const TABS: readonly TabDefinition[] = [
  {
    id: 'information',
    label: 'administration_information',
    icon: info,
    isAllowed: canOpenAdministration,
    render: () => <InformationTab />,
  },
  {
    id: 'staff',
    label: 'administration_staff',
    icon: staff,
    isAllowed: canOpen.staff,
    render: (panel) => <AdminsTab list={panel.staff} />,
  },
  {
    id: 'settings',
    label: 'administration_settings',
    icon: tune,
    isAllowed: canOpen.settings,
    render: (panel) => <RoomSettingsTab editor={panel.settings} />,
  },
  {
    id: 'bans',
    label: 'administration_bans',
    icon: block,
    isAllowed: canOpen.bans,
    render: (panel) => <BansTab list={panel.bans} />,
  },
  {
    id: 'entryLog',
    label: 'administration_entry_log',
    icon: history,
    isAllowed: canOpen.entryLog,
    render: (panel) => <EntryLogTab list={panel.entryLog} />,
  },
  {
    id: 'reports',
    label: 'administration_reports',
    icon: receipt,
    isAllowed: canOpen.reports,
    render: (panel) => <AdminReportsTab list={panel.reports} />,
  },
];

/** The screen on which staff members manage the room. The user's rights decide which tabs are shown. */
export const AdministrationScreen = observer(() => {
  // The initializer runs only for the first render, so all tabs share one controller for as long
  // as the screen is mounted, and switching tabs keeps what has been read. Without the function
  // around it, a spare controller would be built at each render.
  const [panel] = useState(() => new AdministrationController());
  useCloseAfterRoomExit();
  // Called here and not in the settings tab, so that the hook stays in place while another tab is
  // shown.
  useUnsavedForm('settings', panel.settings);
  const [selectedId, setSelectedId] = useState<string>('information');
  const tabs = TABS.filter(({ isAllowed }) => isAllowed());
  // The selection is stored as the user made it and checked only here. If 'bans' is selected and
  // no longer allowed, the first allowed tab is shown; if 'bans' is allowed again and nothing else
  // was chosen meanwhile, it comes back. With no allowed tab, the result is undefined.
  const activeId = (tabs.find(({ id }) => id === selectedId) ?? tabs[0])?.id;
  // This is false on the information tab, which has no field in the controller, and undefined
  // without any tab; both leave out the refresh button. Otherwise it's the tab's list or the
  // settings editor, so each of them must offer `isReading` and `refresh()`.
  const activeSource = activeId && activeId !== 'information' && panel[activeId];
  // The room's name is isolated, because its text direction may differ from that of the page.
  const subtitle = `${bidiIsolate(currentRoomName())} • ${model.room.number || '—'}`;
  return (
    <main aria-label={tr('room_administration')} className={styles.screen} style={roomAccent()}>
      <PageHeader subtitle={subtitle} title={tr('room_administration')}>
        <span className={styles.rank}>{rankLabel(ownLook())}</span>
        {activeSource && (
          <RefreshButton
            isBusy={activeSource.isReading}
            onClick={() => void activeSource.refresh()}
          />
        )}
      </PageHeader>
      {activeId ? (
        <Tabs.Root className={styles.tabs} onValueChange={setSelectedId} value={activeId}>
          <TabStrip
            chosen={activeId}
            label={tr('room_administration')}
            tabs={tabs.map(({ id, label, icon }) => ({ id, label: tr(label), icon }))}
          />
          {tabs.map(({ id, render }) => (
            <Tabs.Panel className={styles.panel} key={id} value={id}>
              {render(panel)}
            </Tabs.Panel>
          ))}
        </Tabs.Root>
      ) : (
        <div className={styles.locked}>
          <Icon size={56} src={locked} />
          <strong>{tr('administration_no_access')}</strong>
          <span>{tr('administration_no_access_subtitle')}</span>
        </div>
      )}
    </main>
  );
});
