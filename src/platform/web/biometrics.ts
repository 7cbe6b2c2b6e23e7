import type { Biometrics } from '../biometrics';

/** An address of numbers instead of a name, for which browsers check nobody. */
const NUMERIC_HOST = /^[\d.]+$|^\[/;
/** In the first byte after the 32 of the page's identity: the user was recognised, not just there. */
const USER_VERIFIED = 0x04;

/**
 * The platform authenticator. Its keys prove nothing to a server here: the browser's word that it
 * has recognised the user is all that the page wants.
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
          // Always the same, so that a phone keeps one key for the app, and without the user's name.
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

/** Null when the user refuses, takes too long or isn't recognised. */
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
