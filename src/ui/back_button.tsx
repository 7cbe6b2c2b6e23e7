import back from '@material-symbols/svg-400/rounded/arrow_back.svg';
import { tr } from '../i18n/translations';
import { goBack } from './back';
import { IconButton } from './icon_button';

/** The back button at the top of a page. */
export const BackButton = () => <IconButton icon={back} label={tr('menu_back')} onClick={goBack} />;
