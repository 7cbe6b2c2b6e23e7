import { personalSettings } from '../../settings/personal_settings';

/** The style of everything that the user sends, including messages that the app writes for them. */
export function ownMessageStyle() {
  const { textColor, fontSize, fontBold: bold, fontItalic: italic } = personalSettings;
  // Omits the two digits for transparency, which messages don't support.
  return { color: textColor.slice(0, 7).toUpperCase(), size: Math.round(fontSize), bold, italic };
}
