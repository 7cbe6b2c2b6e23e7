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
type Meaning = readonly [label: TranslationKey, icon: string, tone: Tone];

const ADDED: Meaning = ['action_add_account', personAdd, 'good'];
const EDITED: Meaning = ['action_edit_account', editNote, 'plain'];
const DELETED: Meaning = ['action_delete_account', personRemove, 'bad'];
const DESIGN: Meaning = ['action_design', palette, 'plain'];
const AUDIO: Meaning = ['action_audio', equalizer, 'plain'];
const CAMERA: Meaning = ['action_camera', camera, 'plain'];
const SMILES: Meaning = ['action_smiles', smile, 'plain'];
const PRIVATE: Meaning = ['action_private', lock, 'plain'];
const BANNED: Meaning = ['action_ban', personOff, 'bad'];
const UNBANNED: Meaning = ['action_unban', undo, 'good'];
const SUSPENDED: Meaning = ['action_suspend', pause, 'bad'];

/** By the codes 0 to 12. */
const BY_CODE: readonly Meaning[] = [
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

/** Servers also write what was done in words. The first that fit count: "unban" is no ban. */
const BY_WORDS: readonly (readonly [RegExp, Meaning])[] = [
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

/** How a report's action is shown. Words that say nothing to the app stay as they came. */
export function describeAction(action: string): { label: string; icon: string; tone: Tone } {
  const byCode = /^\d+$/.test(action) ? BY_CODE[Number(action)] : undefined;
  const words = action.toLowerCase();
  const meaning = byCode ?? BY_WORDS.find(([pattern]) => pattern.test(words))?.[1];
  if (meaning) return { label: tr(meaning[0]), icon: meaning[1], tone: meaning[2] };
  const isSetting = /إعداد|setting|باب|دخول/.test(words);
  return {
    label: action || tr('action_system'),
    icon: isSetting ? settings : info,
    tone: 'plain',
  };
}
