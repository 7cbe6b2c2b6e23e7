/*
 * Offers two rows of buttons: one for processing the user's voice, one for the output that plays
 * the others. Both kinds of change run as pending tasks under the same key, the `liveSound`
 * object, so while one runs, both rows are disabled. The outputs are asked for after mounting, and
 * their row appears only if there are some.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { type TranslationKey, tr } from '../../../i18n/translations';
import type { OutputRoute } from '../../../platform/live_sound';
import { platform } from '../../../platform/platform';
import { restartVoiceCapture, switchOutput } from '../../../session/mic/session_voice';
import { type AudioProcessingMode, personalSettings } from '../../../settings/personal_settings';
import { pendingTasks } from '../../../ui/pending_tasks';
import { showFailure } from '../../../ui/snack_bars';
import styles from './audio_choices.module.css';

const MODES: readonly Choice<AudioProcessingMode>[] = [
  { value: 'voice', label: 'voice_mode_short' },
  { value: 'music', label: 'music_mode_short' },
  { value: 'default', label: 'default_mode_short' },
];

/**
 * Sets the order on screen. The platform's list merely decides which of these are shown, so its
 * own order has no effect.
 */
const OUTPUTS: readonly Choice<OutputRoute>[] = [
  { value: 'speaker', label: 'speaker_audio_route' },
  { value: 'receiver', label: 'receiver_audio_route' },
  { value: 'bluetooth', label: 'bluetooth_audio_route' },
];

/** Settings for how the user's voice is processed, and which device plays the voices of others. */
export const AudioChoices = observer(() => {
  const { liveSound } = platform;
  // Empty until the platform has answered, which keeps the row of outputs hidden.
  const [outputs, setOutputs] = useState<readonly OutputRoute[]>([]);
  const busy = pendingTasks.has(liveSound);

  useEffect(() => {
    // A failed query is ignored: the list stays empty, and the voice modes remain usable.
    liveSound.outputs().then(setOutputs, () => {});
  }, [liveSound]);

  const run = (change: () => Promise<unknown>) => pendingTasks.run(liveSound, change);
  const chooseMode = (mode: AudioProcessingMode) =>
    run(async () => {
      // The restart takes no mode as an argument, so the new mode must be saved before it. In the
      // reverse order, capture would restart with the old setting still stored.
      await personalSettings.saveAudioProcessingMode(mode);
      await restartVoiceCapture();
    });
  const chooseOutput = (output: OutputRoute) =>
    run(async () => {
      // `switchOutput` reports an unavailable output through a falsy result, which is turned into
      // a notice here.
      if (!(await switchOutput(output))) showFailure(tr('error'), tr('output_unavailable'));
    });
  return (
    <div className={styles.choices}>
      <Pills
        busy={busy}
        choices={MODES}
        chosen={personalSettings.audioProcessingMode}
        name={tr('audio_mode')}
        onChoose={(mode) => void chooseMode(mode)}
      />
      {outputs.length > 0 && (
        <Pills
          busy={busy}
          choices={OUTPUTS.filter(({ value }) => outputs.includes(value))}
          chosen={liveSound.output}
          name={tr('output_route')}
          onChoose={(output) => output !== liveSound.output && void chooseOutput(output)}
        />
      )}
    </div>
  );
});

/**
 * Tying `value` to the type parameter makes the compiler reject a mode among the outputs or a
 * misspelled value.
 */
interface Choice<Value> {
  readonly value: Value;
  readonly label: TranslationKey;
}

interface PillsProps<Value> {
  readonly name: string;
  readonly choices: readonly Choice<Value>[];
  /**
   * With null, no button appears pressed.
   */
  readonly chosen: Value | null;
  readonly busy: boolean;
  readonly onChoose: (value: Value) => void;
}

/**
 * Keeps no selection of its own: the pressed button follows `chosen`, so it changes once the
 * setting or route has changed. Disabling the fieldset disables all buttons in it.
 */
function Pills<Value extends string>({ name, choices, chosen, busy, onChoose }: PillsProps<Value>) {
  return (
    <fieldset className={styles.pills} disabled={busy}>
      <legend>{name}</legend>
      {choices.map(({ value, label }) => (
        <button
          aria-pressed={value === chosen}
          key={value}
          onClick={() => onChoose(value)}
          type="button"
        >
          {tr(label)}
        </button>
      ))}
    </fieldset>
  );
}
