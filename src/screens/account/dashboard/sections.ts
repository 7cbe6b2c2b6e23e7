/*
 * Keeps the dashboard's sections in one list, from which the type of their names and the icon
 * lookup are both derived. A new entry therefore becomes a valid name with an icon without further
 * changes here.
 */
import forum from '@material-symbols/svg-400/rounded/forum.svg';
import home from '@material-symbols/svg-400/rounded/home.svg';
import rooms from '@material-symbols/svg-400/rounded/meeting_room.svg';
import roots from '@material-symbols/svg-400/rounded/military_tech.svg';
import music from '@material-symbols/svg-400/rounded/music_note.svg';
import names from '@material-symbols/svg-400/rounded/verified_user.svg';
import wallpaper from '@material-symbols/svg-400/rounded/wallpaper.svg';
import entrance from '@material-symbols/svg-400/rounded/workspace_premium.svg';

/**
 * The dashboard's sections in display order. The translation key for a section's title is `panel_` followed by the
 * section's name.
 */
export const SECTIONS = [
  { name: 'home', icon: home },
  { name: 'names', icon: names },
  { name: 'rooms', icon: rooms },
  { name: 'roots', icon: roots },
  { name: 'premium_entrance', icon: entrance },
  { name: 'chat_box', icon: forum },
  { name: 'entry_cover', icon: wallpaper },
  { name: 'sound_emoji', icon: music },
] as const;

/**
 * The union of the literal names. It depends on `as const` above, without which it would widen to
 * string.
 */
export type SectionName = (typeof SECTIONS)[number]['name'];

/**
 * The `!` holds because SectionName is built from the same list, so a correctly typed name is
 * found.
 */
export function sectionIcon(name: SectionName): string {
  return SECTIONS.find((section) => section.name === name)!.icon;
}
