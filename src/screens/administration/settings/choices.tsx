import { ChoiceTile, ChoiceTiles } from '../../../ui/fields';

interface ChoicesProps<Value extends string> {
  readonly label: string;
  /** The selected value; undefined if nothing is selected. */
  readonly value: Value | undefined;
  readonly onChange: (value: Value) => void;
  readonly choices: readonly (readonly [value: Value, label: string])[];
}

/** Lets the user choose one of a few values. */
export function Choices<Value extends string>(props: ChoicesProps<Value>) {
  const { label, value, onChange, choices } = props;
  return (
    <ChoiceTiles label={label}>
      {choices.map(([choice, name]) => (
        <ChoiceTile
          group={label}
          isOn={choice === value}
          key={choice}
          label={name}
          onChange={() => onChange(choice)}
        />
      ))}
    </ChoiceTiles>
  );
}
