/*
 * Edits the look of the user's messages: color, size, bold and italic. The controls write straight
 * to the shared personalSettings, and the preview reads the same fields, so a change shows there
 * without any props or callbacks between them. The parts are separate observers, which keeps a
 * change from redrawing more than the components that read the changed field. Nothing here stores
 * the settings.
 */
import { Slider } from '@base-ui/react/slider';
import { Switch } from '@base-ui/react/switch';
import bold from '@material-symbols/svg-400/rounded/format_bold.svg';
import italic from '@material-symbols/svg-400/rounded/format_italic.svg';
import { observer } from 'mobx-react-lite';
import { type TranslationKey, tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { personalSettings } from '../../settings/personal_settings';
import { MAX_FONT_SIZE, MIN_FONT_SIZE } from '../../text/font_size';
import { ColorStrip } from '../../ui/color_strip';
import type { HexColor } from '../../ui/colors';
import { Icon } from '../../ui/icon';
import styles from './appearance_tab.module.css';
import { Section, SwitchIndicator } from './rows';

/**
 * The presets offered by the color strip, in the order in which they are passed to it.
 */
const TEXT_COLORS: readonly HexColor[] = [
  '#000000',
  '#99CC33',
  '#FF339A',
  '#CBCC66',
  '#FF6600',
  '#C080FF',
  '#FF3334',
  '#FF9934',
  '#38AA38',
  '#804000',
  '#FFCE0F',
  '#FF679A',
  '#2F80ED',
  '#00A6A6',
  '#6C63FF',
  '#5C6670',
];

export const AppearanceTab = observer(() => {
  const settings = personalSettings;
  return (
    <Section title="settings_writing_section">
      <p className={styles.hint}>{tr('settings_writing_hint')}</p>
      <Preview />
      <ColorStrip
        customTitle={tr('settings_color_picker_title')}
        presets={TEXT_COLORS}
        title={tr('pick_text_color')}
        color={settings.textColor}
        onChange={(color) => {
          // Assigning to the shared settings is enough: this tab and the preview both read
          // textColor while rendering and are drawn again.
          settings.textColor = color;
        }}
      />
      <FontSizeRow />
      <div className={styles.pills}>
        <TogglePill icon={bold} setting="fontBold" text="font_bold" />
        <TogglePill icon={italic} setting="fontItalic" text="font_italic" />
      </div>
    </Section>
  );
});

/** A sample message, as other people in the room will see it. */
const Preview = observer(() => {
  // Reading the four fields here, inside the observer, is what subscribes the preview to them.
  // Read in the parent and passed down, they would redraw the whole tab.
  const { textColor, fontSize, fontBold, fontItalic } = personalSettings;
  return (
    <p
      className={styles.preview}
      style={{
        color: textColor,
        fontSize,
        fontWeight: fontBold ? 700 : 400,
        fontStyle: fontItalic ? 'italic' : 'normal',
      }}
    >
      {tr('settings_preview_message')}
    </p>
  );
});

/**
 * An observer of its own, because dragging changes the size many times in a row. The tab itself
 * doesn't read fontSize, so just this row and the preview follow the drag.
 */
const FontSizeRow = observer(() => {
  const settings = personalSettings;
  // Rounded for display alone, and used both as visible text and as the value a screen reader
  // announces. A size of 15.6 reads "16px", while the slider and the preview keep 15.6.
  const size = `${Math.round(settings.fontSize)}px`;
  return (
    <Slider.Root
      max={MAX_FONT_SIZE}
      min={MIN_FONT_SIZE}
      onValueChange={(value) => {
        // Runs for each new value during a drag, not once at its end.
        platform.phone.selectionClick();
        settings.setFontSize(value);
      }}
      value={settings.fontSize}
    >
      <div className={styles.sizeTitle}>
        <Slider.Label>{tr('settings_font_size')}</Slider.Label>
        <bdi>{size}</bdi>
      </div>
      <Slider.Control className={styles.slider}>
        <Slider.Track className={styles.track}>
          <Slider.Indicator className={styles.filled} />
          <Slider.Thumb className={styles.thumb} getAriaValueText={() => size} />
        </Slider.Track>
      </Slider.Control>
    </Slider.Root>
  );
});

/**
 * The setting is limited to the two boolean fields, so that it can serve directly as the switch's
 * checked state and take its new one.
 */
interface TogglePillProps {
  text: TranslationKey;
  icon: string;
  setting: 'fontBold' | 'fontItalic';
}

/**
 * One component serves both pills: the setting's name selects the field to read and to write. The
 * translated text is both the visible caption and the accessible name.
 */
const TogglePill = observer(({ text, icon, setting }: TogglePillProps) => {
  const settings = personalSettings;
  return (
    <Switch.Root
      aria-label={tr(text)}
      checked={settings[setting]}
      className={styles.pill}
      onCheckedChange={(on) => {
        platform.phone.lightImpact();
        settings[setting] = on;
      }}
    >
      <Icon size={20} src={icon} />
      <span>{tr(text)}</span>
      <SwitchIndicator />
    </Switch.Root>
  );
});
