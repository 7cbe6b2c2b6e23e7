/*
 * Lets the user pick a text color, either from a strip of preset swatches or by typing a hex code
 * in a dialog. The parent owns the color: both ways end in `choose`, which reports the result
 * through `onChange`, and the marked swatch changes only when a new `color` prop comes back. The
 * dialog keeps its own draft, which reaches the strip only if the dialog closes with a color.
 */
import check from '@material-symbols/svg-400/rounded/check.svg';
import edit from '@material-symbols/svg-400/rounded/edit.svg';
import { observer } from 'mobx-react-lite';
import { useId, useState } from 'react';
import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { type HexColor, parseHexColor, readableTextOn } from '../../ui/colors';
import { showDialog } from '../../ui/dialogs';
import { Icon } from '../../ui/icon';
import { NoticeCard } from '../../ui/notice_card';
import styles from './text_color.module.css';

/**
 * A swatch is marked as selected only if its string equals the current color exactly, so `#99cc33`
 * or a value with alpha digits wouldn't match `#99CC33`. The strings are also the React keys, so
 * they must be unique.
 */
const PRESETS: readonly HexColor[] = [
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

interface ColorStripProps {
  color: HexColor;
  onChange: (color: HexColor) => void;
}

export const ColorStrip = observer(({ color, onChange }: ColorStripProps) => {
  const titleId = useId();

  const choose = (chosen: HexColor) => {
    platform.phone.selectionClick();
    onChange(chosen);
  };

  const openCustomColor = async () => {
    const chosen = await showDialog<HexColor>({
      label: tr('settings_color_picker_title'),
      content: (close) => <CustomColor color={color} onClose={close} />,
    });
    // Cancel closes the dialog without a color; the current one then stays and there is no click
    // feedback.
    if (chosen) choose(chosen);
  };

  return (
    <>
      <h3 className={styles.title} id={titleId}>
        {tr('pick_text_color')}
      </h3>
      <fieldset aria-labelledby={titleId} className={styles.swatches}>
        {PRESETS.map((preset) => (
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
        <span className={styles.customLabel}>{tr('settings_custom_color')}</span>
        <bdi className={styles.hex}>{opaque(color)}</bdi>
        <Icon size={20} src={edit} />
      </button>
    </>
  );
});

/** The six digits a user can type. */
function opaque(color: HexColor): HexColor {
  // `#` and six digits make seven characters: `#2F80EDCC` becomes `#2F80ED`, and a shorter value
  // stays as it is.
  return color.slice(0, 7);
}

interface CustomColorProps {
  color: HexColor;
  onClose: (color?: HexColor) => void;
}

function CustomColor({ color, onClose }: CustomColorProps) {
  const [text, setText] = useState(opaque(color));
  // The last valid color, so that the sample doesn't go blank while the user is halfway through
  // typing. It starts with the full `color`, including alpha digits that the text field leaves
  // out.
  const [preview, setPreview] = useState(color);
  const typed = parseHexColor(text);
  const apply = () => {
    // Pressing Enter submits the form even while the apply button is disabled, so the text is
    // checked here too.
    if (typed) onClose(typed);
  };
  return (
    <NoticeCard
      actions={[
        { label: tr('cancel'), run: () => onClose() },
        { label: tr('settings_apply_color'), run: apply, disabled: !typed },
      ]}
      title={tr('settings_color_picker_title')}
    >
      <div className={styles.preview} style={{ background: preview }} />
      <form
        onSubmit={(event) => {
          // Without this, the browser would submit the form itself and reload the page.
          event.preventDefault();
          apply();
        }}
      >
        <label className={styles.field}>
          {tr('settings_custom_color')}
          <input
            autoCapitalize="characters"
            autoComplete="off"
            dir="ltr"
            enterKeyHint="done"
            maxLength={7}
            onChange={(event) => {
              // Uppercase comes first, since the filter would otherwise delete lowercase digits:
              // `#2f80ed` would shrink to `#280`.
              const allowed = event.target.value.toUpperCase().replace(/[^#0-9A-F]/g, '');
              setText(allowed);
              setPreview(parseHexColor(allowed) ?? preview);
            }}
            placeholder="#176FD2"
            spellCheck={false}
            value={text}
          />
        </label>
      </form>
    </NoticeCard>
  );
}
