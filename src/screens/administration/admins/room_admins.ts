import type { TranslationKey } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { model } from '../../../model/model';
import type { Outcome } from '../../../remote/outcome';
import {
  type AccountChange,
  changeStaffAccount,
} from '../../../session/administration/administration';
import { canGrantRight, canManageRank } from '../../../session/administration/staff_rights';
import type { EntrySource } from '../paged_list/entry_list';
import { failureDescriber, withFailureText } from '../room_failures';
import { roomSource } from '../room_source';
import { type Admin, accountKey, holderKey, MASTER_RANK, parseAdmin, staffLabel } from './admin';

/**
 * The messages about staff accounts, which differ between the administration screen and the room owner's screen.
 */
interface StaffTexts {
  readonly none: TranslationKey;
  readonly edit: TranslationKey;
  readonly delete: TranslationKey;
  readonly deleteQuestion: TranslationKey;
  readonly added: TranslationKey;
  readonly changed: TranslationKey;
  readonly deleted: TranslationKey;
  readonly name: TranslationKey;
  readonly newPassword: TranslationKey;
  readonly rank: TranslationKey;
  readonly lock: TranslationKey;
}

export interface AdminSource extends EntrySource<Admin> {
  readonly texts: StaffTexts;
  /** The ranks that an account can have here. */
  readonly ranks: readonly number[];
  /** Whether the user may add, change and delete accounts of that rank. */
  canManage(rank: number): boolean;
  /** Whether the user may grant a right, by its position in `RIGHT_NAMES`, to an account of that rank. */
  canGrant(index: number, rank: number): boolean;
  /** Whether choosing another rank also selects the default rights for that rank. */
  readonly ranksHaveRights: boolean;
  /** The people in the room, as observable data. */
  presentMembers(): readonly Pick<Member, 'nickname' | 'rank'>[];
  /** Whether a master's name can have its own color. */
  readonly hasColors: boolean;
  /** `admin` is the account as last read from the server; undefined for a new account. */
  change(change: AccountChange, admin?: Admin): Promise<Outcome>;
}

/** The staff accounts of the current room. */
export const roomAdmins: AdminSource = {
  ...roomSource({
    kind: 'admins',
    parse(data) {
      const admin = parseAdmin(data, MASTER_RANK);
      return admin.name ? admin : null;
    },
    searchText: ({ name, rank }) => `${name}\n${staffLabel(rank)}`,
  }),
  person: holderKey,
  identity: accountKey,
  texts: {
    none: 'owner_no_staff',
    edit: 'edit_admin',
    delete: 'delete_admin',
    deleteQuestion: 'delete_admin_question',
    added: 'admin_added',
    changed: 'admin_changed',
    deleted: 'admin_deleted',
    name: 'admin_username',
    newPassword: 'admin_new_password',
    rank: 'admin_rank',
    lock: 'admin_lock_device',
  },
  ranks: [1, 2, 3, MASTER_RANK],
  canManage: canManageRank,
  canGrant: canGrantRight,
  ranksHaveRights: true,
  presentMembers: () => model.room.members.all,
  hasColors: true,
  change: (change) =>
    withFailureText(changeStaffAccount(change), failureDescriber(`admin_${change.action}_failed`)),
};
