/*
 * Maps each login type of a saved profile to the translation key of its label.
 */
import type { LoginProfile } from '../../account/login_profiles';
import type { TranslationKey } from '../../i18n/translations';

export type LoginType = LoginProfile['loginType'];

export const LOGIN_TYPE_LABELS: Readonly<Record<LoginType, TranslationKey>> = {
  1: 'guest',
  2: 'member',
  3: 'registered',
};
