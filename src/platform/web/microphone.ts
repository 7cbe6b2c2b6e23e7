import type { Recording } from '../live_sound';
import { closeUserMedia, openUserMedia } from './audio_session';
import worklet from './microphone_worklet.ts?worker&url';
import { SPEECH_CONTEXT_OPTIONS } from './speech_context';

/** Opens the microphone. The browser shows that it is recording until the recording is closed. */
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
      // After a phone call, some phones leave the audio context suspended.
      context.onstatechange = () => {
        if (context?.state === 'suspended') void context.resume();
      };
      await context.audioWorklet.addModule(worklet);
      const microphone = new AudioWorkletNode(context, 'microphone', { channelCount: 1 });
      microphone.port.postMessage(port, [port]);
      // Browsers process only nodes that are connected to an output. This one outputs silence.
      source.connect(microphone).connect(context.destination);
    }
  } catch (error) {
    close();
    throw error;
  }
  track.onended = onLost;
  return { track, close };
}

/** Some browsers record only at the device's own sample rate. */
function createSource(stream: MediaStream): MediaStreamAudioSourceNode {
  const context = new AudioContext(SPEECH_CONTEXT_OPTIONS);
  try {
    return context.createMediaStreamSource(stream);
  } catch {
    void context.close();
    return new AudioContext().createMediaStreamSource(stream);
  }
}
