import { personalSettings } from '../../settings/personal_settings';

/** How everybody sees what the user writes, and what the app writes for them. */
export function ownStyle() {
  const { textColor, fontSize, fontBold: bold, fontItalic: italic } = personalSettings;
  // Six digits: a message's colour has no transparency.
  return { color: textColor.slice(0, 7).toUpperCase(), size: Math.round(fontSize), bold, italic };
}
