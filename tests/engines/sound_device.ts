import { once } from 'node:events';
import { connect } from 'node:net';
import { start } from './processes';

const SAMPLE_RATE = 8000;
const WINDOW_S = 0.1;
const SILENCE_THRESHOLD = 300;

/**
 * A virtual loudspeaker for one browser, which the test records: a page can't tell
 * whether its audio is audible.
 */
export async function openSoundDevice(env: { HOME: string }) {
  const folder = env.HOME;
  const format = `format=s16le rate=${SAMPLE_RATE} channels=1 source=speaker.monitor record=1 playback=0`;
  const modules = [
    'module-null-sink sink_name=speaker',
    `module-native-protocol-unix socket=${folder}/in auth-anonymous=1`,
    `module-simple-protocol-unix socket=${folder}/out ${format}`,
  ];
  await start(
    'pulseaudio',
    ['-n', '-v', '--use-pid-file=no', '--exit-idle-time=-1', ...modules.flatMap((m) => ['-L', m])],
    env,
    /startup complete/,
  );
  return {
    /** The environment for the browser that uses the device. */
    env: { PULSE_SERVER: `unix:${folder}/in` },

    /** The current pitch of the sound, in hertz; 0 for silence. */
    async pitch(): Promise<number> {
      const connection = connect(`${folder}/out`);
      let bytes = Buffer.alloc(0);
      while (bytes.length < 2 * SAMPLE_RATE * WINDOW_S) {
        const [chunk] = await once(connection, 'data');
        bytes = Buffer.concat([bytes, chunk]);
      }
      connection.destroy();
      const samples = Array.from({ length: bytes.length >> 1 }, (_, i) => bytes.readInt16LE(2 * i));
      if (Math.max(...samples) < SILENCE_THRESHOLD) return 0;
      const zeroCrossings = samples.filter((sample, i) => sample >= 0 && (samples[i - 1] ?? 0) < 0);
      return (zeroCrossings.length * SAMPLE_RATE) / samples.length;
    },
  };
}
