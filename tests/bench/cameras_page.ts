/*
 * Sets up one viewer and several camera owners in the same page, connected by real peer
 * connections but without a server. Each phone's signals are passed directly to the `receive`
 * method of the phone they are meant for, which is looked up in a shared map. A round ends when
 * the viewer has a picture from every owner and all phones are closed.
 */
import { CameraMedia } from '../../src/media/camera_media';
import type { LinkSignal } from '../../src/media/peer_link';
import { type Platform, setPlatform } from '../../src/platform/platform';
import { WebClock } from '../../src/platform/web/clock';
import { WebLiveMedia } from '../../src/platform/web/live_media';

declare global {
  /** Watches this number of cameras until all pictures are visible, then closes them. */
  var watchCameras: (count: number) => Promise<void>;
}

const VIEWER = 1000;
const NO_ONE: ReadonlySet<number> = new Set();

setPlatform({
  clock: new WebClock(),
  liveMedia: new WebLiveMedia(),
  network: { servers: { web: '' }, http: () => Promise.reject(new Error('No servers')) },
} as unknown as Platform);

globalThis.watchCameras = async (count) => {
  const phones = new Map<number, CameraMedia>();
  const createPhone = (own: number) => {
    const media = new CameraMedia({
      // A signal to a phone that hasn't been created yet is dropped.
      send: (to: number, signal: LinkSignal) => void phones.get(to)?.receive(own, signal),
      onCameraLost() {},
      onUnreachable(nameId) {
        throw new Error(`No route to ${nameId}`);
      },
      onClosedRemotely() {},
    });
    phones.set(own, media);
    return media;
  };
  const viewer = createPhone(VIEWER);
  // Owners are numbered from 1, so the count must stay below `VIEWER` for all numbers to differ.
  const owners = Array.from({ length: count }, (_, index) => index + 1);
  viewer.apply({ own: VIEWER, viewers: NO_ONE, watched: new Set(owners) });
  await Promise.all(
    owners.map(async (own) => {
      const owner = createPhone(own);
      // The camera is open before the owner learns that it has a viewer.
      await owner.camera.open();
      owner.apply({ own, viewers: new Set([VIEWER]), watched: NO_ONE });
    }),
  );
  while (!owners.every((own) => viewer.pictureOf(own))) {
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  for (const media of phones.values()) media.close();
};
