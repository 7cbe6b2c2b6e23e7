import adminIcon from '@material-symbols/svg-400/rounded/admin_panel_settings.svg';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { asNickname } from '../../../model/nicknames';
import { canRankHaveRight } from '../../../session/administration/staff_rights';
import { RIGHT_NAMES } from '../../../session/members/rights';
import { showDialog } from '../../../ui/dialogs';
import { ChoiceTile, ChoiceTiles, SelectField, TextField } from '../../../ui/fields';
import { RequestForm } from '../../../ui/request_form';
import { showFormOutcome } from '../../shared/request_feedback';
import { useAccountForm } from '../../shared/unsaved_form';
import type { EntryList } from '../paged_list/entry_list';
import {
  type Admin,
  encodeRights,
  isAdded,
  isChanged,
  MASTER_RANK,
  rightsAtLowerRank,
  staffLabel,
  withAdmin,
} from './admin';
import type { AdminSource } from './room_admins';

const MIN_PASSWORD_LENGTH = 4;
/** The colors that a master's name can have, for the codes "1" to "5". */
const COLORS: readonly TranslationKey[] = [
  'master_red',
  'master_pink',
  'master_green',
  'master_blue',
  'master_turquoise',
];

const ANY_RANK = 0;

interface AdminFormProps {
  readonly list: EntryList<Admin, AdminSource>;
  /** The account to change; without it, the form adds a new one. */
  readonly admin?: Admin;
}

/** Shows a form to add or change a staff account. */
export function showAdminForm(props: AdminFormProps): void {
  void showDialog({
    label: tr(props.admin ? props.list.source.texts.edit : 'add_admin'),
    content: (close) => <AdminForm {...props} onClose={() => close()} />,
  });
}

