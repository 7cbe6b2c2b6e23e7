/*
 * Maps product kinds and plans to what the store displays for them. KIND_DISPLAY must have an
 * entry for each ProductKind, or the code doesn't compile; its labels are keys that callers
 * translate, while planLabel returns finished text.
 */
import badge from '@material-symbols/svg-400/rounded/badge.svg';
import chat from '@material-symbols/svg-400/rounded/chat_bubble.svg';
import door from '@material-symbols/svg-400/rounded/door_front.svg';
import shield from '@material-symbols/svg-400/rounded/shield_person.svg';
import sparkles from '@material-symbols/svg-400/rounded/star_shine.svg';
import coin from '@material-symbols/svg-400/rounded/toll.svg';
import speaker from '@material-symbols/svg-400/rounded/volume_up.svg';
import wallpaper from '@material-symbols/svg-400/rounded/wallpaper.svg';
import type { Plan, ProductKind } from '../../account/store/products';
import { type TranslationKey, tr } from '../../i18n/translations';

interface KindDisplay {
  /**
   * A key rather than a text, because the table is built once on loading and a text would keep the
   * language of that moment.
   */
  readonly label: TranslationKey;
  readonly icon: string;
  /** Set for products that users can buy, but that this app doesn't show in rooms. */
  readonly isHiddenInRooms?: true;
}

/** How the store displays each kind of product. */
export const KIND_DISPLAY: Readonly<Record<ProductKind, KindDisplay>> = {
  coins: { label: 'store_coins', icon: coin },
  name: { label: 'panel_names', icon: badge },
  room: { label: 'panel_rooms', icon: door },
  root: { label: 'panel_roots', icon: shield },
  premium_entrance: { label: 'panel_premium_entrance', icon: sparkles },
  chat_box: { label: 'panel_chat_box', icon: chat, isHiddenInRooms: true },
  entry_cover: { label: 'panel_entry_cover', icon: wallpaper, isHiddenInRooms: true },
  sound_emoji: { label: 'panel_sound_emoji', icon: speaker, isHiddenInRooms: true },
};

/**
 * The plan becomes part of the key: m1 gives store_plan_m1. Plans from outside must be checked
 * against the known ones first.
 */
export const planLabel = (plan: Plan): string => tr(`store_plan_${plan}`);
