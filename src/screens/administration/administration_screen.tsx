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
import { PageHead } from '../../ui/page_head';
import { RefreshButton } from '../../ui/refresh_button';
import { roomAccent } from '../../ui/room_accent';
import { TabStrip } from '../../ui/tab_strip';
import { useRoomNeeded } from '../shared/room_needed';
import { useUnsavedForm } from '../shared/unsaved_form';
import { AdministrationController } from './administration_controller';
import styles from './administration_screen.module.css';
import { AdminsTab } from './admins/admins_tab';
import { BansTab } from './bans/bans_tab';
import { EntryLogTab } from './entry_log/entry_log_tab';
import { InformationTab } from './information_tab';
import { AdminReportsTab } from './reports/admin_reports_tab';
import { RoomSettingsTab } from './settings/room_settings_tab';

interface Part {
  readonly id: 'information' | keyof AdministrationController;
  readonly label: TranslationKey;
  readonly icon: string;
  readonly mayOpen: () => boolean;
  readonly draw: (panel: AdministrationController) => ReactNode;
}

const PARTS: readonly Part[] = [
  {
    id: 'information',
    label: 'administration_information',
    icon: info,
    mayOpen: canOpenAdministration,
    draw: () => <InformationTab />,
  },
  {
    id: 'staff',
    label: 'administration_staff',
    icon: staff,
    mayOpen: canOpen.staff,
    draw: (panel) => <AdminsTab list={panel.staff} />,
  },
  {
    id: 'settings',
    label: 'administration_settings',
    icon: tune,
    mayOpen: canOpen.settings,
    draw: (panel) => <RoomSettingsTab editor={panel.settings} />,
  },
  {
    id: 'bans',
    label: 'administration_bans',
    icon: block,
    mayOpen: canOpen.bans,
    draw: (panel) => <BansTab list={panel.bans} />,
  },
  {
    id: 'entryLog',
    label: 'administration_entry_log',
    icon: history,
    mayOpen: canOpen.entryLog,
    draw: (panel) => <EntryLogTab list={panel.entryLog} />,
  },
  {
    id: 'reports',
    label: 'administration_reports',
    icon: receipt,
    mayOpen: canOpen.reports,
    draw: (panel) => <AdminReportsTab list={panel.reports} />,
  },
];

/** Where the staff runs the room away from the chat. The rights decide which tabs there are. */
export const AdministrationScreen = observer(() => {
  const [panel] = useState(() => new AdministrationController());
  useRoomNeeded();
  useUnsavedForm('settings', panel.settings);
  const [wanted, setWanted] = useState<string>('information');
  const parts = PARTS.filter(({ mayOpen }) => mayOpen());
  const chosen = (parts.find(({ id }) => id === wanted) ?? parts[0])?.id;
  const shown = chosen && chosen !== 'information' && panel[chosen];
  // The name may run against the page.
  const head = `${bidiIsolate(currentRoomName())} • ${model.room.number || '—'}`;
  return (
    <main aria-label={tr('room_administration')} className={styles.screen} style={roomAccent()}>
      <PageHead subtitle={head} title={tr('room_administration')}>
        <span className={styles.rank}>{rankLabel(ownLook())}</span>
        {shown && <RefreshButton isBusy={shown.isReading} onClick={() => void shown.refresh()} />}
      </PageHead>
      {chosen ? (
        <Tabs.Root className={styles.tabs} onValueChange={setWanted} value={chosen}>
          <TabStrip
            chosen={chosen}
            label={tr('room_administration')}
            tabs={parts.map(({ id, label, icon }) => ({ id, label: tr(label), icon }))}
          />
          {parts.map(({ id, draw }) => (
            <Tabs.Panel className={styles.panel} key={id} value={id}>
              {draw(panel)}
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
