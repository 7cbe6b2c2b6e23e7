/*
 * Maps the action of a staff report, which may be a numeric code or free text in Arabic or
 * English, to a label, an icon and a tone. A code is looked up by its position in one table;
 * anything that yields no entry there is tested against an ordered table of patterns. Text that
 * matches neither is still displayed, as a plain entry.
 */
import clearText from '@material-symbols/svg-400/rounded/cleaning_services.svg';
import editNote from '@material-symbols/svg-400/rounded/edit_note.svg';
import equalizer from '@material-symbols/svg-400/rounded/graphic_eq.svg';
import info from '@material-symbols/svg-400/rounded/info.svg';
import lock from '@material-symbols/svg-400/rounded/lock.svg';
import smile from '@material-symbols/svg-400/rounded/mood.svg';
import palette from '@material-symbols/svg-400/rounded/palette.svg';
import pause from '@material-symbols/svg-400/rounded/pause_circle.svg';
import personAdd from '@material-symbols/svg-400/rounded/person_add.svg';
import personOff from '@material-symbols/svg-400/rounded/person_off.svg';
import personRemove from '@material-symbols/svg-400/rounded/person_remove.svg';
import play from '@material-symbols/svg-400/rounded/play_circle.svg';
import settings from '@material-symbols/svg-400/rounded/settings.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import undo from '@material-symbols/svg-400/rounded/undo.svg';
import camera from '@material-symbols/svg-400/rounded/videocam.svg';
import { type TranslationKey, tr } from '../../../i18n/translations';

type Tone = 'good' | 'bad' | 'plain';
/**
 * Holds the translation key rather than the text, so that the label is translated when an action
 * is described.
 */
type ActionDisplay = readonly [label: TranslationKey, icon: string, tone: Tone];

/**
 * This entry and the next two serve only the numeric codes. Texts about adding, editing or
 * deleting an admin have labels of their own.
 */
const ADDED: ActionDisplay = ['action_add_account', personAdd, 'good'];
const EDITED: ActionDisplay = ['action_edit_account', editNote, 'plain'];
const DELETED: ActionDisplay = ['action_delete_account', personRemove, 'bad'];
/**
 * The entries from here on are shared by both tables, so code "4" and the text "design" look the
 * same.
 */
const DESIGN: ActionDisplay = ['action_design', palette, 'plain'];
const AUDIO: ActionDisplay = ['action_audio', equalizer, 'plain'];
const CAMERA: ActionDisplay = ['action_camera', camera, 'plain'];
const SMILES: ActionDisplay = ['action_smiles', smile, 'plain'];
const PRIVATE: ActionDisplay = ['action_private', lock, 'plain'];
const BANNED: ActionDisplay = ['action_ban', personOff, 'bad'];
const UNBANNED: ActionDisplay = ['action_unban', undo, 'good'];
const SUSPENDED: ActionDisplay = ['action_suspend', pause, 'bad'];

/** The actions for the server's codes 0 to 12, in that order. */
const ACTIONS_BY_CODE: readonly ActionDisplay[] = [
  ['action_resume', play, 'good'],
  ADDED,
  EDITED,
  DELETED,
  DESIGN,
  AUDIO,
  CAMERA,
  SMILES,
  PRIVATE,
  ['action_advanced', tune, 'plain'],
  BANNED,
  UNBANNED,
  SUSPENDED,
];

/** Some servers send text instead of a code. The first match counts, so "unban" must come before "ban". */
const ACTIONS_BY_TEXT: readonly (readonly [RegExp, ActionDisplay])[] = [
  [/إضافة مشرف|add admin|admin add/, ['add_admin', personAdd, 'good']],
  [/تعديل مشرف|edit admin|admin update/, ['edit_admin', editNote, 'plain']],
  [/حذف مشرف|delete admin|admin delete/, ['delete_admin', personRemove, 'bad']],
  [/فك|unban|unblock/, UNBANNED],
  [/حظر|ban|block/, BANNED],
  [/إيقاف|suspend|stop/, SUSPENDED],
  [/طرد|kick/, ['kick_out', personRemove, 'bad']],
  [/مسح|clear text/, ['action_clear_text', clearText, 'bad']],
  [/صوت|audio|mic|مايك/, AUDIO],
  [/كام|camera/, CAMERA],
  [/سمايل|ابتسام|emoji/, SMILES],
  [/خاص|private|\bdm\b/, PRIVATE],
  [/تصميم|design|لون/, DESIGN],
];

/** Returns how to display a report's action. An unknown action is shown as the server sent it. */
export function describeAction(action: string): { label: string; icon: string; tone: Tone } {
  // The digit check matters for an empty action: `Number('')` is 0, which would select the entry
  // for code 0. A code beyond the table, such as "30", gives undefined and falls through to the
  // patterns.
  const byCode = /^\d+$/.test(action) ? ACTIONS_BY_CODE[Number(action)] : undefined;
  // The patterns are in lower case and have no `i` flag, so "Stop user" matches only after this
  // conversion.
  const text = action.toLowerCase();
  const display = byCode ?? ACTIONS_BY_TEXT.find(([pattern]) => pattern.test(text))?.[1];
  if (display) return { label: tr(display[0]), icon: display[1], tone: display[2] };
  // This affects only the icon; "door settings" keeps its own text as the label.
  const isSetting = /إعداد|setting|باب|دخول/.test(text);
  return {
    label: action || tr('action_system'),
    icon: isSetting ? settings : info,
    tone: 'plain',
  };
}
