/** `navigator.audioSession`, which is missing in some browsers and in TypeScript's types. */
interface AudioSession {
  type: 'auto' | 'playback' | 'play-and-record';
}

/** The microphones that the page has opened. Some may have been closed since. */
let microphones: readonly MediaStreamTrack[] = [];
/** The number of microphones that are being opened. */
let pendingMicrophones = 0;
let isVoicePlaying = false;

/**
 * Calls the listener whenever the browser may allow new sounds to start: when the user touches the page,
 * and when a recording begins.
 */
export function onSoundAllowed(listener: () => void): void {
  for (const event of ['click', 'keydown', 'recording'])
    window.addEventListener(event, listener, { capture: true });
}

/** Opens the microphone or camera. Rejects if it can't be opened or the user denies access. */
export async function openUserMedia(constraints: MediaStreamConstraints): Promise<MediaStream> {
  const requested = constraints.audio ? 1 : 0;
  pendingMicrophones += requested;
  updateAudioSession();
  try {
    const stream = await navigator.mediaDevices.getUserMedia(constraints);
    microphones = [...microphones.filter(isLive), ...stream.getAudioTracks()];
    window.dispatchEvent(new Event('recording'));
    return stream;
  } finally {
    pendingMicrophones -= requested;
    updateAudioSession();
  }
}

export function closeUserMedia(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
  updateAudioSession();
}

export function setVoicePlaying(isPlaying: boolean): void {
  isVoicePlaying = isPlaying;
  updateAudioSession();
}

/**
 * Tells the phone what kind of sound is playing, because its silent switch should mute short sounds but
 * not voices. While the type is 'playback', the page can't open a microphone.
 */
function updateAudioSession(): void {
  const { audioSession } = navigator as { audioSession?: AudioSession };
  if (!audioSession) return;
  const isRecording = pendingMicrophones > 0 || microphones.some(isLive);
  if (isRecording) audioSession.type = 'play-and-record';
  else audioSession.type = isVoicePlaying ? 'playback' : 'auto';
}

function isLive({ readyState }: MediaStreamTrack): boolean {
  return readyState === 'live';
}
