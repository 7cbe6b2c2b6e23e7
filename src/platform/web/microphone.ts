import type { Recording } from '../live_sound';
import { closeUserMedia, openUserMedia } from './audio_session';
import worklet from './microphone_worklet.ts?worker&url';
import { SPEECH_CONTEXT_OPTIONS } from './speech_context';

/** Opens the microphone. The browser shows a recording indicator until the recording is closed. */
export async function openMicrophone(
  constraints: MediaTrackConstraints,
  port: MessagePort | null,
  onLost: () => void,
): Promise<Recording> {
  const stream = await openUserMedia({ audio: { ...constraints, channelCount: 1 } });
  const track = stream.getAudioTracks()[0]!;
  let context: AudioContext | undefined;
  const close = () => {
    track.onended = null;
    closeUserMedia(stream);
    void context?.close();
  };
  try {
    if (port) {
      const source = createSource(stream);
      context = source.context as AudioContext;
      // Some phones leave the audio context suspended after a phone call.
      context.onstatechange = () => {
        if (context?.state === 'suspended') void context.resume();
      };
      await context.audioWorklet.addModule(worklet);
      const microphone = new AudioWorkletNode(context, 'microphone', { channelCount: 1 });
      microphone.port.postMessage(port, [port]);
      // Some browsers process a node only if it is connected to an output. This node outputs silence.
      source.connect(microphone).connect(context.destination);
    }
  } catch (error) {
    close();
    throw error;
  }
  track.onended = onLost;
  return { track, close };
}

/**
 * Creates the source at the sample rate of speech if possible. Some browsers record only at the device's
 * own rate.
 */
function createSource(stream: MediaStream): MediaStreamAudioSourceNode {
  const context = new AudioContext(SPEECH_CONTEXT_OPTIONS);
  try {
    return context.createMediaStreamSource(stream);
  } catch {
    void context.close();
    return new AudioContext().createMediaStreamSource(stream);
  }
}
