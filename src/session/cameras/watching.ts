/** Who watches whose camera. All readings are observable and belong to the current connection. */

export interface CameraViewer {
  readonly nameId: number;
  readonly nickname: string;
}

/** Somebody asks to see the user's camera. */
export interface WatchRequest {
  readonly requestId: string;
  readonly viewer: CameraViewer;
}

/** Somebody whom the user lets see the camera. */
export interface AcceptedViewer extends CameraViewer {
  /** Whether the picture reaches them; until then it is being connected. */
  readonly isConnected: boolean;
}

/** How far the user's wish to see a member's camera has got. */
export type Watch =
  /** The owner has not answered yet. */
  | { readonly status: 'asking' }
  | { readonly status: 'connecting' }
  | { readonly status: 'live' }
  /** `wasRefused`: by the owner or the server, before anything was seen. `reason` is in words. */
  | { readonly status: 'ended'; readonly wasRefused: boolean; readonly reason: string };

/** Asks a member to see their camera. What becomes of it shows in `watchOf`; false when refused. */
export async function watchCamera(_nameId: number): Promise<boolean> {
  return false;
}

/** Stops watching that member; works at once, also without a connection. */
export function endWatching(_nameId: number): void {}

/** The user's watch of that member; null when there is none, or after `endWatching`. */
export function watchOf(_nameId: number): Watch | null {
  return null;
}

/** The picture of a member who is being watched, or the own one; without sound. */
export function cameraStream(_nameId: number): MediaStream | null {
  return null;
}

/** Who waits for the user's answer, in the order in which they asked. */
export function watchRequests(): readonly WatchRequest[] {
  return [];
}

/** Whom the user has accepted. */
export function viewers(): readonly AcceptedViewer[] {
  return [];
}

/**
 * Answers a request. Accepting turns the camera on when it was off; false when that or the answer
 * did not work: the request stays then.
 */
export async function answerWatchRequest(
  _requestId: string,
  _isAccepted: boolean,
): Promise<boolean> {
  return false;
}

/** Takes the user's picture away from somebody who was accepted. */
export function removeViewer(_nameId: number): void {}
