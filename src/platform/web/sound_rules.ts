/** TypeScript doesn't know it yet, and not every browser has it. */
interface AudioSession {
  type: 'auto' | 'playback' | 'play-and-record';
}

/** What the page has opened; some may be closed again. */
let microphones: readonly MediaStreamTrack[] = [];
/** How many more it has asked for. */
let pendingMicrophones = 0;
let isVoicePlaying = false;

/**
 * Browsers let a page begin to sound when the user touches it, and while it records: the listener is
 * called each time.
 */
export function onSoundAllowed(listener: () => void): void {
  for (const event of ['click', 'keydown', 'recording'])
    window.addEventListener(event, listener, { capture: true });
}

/** Opens microphone or camera. Rejects when it can't be had, or the user says no. */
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

export function setVoiceHeard(isPlaying: boolean): void {
  isVoicePlaying = isPlaying;
  updateAudioSession();
}

/**
 * Tells the phone what is heard: its silent switch mutes short sounds, but not voices. A page that
 * says it only plays gets no microphone.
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
