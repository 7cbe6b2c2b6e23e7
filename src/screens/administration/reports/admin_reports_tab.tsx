/*
 * Renders the searchable log of staff actions as cards and opens a menu with the details of a
 * chosen one. The list supplies the parsed reports, while its source supplies the texts, the room
 * number and, optionally, the looks of the people involved. A card's icon and tone are derived
 * from the report's raw action, whereas its label was already translated during parsing.
 */
import adminIcon from '@material-symbols/svg-400/rounded/admin_panel_settings.svg';
import copy from '@material-symbols/svg-400/rounded/content_copy.svg';
import personIcon from '@material-symbols/svg-400/rounded/person.svg';
import receipt from '@material-symbols/svg-400/rounded/receipt_long.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { showMenu } from '../../../ui/menu/menu';
import { ClearButton } from '../paged_list/clear_button';
import { EntryCard } from '../paged_list/entry_card';
import type { EntryList } from '../paged_list/entry_list';
import { EntryListView } from '../paged_list/entry_list_view';
import { copyFacts, FactList } from '../paged_list/facts';
import { type AdminReport, reportFacts, reportFactsToCopy } from './admin_report';
import { Person } from './person';
import { describeAction } from './report_action';
import type { AdminReportSource } from './room_admin_reports';

interface AdminReportsTabProps {
  readonly list: EntryList<AdminReport, AdminReportSource>;
}

/** The log of actions taken by the staff. */
export const AdminReportsTab = observer(({ list }: AdminReportsTabProps) => (
  <EntryListView
    button={<ClearButton list={list} />}
    empty={{
      icon: receipt,
      title: tr(list.source.texts.none),
      noneFound: tr('no_reports'),
    }}
    label={tr(list.source.texts.title)}
    list={list}
    searchLabel={tr('search_reports')}
  >
    {(report) => {
      // The raw action is passed, not the label, because codes such as "10" can only be looked up
      // in that form.
      const { icon, tone } = describeAction(report.action);
      const { label, admin, target, time, shownDetails } = report;
      return (
        <EntryCard
          task={list.identify(report)}
          facts={[time, shownDetails]}
          leading={<Icon size={22} src={icon} />}
          onOpen={() => openReport(report, list.source.roomNumber())}
          title={label}
          tone={tone}
        >
          <Person
            icon={adminIcon}
            label={tr('by_admin')}
            look={list.source.lookOf?.(admin)}
            name={admin}
          />
          <Person
            icon={personIcon}
            label={tr('on_target')}
            look={list.source.lookOf?.(target)}
            name={target}
          />
        </EntryCard>
      );
    }}
  </EntryListView>
));

/**
 * The room number is read when the card is opened, and the copied text keeps that number.
 */
function openReport(report: AdminReport, roomNumber: string): void {
  const { label } = report;
  // `FactList` skips values equal to its title, so the action's name isn't repeated below the
  // heading.
  void showMenu({
    label,
    header: <FactList facts={reportFacts(report)} title={label} />,
    entries: [
      {
        label: tr('copy_report'),
        icon: copy,
        // The copied facts go beyond those in the header: they include the raw action, IP address,
        // device and room.
        run: () => void copyFacts(reportFactsToCopy(report, roomNumber), tr('admin_report_copied')),
      },
    ],
  });
}