function AdminForm({ list, admin, onClose }: AdminFormProps & { readonly onClose: () => void }) {
  const { source } = list;
  const { texts } = source;
  const [fields, setFields] = useAccountForm(
    `${source.kind} of ${source.roomNumber()} ${admin && list.identify(admin)}`,
    () => ({
      name: admin?.name ?? '',
      password: '',
      rank: admin?.rank ?? source.ranks.find(source.canManage) ?? 1,
      /** Which rights the user has selected or deselected by hand for each rank, by the right's index. */
      ticked: {} as Readonly<Record<number, Readonly<Record<number, boolean>>>>,
      colorCode: admin ? admin.colorCode : '1',
      isLocked: admin?.isLocked ?? false,
    }),
  );
  const { name, password, rank, ticked, colorCode, isLocked } = fields;
  const change = (changes: Partial<typeof fields>) => setFields({ ...fields, ...changes });
  // An account without an id can't be changed, only replaced by a new one.
  const isNew = !admin?.id;
  const title = tr(admin ? texts.edit : 'add_admin');
  // The form starts with the account's current rights. If ranks have their own default rights, choosing another
  // rank selects those instead. The rights of a new account follow its rank, except those selected by hand, and
  // so do the rights of a member without rights who gets a higher rank.
  const rightsRank = source.ranksHaveRights ? rank : (admin?.rank ?? ANY_RANK);
  const isPromotedMember =
    admin &&
    rank > admin.rank &&
    !canRankHaveRight(0, admin.rank) &&
    admin.rights?.includes(true) === false;
  const defaultRights =
    rightsRank === admin?.rank && !isPromotedMember
      ? admin.rights
      : RIGHT_NAMES.map(
          (_, index) => canRankHaveRight(index, rank) && source.canGrant(index, rank),
        );
  const byHand = ticked[rightsRank];
  const chosen = byHand
    ? RIGHT_NAMES.map((_, index) => byHand[index] ?? defaultRights?.[index] ?? false)
    : defaultRights;
  // If the rank is lowered, the rights that it can't have are hidden. They reappear if the rank is raised again.
  const isLowered = admin !== undefined && rank < admin.rank;
  const isPossible = (index: number) => !isLowered || canRankHaveRight(index, rank);
  const rights = isLowered ? rightsAtLowerRank({ rights: chosen }, rank) : chosen;
  // The account may already have rights that the user can't grant.
  const offeredRights = RIGHT_NAMES.filter(
    (_, index) => isPossible(index) && (rights?.[index] || source.canGrant(index, rank)),
  );

  const save = async () => {
    const typed = name.trim().replace(/\s+/g, ' ');
    const newPassword = password.trim();
    if (!typed || (isNew && !newPassword))
      return tr(isNew ? 'admin_enter_both' : 'admin_enter_name');
    if (newPassword && newPassword.length < MIN_PASSWORD_LENGTH) return tr('admin_password_min_4');
    if (isNew && typed.toLowerCase() === 'master') return tr('admin_name_reserved');
    const send = (now?: Admin) => {
      const id = now?.id ?? '';
      const writtenName = now && typed === admin?.name ? now.writtenName : typed;
      const name = asNickname(typed);
      const changed = { id, name, writtenName, rank, rights, isLocked, colorCode };
      const before = list.entries;
      const account = {
        ...changed,
        name: writtenName,
        action: id ? 'update' : 'add',
        password: newPassword,
        rights: encodeRights(changed),
      } as const;
      return list.resolveUnanswered(
        source.change(account, now),
        (after) =>
          id ? !newPassword && isChanged(changed, after) : isAdded(changed, before, after),
        (after) => withAdmin(changed, after, now),
      );
    };
    const outcome = await (admin ? list.change(admin, send) : send());
    return showFormOutcome(
      outcome,
      title,
      tr(isNew ? texts.added : texts.changed, { name: typed }),
    );
  };
  return (
    <RequestForm
      actions={[{ label: tr('save'), send: save }]}
      icon={adminIcon}
      onClose={onClose}
      title={title}
    >
      <TextField label={tr(texts.name)} onChange={(typed) => change({ name: typed })} text={name} />
      <TextField
        hint={tr(isNew ? 'admin_password_required' : 'admin_password_kept')}
        isSecret
        label={tr(isNew ? 'password' : texts.newPassword)}
        onChange={(typed) => change({ password: typed })}
        text={password}
      />
      {isNew && <p>{tr('admin_way_in')}</p>}
      <ChoiceTiles label={tr(texts.rank)}>
        {source.ranks.map((one) => (
          <ChoiceTile
            group="rank"
            isDisabled={!source.canManage(one)}
            isOn={one === rank}
            key={one}
            label={staffLabel(one)}
            onChange={() => change({ rank: one })}
          />
        ))}
      </ChoiceTiles>
      {rank === MASTER_RANK && source.hasColors && (
        <SelectField
          choices={COLORS.map((label, i) => ({ value: String(i + 1), label: tr(label) }))}
          label={tr('admin_color')}
          onChange={(code) => change({ colorCode: code })}
          value={colorCode}
        />
      )}
      {offeredRights.length > 0 && (
        <ChoiceTiles label={tr('admin_rights')}>
          {offeredRights.map((right) => {
            const index = RIGHT_NAMES.indexOf(right);
            return (
              <ChoiceTile
                hint={
                  right === 'micTurn' || right === 'clearText'
                    ? tr(`right_${right}_hint`)
                    : undefined
                }
                isDisabled={!source.canGrant(index, rank)}
                isOn={rights && rights[index]!}
                key={right}
                label={tr(`right_${right}`)}
                onChange={(isOn) =>
                  change({
                    ticked: { ...ticked, [rightsRank]: { ...byHand, [index]: isOn } },
                  })
                }
              />
            );
          })}
        </ChoiceTiles>
      )}
      <ChoiceTile
        hint={tr('admin_lock_device_subtitle')}
        isOn={isLocked}
        label={tr(texts.lock)}
        onChange={(isOn) => change({ isLocked: isOn })}
      />
      {!isNew && <p>ID: {admin.id}</p>}
    </RequestForm>
  );
}
