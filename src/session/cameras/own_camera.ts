/**
 * The user's own camera. All readings are observable. It is on from `startCamera` until `stopCamera`,
 * the end of the room, or the server's word; a lost connection turns it off only for as long as it
 * lasts.
 */

/** What became of the wish to show the camera. The room's refusals are told in its chat already. */
export type CameraStart = 'on' | 'refused' | 'noPermission' | 'failed';

/**
 * Tells the server whether the user shows a camera; false when it did not agree. `startCamera` and
 * `stopCamera` do this themselves: screens need not.
 */
export async function announceCamera(_isOn: boolean): Promise<boolean> {
  return false;
}

/** Opens the camera and lets the room know of it. Nobody sees the picture but accepted viewers. */
export async function startCamera(): Promise<CameraStart> {
  return 'failed';
}

/**
 * Closes the camera at once, also without a connection, and ends every viewer's watch. The server
 * hears of it when it can.
 */
export async function stopCamera(): Promise<void> {}

/** Changes between front and back; false when there is only one, or none is on. */
export async function flipCamera(): Promise<boolean> {
  return false;
}

/** Whether the own camera is open. */
export function isOwnCameraLive(): boolean {
  return false;
}

/** The own picture, without sound. */
export function ownCameraStream(): MediaStream | null {
  return null;
}
