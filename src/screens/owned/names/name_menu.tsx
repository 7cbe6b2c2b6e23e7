/*
 * Offers the actions for owned names: a menu for one name, and the dialogs that create, rename,
 * delete or give a new secret. Changes go through the OwnNames object that the caller passes in,
 * so this code keeps no list of its own. The senders resolve with a refusal in words or with
 * undefined, and a success notice appears only in the second case.
 */
import add from '@material-symbols/svg-400/rounded/add.svg';
import renew from '@material-symbols/svg-400/rounded/autorenew.svg';
import select from '@material-symbols/svg-400/rounded/checklist.svg';
import copy from '@material-symbols/svg-400/rounded/content_copy.svg';
import remove from '@material-symbols/svg-400/rounded/delete.svg';
import edit from '@material-symbols/svg-400/rounded/edit.svg';
import pin from '@material-symbols/svg-400/rounded/keep.svg';
import unpin from '@material-symbols/svg-400/rounded/keep_off.svg';
import enter from '@material-symbols/svg-400/rounded/login.svg';
import password from '@material-symbols/svg-400/rounded/password.svg';
import code from '@material-symbols/svg-400/rounded/pin.svg';
import share from '@material-symbols/svg-400/rounded/share.svg';
import star from '@material-symbols/svg-400/rounded/star.svg';
import { isRenewalDue } from '../../../account/owned/expiry';
import type { OwnName } from '../../../account/owned/own_name';
import type { OwnNames } from '../../../account/owned/own_names';
import { tr } from '../../../i18n/translations';
import { confirm } from '../../../ui/confirm';
import { copyText } from '../../../ui/copy_text';
import { showDialog } from '../../../ui/dialogs';
import { TextField } from '../../../ui/fields';
import { type MenuEntry, showMenu } from '../../../ui/menu/menu';
import type { MenuAnchor } from '../../../ui/menu/menu_position';
import { RequestForm } from '../../../ui/request_form';
import { showNotice } from '../../../ui/snack_bars';
import { showDigitsDialog } from '../../shared/digits_dialog';
import { useAccountForm } from '../../shared/unsaved_form';
import { openStore } from '../../store/open_store';

/** Opens the menu with the actions for a name. */
export function showNameMenu(names: OwnNames, name: OwnName, anchor: MenuAnchor): void {
  // Read once when the menu opens; the label and the icon of the pin entry both depend on it and
  // so agree.
  const isPinned = names.list.pinned.has(name.id);
  // Listed below only if isRenewalDue holds for the end date, so other names have no such entry.
  const renewal: MenuEntry = {
    label: tr('names_renew'),
    icon: renew,
    run: () => openStore('name', { id: name.id, title: name.nickname }),
  };
  void showMenu({
    label: name.nickname,
    header: name.nickname,
    anchor,
    entries: [
      { label: tr('names_use'), icon: enter, run: () => names.selectForNextRoom(name) },
      {
        label: tr('names_set_default'),
        icon: star,
        // The notice waits for setDefault, so it doesn't appear if that call throws.
        run: async () => {
          await names.setDefault(name);
          showNotice(tr('done'), tr('names_default_set'));
        },
      },
      { label: tr('names_edit'), icon: edit, run: () => renameName(names, name) },
      {
        label: tr('names_password'),
        icon: password,
        run: () => changeSecret(names, name, 'un_pass'),
      },
      { label: tr('names_code'), icon: code, run: () => changeSecret(names, name, 'un_code') },
      ...(isRenewalDue(name.endsAt) ? [renewal] : []),
      { label: tr('store_copy'), icon: copy, run: () => copyName(name, tr('names_copied')) },
      {
        label: tr('owned_share'),
        icon: share,
        run: () => copyName(name, tr('names_share_ready', { name: name.nickname })),
      },
      {
        label: tr(isPinned ? 'owned_unpin' : 'owned_pin'),
        icon: isPinned ? unpin : pin,
        run: () => names.list.togglePin(name),
      },
      { label: tr('owned_select'), icon: select, run: () => names.list.toggle(name) },
      {
        label: tr('delete'),
        icon: remove,
        tone: 'danger',
        // A single name takes the same path as a selection, as a list with one id.
        run: () => askToDelete(names, [name.id]),
      },
    ],
  });
}

