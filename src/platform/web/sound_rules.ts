/** TypeScript doesn't know it yet, and not every browser has it. */
interface AudioSession {
  type: 'auto' | 'playback' | 'play-and-record';
}

/** What the page has opened; some may be closed again. */
let microphones: readonly MediaStreamTrack[] = [];
/** How many more it has asked for. */
let awaited = 0;
let isVoiceHeard = false;

/**
 * Browsers let a page begin to sound when the user touches it, and while it records: the listener is
 * called each time.
 */
export function onSoundAllowed(listener: () => void): void {
  for (const moment of ['click', 'keydown', 'recording'])
    window.addEventListener(moment, listener, { capture: true });
}

/** Opens microphone or camera. Rejects when it can't be had, or the user says no. */
export async function openUserMedia(wish: MediaStreamConstraints): Promise<MediaStream> {
  const asked = wish.audio ? 1 : 0;
  awaited += asked;
  describeSound();
  try {
    const stream = await navigator.mediaDevices.getUserMedia(wish);
    microphones = [...microphones.filter(isLive), ...stream.getAudioTracks()];
    window.dispatchEvent(new Event('recording'));
    return stream;
  } finally {
    awaited -= asked;
    describeSound();
  }
}

export function closeUserMedia(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
  describeSound();
}

export function setVoiceHeard(isHeard: boolean): void {
  isVoiceHeard = isHeard;
  describeSound();
}

/**
 * Tells the phone what is heard: its silent switch mutes short sounds, but not voices. A page that
 * says it only plays gets no microphone.
 */
function describeSound(): void {
  const { audioSession } = navigator as { audioSession?: AudioSession };
  if (!audioSession) return;
  const isRecording = awaited > 0 || microphones.some(isLive);
  if (isRecording) audioSession.type = 'play-and-record';
  else audioSession.type = isVoiceHeard ? 'playback' : 'auto';
}

function isLive({ readyState }: MediaStreamTrack): boolean {
  return readyState === 'live';
}
