/*
 * Lets the user choose a color from preset swatches or enter a custom one in a dialog. The parent
 * owns the color: both ways end in the same step, which reports the choice through onChange, and
 * the strip is drawn from the color it is given. The dialog keeps its own draft, made of the typed
 * text and a previewed color, and hands back a color only once the text is a complete hex value.
 */
import check from '@material-symbols/svg-400/rounded/check.svg';
import edit from '@material-symbols/svg-400/rounded/edit.svg';
import palette from '@material-symbols/svg-400/rounded/palette.svg';
import { observer } from 'mobx-react-lite';
import { useId, useState } from 'react';
import { tr } from '../i18n/translations';
import { platform } from '../platform/platform';
import styles from './color_strip.module.css';
import { type HexColor, parseHexColor, readableTextOn } from './colors';
import { showDialog } from './dialogs';
import { FieldBox } from './field_box';
import { Icon } from './icon';
import { NoticeCard } from './notice_card';

interface ColorStripProps {
  readonly title: string;
  /** The title of the dialog for entering a custom color. */
  readonly customTitle: string;
  /**
   * Must be distinct, because they also serve as React keys. A swatch is shown as pressed only if
   * its string equals the current color exactly, including letter case and alpha.
   */
  readonly presets: readonly HexColor[];
  readonly color: HexColor;
  readonly onChange: (color: HexColor) => void;
}

/** Buttons for preset colors, and one for entering a custom color. */
export const ColorStrip = observer((props: ColorStripProps) => {
  const { title, customTitle, presets, color, onChange } = props;

  const choose = (chosen: HexColor) => {
    platform.phone.selectionClick();
    onChange(chosen);
  };

  const openCustomColor = async () => {
    const chosen = await showDialog<HexColor>({
      label: customTitle,
      content: (close) => <CustomColor color={color} onClose={close} title={customTitle} />,
    });
    // Cancelling gives no color, so the current one stays and onChange isn't called.
    if (chosen) choose(chosen);
  };

  return (
    <>
      <fieldset className={styles.swatches}>
        <legend>{title}</legend>
        {presets.map((preset) => (
          <button
            aria-label={preset}
            aria-pressed={preset === color}
            className={styles.swatch}
            key={preset}
            onClick={() => choose(preset)}
            type="button"
          >
            <span style={{ background: preset, color: readableTextOn(preset) }}>
              {preset === color && <Icon size={18} src={check} />}
            </span>
          </button>
        ))}
      </fieldset>
      <button className={styles.custom} onClick={openCustomColor} type="button">
        <span className={styles.sample} style={{ background: color }} />
        <span className={styles.customLabel}>
          {tr('settings_custom_color')}
          <bdi className={styles.hex}>{withoutAlpha(color)}</bdi>
        </span>
        <Icon size={20} src={edit} />
      </button>
    </>
  );
});

/** Removes the alpha value, since users only type six digits. */
function withoutAlpha(color: HexColor): HexColor {
  // Keeps "#" and six digits: "#176FD2CC" becomes "#176FD2".
  return color.slice(0, 7);
}

interface CustomColorProps {
  title: string;
  color: HexColor;
  onClose: (color?: HexColor) => void;
}

function CustomColor({ title, color, onClose }: CustomColorProps) {
  const [text, setText] = useState(withoutAlpha(color));
  // Starts with the full color, so its alpha value remains visible until a valid color is entered.
  const [preview, setPreview] = useState(color);
  const id = useId();
  // Null while the text is incomplete, which disables the apply button. Applying the untouched
  // text of "#176FD2CC" yields the opaque "#176FD2".
  const typed = parseHexColor(text);
  const changeText = (value: string) => {
    // Drops everything but "#" and hex digits, so "12g4" becomes "124". The color input reports
    // lower-case values, which are converted here too.
    const filtered = value.toUpperCase().replace(/[^#0-9A-F]/g, '');
    setText(filtered);
    // For incomplete text such as "#176F", the last valid color stays in the preview.
    setPreview(parseHexColor(filtered) ?? preview);
  };
  const apply = () => {
    // Pressing Enter submits the form even while the apply button is disabled, so the check is
    // needed here too.
    if (typed) onClose(typed);
  };
  return (
    <NoticeCard
      actions={[
        { label: tr('cancel'), run: () => onClose() },
        { label: tr('settings_apply_color'), run: apply, disabled: !typed },
      ]}
      title={title}
    >
      <label
        className={styles.preview}
        style={{ background: preview, color: readableTextOn(preview) }}
      >
        <Icon src={palette} />
        <input
          aria-label={title}
          onChange={(event) => changeText(event.target.value)}
          type="color"
          value={withoutAlpha(preview).toLowerCase()}
        />
      </label>
      <form
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and reload the page.
          event.preventDefault();
          apply();
        }}
      >
        <FieldBox id={id} label={tr('settings_custom_color')}>
          <input
            autoCapitalize="characters"
            autoComplete="off"
            dir="ltr"
            enterKeyHint="done"
            id={id}
            maxLength={7}
            onChange={(event) => changeText(event.target.value)}
            placeholder="#176FD2"
            spellCheck={false}
            value={text}
          />
        </FieldBox>
      </form>
    </NoticeCard>
  );
}
