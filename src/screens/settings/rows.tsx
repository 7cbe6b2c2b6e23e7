/*
 * Provides the building blocks of the settings tabs: titled sections, rows that run an action,
 * switches and radio buttons. A row shows a title and a subtitle, and the switch and radio rows
 * derive both from one translation key. SwitchRow is bound to personalSettings by a field name,
 * whereas RadioChoices and InlineAction know nothing of the settings and report to their caller.
 * Ids from useId connect a control with its texts for screen readers.
 */
import { Radio } from '@base-ui/react/radio';
import { RadioGroup } from '@base-ui/react/radio-group';
import { Switch } from '@base-ui/react/switch';
import chevron from '@material-symbols/svg-400/rounded/chevron_right.svg';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useId } from 'react';
import { type TranslationKey, tr } from '../../i18n/translations';
import type { DeviceFeature } from '../../platform/device';
import { platform } from '../../platform/platform';
import { personalSettings, type SwitchSetting } from '../../settings/personal_settings';
import { Icon } from '../../ui/icon';
import { IconTile } from '../../ui/icon_tile';
import styles from './rows.module.css';

/** The key of a title that has a subtitle. The subtitle's key is the same with the suffix `_subtitle`. */
type TextWithSubtitle = {
  /**
   * A key such as "pm_accept_all_subtitle" yields "pm_accept_all", and a key without the suffix
   * yields never, which drops out of the union. The intersection below then removes results that
   * aren't translation keys themselves.
   */
  [Key in TranslationKey]: Key extends `${infer Title}_subtitle` ? Title : never;
}[TranslationKey] &
  TranslationKey;

interface SectionProps {
  title: TranslationKey;
  children: ReactNode;
}

export const Section = observer(({ title, children }: SectionProps) => {
  // Unique per section, so several sections on one tab can each point to their own heading.
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className={styles.section}>
      <h2 className={styles.sectionTitle} id={titleId}>
        {tr(title)}
      </h2>
      {children}
    </section>
  );
});

interface RowTextProps {
  id: string;
  title: string;
  subtitle: string;
}

/**
 * The two id suffixes must match those in ariaLabelsOf, or the control loses its name and
 * description.
 */
function RowText({ id, title, subtitle }: RowTextProps) {
  return (
    <span className={styles.text}>
      <span className={styles.title} id={`${id}-title`}>
        {title}
      </span>
      <span className={styles.subtitle} id={`${id}-subtitle`}>
        {subtitle}
      </span>
    </span>
  );
}

/** The whole row is the control, so its title is the accessible name, and its subtitle only a description. */
function ariaLabelsOf(id: string) {
  // For the id "x", the control is named by the element "x-title" and described by "x-subtitle".
  return { 'aria-labelledby': `${id}-title`, 'aria-describedby': `${id}-subtitle` };
}

interface InlineActionProps {
  icon: string;
  title: string;
  subtitle: string;
  onPress: () => void;
}

export function InlineAction({ icon, title, subtitle, onPress }: InlineActionProps) {
  const id = useId();
  return (
    <button className={styles.row} onClick={onPress} type="button">
      <IconTile src={icon} />
      <RowText id={id} subtitle={subtitle} title={title} />
      <span className={styles.chevron}>
        <Icon size={20} src={chevron} />
      </span>
    </button>
  );
}

interface SwitchRowProps {
  text: TextWithSubtitle;
  setting: SwitchSetting;
  /** Whether the switch is on while the setting is off, as for settings that mute something. */
  inverted?: boolean;
  /** What the device must support for the setting to have an effect. */
  needs?: DeviceFeature;
}

/**
 * Has a text for each requirement that can still be met. The value 'device' is missing because
 * SwitchRow returns before it looks up a text for it.
 */
const REQUIREMENT_TEXTS = {
  https: 'needs_https',
  installation: 'settings_needs_installation',
} as const;

/**
 * Shows one boolean setting in one of three ways: usable if nothing is missing, disabled with an
 * explanation if a requirement is unmet, or not at all if the device rules the feature out.
 */
export const SwitchRow = observer(({ text, setting, inverted = false, needs }: SwitchRowProps) => {
  // Must stay above the early return, because React expects the same hooks to be called on each
  // render.
  const id = useId();
  const settings = personalSettings;
  // Null means that nothing is missing, which is also the case for a row without "needs".
  const requirement = needs ? platform.device.requirementFor(needs) : null;
  if (requirement === 'device') return null;
  // Comparing with "inverted" flips the value just when needed: a mute setting of true with
  // inverted true gives true !== true, so the switch is off. With an unmet requirement the switch
  // shows off whatever is stored, and the stored value stays untouched.
  return (
    <Switch.Root
      {...ariaLabelsOf(id)}
      checked={!requirement && settings[setting] !== inverted}
      className={styles.row}
      disabled={requirement !== null}
      onCheckedChange={(on) => {
        platform.phone.selectionClick();
        // The same comparison undoes itself: switching an inverted row on gives true !== true, so
        // false is stored and the sound is no longer muted.
        settings[setting] = on !== inverted;
      }}
    >
      <RowText
        id={id}
        subtitle={tr(requirement ? REQUIREMENT_TEXTS[requirement] : `${text}_subtitle`)}
        title={tr(text)}
      />
      <SwitchIndicator />
    </Switch.Root>
  );
});

/** The indicator inside a `Switch` that shows whether it is on. */
export function SwitchIndicator() {
  // The thumb takes its state from the surrounding Switch.Root, so this component works only
  // inside one.
  return (
    <span className={styles.switch}>
      <Switch.Thumb className={styles.thumb} />
    </span>
  );
}

/**
 * Value ties the current value, the choices and the callback together, so onChange receives the
 * caller's own union type instead of a plain string.
 */
interface RadioChoicesProps<Value extends string> {
  label: TranslationKey;
  value: Value;
  onChange: (value: Value) => void;
  choices: readonly {
    readonly value: Value;
    readonly icon: string;
    readonly text: TextWithSubtitle;
  }[];
}

/**
 * The group holds the selection and reports changes; a single choice just states its value. Values
 * must be unique, since they also serve as React keys.
 */
export function RadioChoices<Value extends string>(props: RadioChoicesProps<Value>) {
  return (
    <RadioGroup aria-label={tr(props.label)} onValueChange={props.onChange} value={props.value}>
      {props.choices.map(({ value, icon, text }) => (
        <RadioChoice icon={icon} key={value} text={text} value={value} />
      ))}
    </RadioGroup>
  );
}

interface RadioChoiceProps {
  value: string;
  icon: string;
  text: TextWithSubtitle;
}

/**
 * Has to be inside a RadioGroup, which decides whether it is selected by comparing values. The
 * indicator is drawn only for the selected choice.
 */
function RadioChoice({ value, icon, text }: RadioChoiceProps) {
  const id = useId();
  return (
    <Radio.Root {...ariaLabelsOf(id)} className={styles.row} value={value}>
      <IconTile src={icon} />
      <RowText id={id} subtitle={tr(`${text}_subtitle`)} title={tr(text)} />
      <span className={styles.radio}>
        <Radio.Indicator className={styles.dot} />
      </span>
    </Radio.Root>
  );
}
