import type { Biometrics } from '../biometrics';

/** Matches IP addresses. Browsers offer authentication only for host names. */
const NUMERIC_HOST = /^[\d.]+$|^\[/;
/**
 * A flag in the byte after the 32-byte hash that identifies the page. It means that the user was
 * recognized, and not just present.
 */
const USER_VERIFIED = 0x04;

/**
 * Recognizes the user with the device's own authenticator. No server checks its keys, because the app
 * only needs the browser's confirmation.
 */
export class WebBiometrics implements Biometrics {
  async isAvailable(): Promise<boolean> {
    if (!('PublicKeyCredential' in window) || NUMERIC_HOST.test(location.hostname)) return false;
    return PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable().catch(() => false);
  }

  async enroll(): Promise<string | null> {
    const credential = await requestCredential(() =>
      navigator.credentials.create({
        publicKey: {
          challenge: createChallenge(),
          rp: { name: 'Kestro' },
          // The same for all users, so that the phone saves only one key for the app, and without the
          // user's name.
          user: { id: new TextEncoder().encode('kestro'), name: 'Kestro', displayName: 'Kestro' },
          pubKeyCredParams: [
            { type: 'public-key', alg: -7 },
            { type: 'public-key', alg: -257 },
          ],
          authenticatorSelection: {
            authenticatorAttachment: 'platform',
            userVerification: 'required',
          },
        },
      }),
    );
    return credential && btoa(String.fromCharCode(...new Uint8Array(credential.rawId)));
  }

  async check(enrollment: string): Promise<boolean> {
    const id = Uint8Array.from(atob(enrollment), (character) => character.charCodeAt(0));
    const credential = await requestCredential(() =>
      navigator.credentials.get({
        publicKey: {
          challenge: createChallenge(),
          allowCredentials: [{ type: 'public-key', id, transports: ['internal'] }],
          userVerification: 'required',
        },
      }),
    );
    if (!credential) return false;
    const { authenticatorData } = credential.response as AuthenticatorAssertionResponse;
    return (new Uint8Array(authenticatorData)[32]! & USER_VERIFIED) !== 0;
  }
}

/** Requests the user's credential. Resolves with null if they decline, take too long or aren't recognized. */
async function requestCredential(
  request: () => Promise<Credential | null>,
): Promise<PublicKeyCredential | null> {
  try {
    return (await request()) as PublicKeyCredential | null;
  } catch (error) {
    console.debug('[Biometrics]', error);
    return null;
  }
}

function createChallenge(): Uint8Array<ArrayBuffer> {
  return crypto.getRandomValues(new Uint8Array(32));
}
