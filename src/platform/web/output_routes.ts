import type { OutputRoute } from '../live_sound';

/** How browsers name the outputs of a device. */
const OUTPUT_LABELS: Readonly<Record<OutputRoute, RegExp>> = {
  speaker: /speaker/i,
  receiver: /earpiece|receiver/i,
  bluetooth: /bluetooth/i,
};

/**
 * Browsers on Android mostly have no choice of outputs. There the phone plays the sound beside the
 * microphone that records, and its microphones have these names.
 */
const MICROPHONE_LABELS: Readonly<Record<OutputRoute, RegExp>> = {
  speaker: /^speakerphone$/i,
  receiver: /^headset earpiece$/i,
  bluetooth: /^bluetooth headset$/i,
};

export interface AvailableRoute {
  readonly route: OutputRoute;
  readonly deviceId: string;
  /** Whether the sound gets there only with the microphone. */
  readonly isMicrophone: boolean;
}

/** The ways in which the user can send the sound somewhere now. */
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