/**
 * The copy and the share entry both hand over the bare nickname; they differ only in the message.
 */
const copyName = ({ nickname }: OwnName, message: string): Promise<void> =>
  copyText(nickname, tr('done'), message);

/**
 * Also serves the selection on the names screen, so it takes several ids; with three of them the
 * question is given a count of 3.
 */
export async function askToDelete(names: OwnNames, ids: readonly string[]): Promise<void> {
  const answer = await confirm({
    title: tr('names_delete'),
    text: tr('names_delete_text', { count: ids.length }),
    action: tr('delete'),
    tone: 'danger',
  });
  // names.delete reports its result itself, including how many names were deleted, so no notice is
  // added here.
  if (answer) await names.delete(ids);
}

async function changeSecret(
  names: OwnNames,
  name: OwnName,
  secret: 'un_pass' | 'un_code',
): Promise<void> {
  // Selects the family of translation keys: "un_code" leads to names_code_title, names_new_code
  // and so on. Each key built from it must exist for both kinds.
  const kind = secret === 'un_pass' ? 'password' : 'code';
  // The count depends on the secret: 6 digits for "un_pass", 4 for "un_code".
  const isDone = await showDigitsDialog({
    title: tr(`names_${kind}_title`),
    hint: tr(`names_${kind}_hint`),
    wrongCountError: tr(`names_${kind}_wanted`),
    action: tr(`names_${kind}_save`),
    label: tr(`names_new_${kind}`),
    count: secret === 'un_pass' ? 6 : 4,
    send: (digits) => names.changeSecret(name, secret, digits),
  });
  // Closing the dialog without saving gives no true value, and then nothing is announced.
  if (isDone) showNotice(tr('done'), tr(`names_${kind}_changed`));
}

/**
 * Returns at once; the dialog goes on by itself, starting from an empty text.
 */
export function createName(names: OwnNames): void {
  void showNicknameForm(tr('names_add'), '', add, 'names_added', (text) => names.create(text));
}

/**
 * The current nickname is the starting text, and through it also part of the form's key in
 * NicknameForm.
 */
function renameName(names: OwnNames, name: OwnName): void {
  void showNicknameForm(tr('names_edit'), name.nickname, edit, 'names_edited', (text) =>
    names.rename(name, text),
  );
}

/**
 * Resolves with the refusal in words for the user, or with undefined if the change counts as done.
 */
type SendText = (text: string) => Promise<string | undefined>;

async function showNicknameForm(
  title: string,
  initialText: string,
  icon: string,
  doneKey: 'names_added' | 'names_edited',
  send: SendText,
): Promise<void> {
  await showDialog({
    label: title,
    content: (close) => (
      <NicknameForm
        icon={icon}
        onClose={close}
        send={async (text) => {
          // Wraps the caller's send to add the notice. The refusal must still be returned, since
          // RequestForm would otherwise not learn of it.
          const refusal = await send(text);
          if (!refusal) showNotice(tr('done'), tr(doneKey));
          return refusal;
        }}
        initialText={initialText}
        title={title}
      />
    ),
  });
}

interface NicknameFormProps {
  readonly title: string;
  readonly icon: string;
  readonly initialText: string;
  readonly send: SendText;
  readonly onClose: () => void;
}

function NicknameForm({ title, icon, initialText, send, onClose }: NicknameFormProps) {
  // The key contains the starting text, so renaming "Moon" uses "name Moon" and a new name uses
  // "name " alone. Forms for different nicknames thus don't share a key.
  const [text, setText] = useAccountForm(`name ${initialText}`, initialText);
  return (
    <RequestForm
      actions={[{ label: tr('save'), send: () => send(text) }]}
      icon={icon}
      onClose={onClose}
      title={title}
    >
      <TextField hasInitialFocus label={tr('service_nickname')} onChange={setText} text={text} />
    </RequestForm>
  );
}
