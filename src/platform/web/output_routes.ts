import type { OutputRoute } from '../live_sound';

/** Patterns for the labels that browsers give to a device's outputs. */
const OUTPUT_LABELS: Readonly<Record<OutputRoute, RegExp>> = {
  speaker: /speaker/i,
  receiver: /earpiece|receiver/i,
  bluetooth: /bluetooth/i,
};

/**
 * Patterns for the labels of microphones on Android. Browsers there usually don't let the user choose an
 * output. Instead, the phone plays the sound on the device whose microphone is recording.
 */
const MICROPHONE_LABELS: Readonly<Record<OutputRoute, RegExp>> = {
  speaker: /^speakerphone$/i,
  receiver: /^headset earpiece$/i,
  bluetooth: /^bluetooth headset$/i,
};

export interface AvailableRoute {
  readonly route: OutputRoute;
  readonly deviceId: string;
  /**
   * Whether the device is a microphone, so that the sound switches to it only when this microphone is
   * opened.
   */
  readonly isMicrophone: boolean;
}

/** Finds the outputs that the user can currently choose from. */
export async function findOutputRoutes(canRoute: boolean): Promise<readonly AvailableRoute[]> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  const hasOutputs = canRoute && devices.some(({ kind }) => kind === 'audiooutput');
  const [wantedKind, labels] = hasOutputs
    ? (['audiooutput', OUTPUT_LABELS] as const)
    : (['audioinput', MICROPHONE_LABELS] as const);
  return (['speaker', 'receiver', 'bluetooth'] as const).flatMap((route) => {
    const device = devices.find(
      ({ kind, label }) => kind === wantedKind && labels[route].test(label),
    );
    return device ? [{ route, deviceId: device.deviceId, isMicrophone: !hasOutputs }] : [];
  });
}
