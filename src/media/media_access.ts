import type { TranslationKey } from '../i18n/translations';
import type { MediaWish } from '../platform/phone';
import { platform } from '../platform/platform';
import { personalSettings } from '../settings/personal_settings';

const TRUSTED_MS = 8000;

/** Small enough for a phone that sends it to several viewers. */
export const CAMERA: MediaTrackConstraints = {
  facingMode: 'user',
  width: { ideal: 640 },
  height: { ideal: 360 },
  frameRate: { ideal: 24, max: 30 },
};

interface Options {
  /** Asks the device even when it has just agreed. */
  readonly forceProbe?: boolean;
}

/** When the device last let the app use each. */
const grantedAt = { audio: Number.NEGATIVE_INFINITY, video: Number.NEGATIVE_INFINITY };

type Kind = keyof typeof grantedAt;

async function ensure(kinds: readonly Kind[], forceProbe = false): Promise<boolean> {
  const now = platform.clock.now();
  if (!forceProbe && kinds.every((kind) => now - grantedAt[kind] <= TRUSTED_MS)) return true;
  const wish: MediaWish = {
    audio: kinds.includes('audio') && personalSettings.audioConstraints,
    video: kinds.includes('video') && CAMERA,
  };
  if (!(await platform.phone.probeMedia(wish))) return false;
  for (const kind of kinds) grantedAt[kind] = platform.clock.now();
  return true;
}

/** Why there is no microphone or camera: on a page without HTTPS no permission helps. */
export function accessRefusal(usual: TranslationKey): TranslationKey {
  return platform.device.isPageSecure ? usual : 'needs_https';
}

/**
 * Makes sure that the app may use microphone and camera, by opening them for a moment: the first
 * time, that brings up the phone's own question.
 */
export const mediaAccess = {
  ensureMicrophone: ({ forceProbe }: Options = {}) => ensure(['audio'], forceProbe),
  ensureCamera: ({ forceProbe }: Options = {}) => ensure(['video'], forceProbe),
  /** One question for all that the call needs. */
  ensureCallMedia: (isVideo: boolean) => ensure(isVideo ? ['audio', 'video'] : ['audio']),
};
