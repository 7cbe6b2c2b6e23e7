import type { TranslationKey } from '../i18n/translations';
import { timeSince } from '../platform/clock';
import type { MediaRequest } from '../platform/phone';
import { platform } from '../platform/platform';
import { personalSettings } from '../settings/personal_settings';

const GRANT_VALID_MS = 8000;

/** The resolution is low enough for a phone to send its video to several viewers. */
export const CAMERA_CONSTRAINTS: MediaTrackConstraints = {
  facingMode: 'user',
  width: { ideal: 640 },
  height: { ideal: 360 },
  frameRate: { ideal: 24, max: 30 },
};

interface AccessOptions {
  /** Whether to check the device even if access was granted a moment ago. */
  readonly forceProbe?: boolean;
}

/** When access to the microphone and to the camera was last granted. */
const grantedAt = { audio: Number.NEGATIVE_INFINITY, video: Number.NEGATIVE_INFINITY };

type MediaKind = keyof typeof grantedAt;

async function ensureAccess(kinds: readonly MediaKind[], forceProbe = false): Promise<void> {
  const isRecent = (kind: MediaKind) =>
    timeSince(platform.clock, grantedAt[kind]) <= GRANT_VALID_MS;
  if (!forceProbe && kinds.every(isRecent)) return;
  const request: MediaRequest = {
    audio: kinds.includes('audio') && personalSettings.audioConstraints,
    video: kinds.includes('video') && CAMERA_CONSTRAINTS,
  };
  await platform.phone.probeMedia(request);
  for (const kind of kinds) grantedAt[kind] = platform.clock.now();
}

/** The translation key of the message for each browser error, by error name. */
const ERROR_KEYS = {
  microphone: {
    NotAllowedError: 'mic_permission_required',
    NotFoundError: 'mic_missing',
    other: 'mic_open_failed',
  },
  camera: { NotFoundError: 'camera_missing', other: 'camera_permission_required' },
  call: { NotFoundError: 'call_media_missing', other: 'call_media_permission_required' },
} as const satisfies Record<string, Record<string, TranslationKey>>;

/** Returns the translation key of the message that explains why the microphone or camera can't be opened. */
export function accessErrorKey(device: keyof typeof ERROR_KEYS, error?: unknown): TranslationKey {
  // Without HTTPS, browsers always deny access, whatever the user allows.
  if (!platform.device.isPageSecure) return 'needs_https';
  const keys: Record<string, TranslationKey> & { other: TranslationKey } = ERROR_KEYS[device];
  const name = error instanceof Error ? error.name : '';
  if (name === 'NotReadableError') return 'media_in_use';
  // Some browsers report an `OverconstrainedError` if the device has no microphone or camera at all.
  return keys[name === 'OverconstrainedError' ? 'NotFoundError' : name] ?? keys.other;
}

/**
 * Ensures that the app may use the microphone and camera, by opening them briefly. The first time, this
 * shows the permission prompt. Rejects with the browser's error; `accessErrorKey` returns the message
 * for it.
 */
export const mediaAccess = {
  ensureMicrophone: ({ forceProbe }: AccessOptions = {}) => ensureAccess(['audio'], forceProbe),
  ensureCamera: ({ forceProbe }: AccessOptions = {}) => ensureAccess(['video'], forceProbe),
  /** Shows one permission prompt for everything that the call needs. */
  ensureCallMedia: (isVideo: boolean) => ensureAccess(isVideo ? ['audio', 'video'] : ['audio']),
};
