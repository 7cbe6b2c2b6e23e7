/*
 * Gets connections and media streams straight from the browser's APIs, keeping no state between
 * calls. Requests for a microphone or camera go through `openUserMedia`, while the screen is
 * captured without sound.
 */
import type { LiveMedia } from '../live_media';
import { openUserMedia } from './audio_session';

export class WebLiveMedia implements LiveMedia {
  get canShareScreen(): boolean {
    // Firefox on Android has this function, but it always rejects.
    const isAlwaysRejected = /Android.*Firefox/.test(navigator.userAgent);
    // Pages without TLS have no `mediaDevices`, and `in` throws on undefined, hence the empty
    // object.
    return !isAlwaysRejected && 'getDisplayMedia' in (navigator.mediaDevices ?? {});
  }

  connect(configuration: RTCConfiguration): RTCPeerConnection {
    return new RTCPeerConnection(configuration);
  }

  open(constraints: MediaStreamConstraints): Promise<MediaStream> {
    return openUserMedia(constraints);
  }

  openScreen(): Promise<MediaStream> {
    return navigator.mediaDevices.getDisplayMedia({ video: true, audio: false });
  }

  async countCameras(): Promise<number> {
    const devices = await navigator.mediaDevices.enumerateDevices();
    return devices.filter(({ kind }) => kind === 'videoinput').length;
  }

  createBlackTrack(): MediaStreamTrack {
    const canvas = Object.assign(document.createElement('canvas'), { width: 16, height: 16 });
    // The default fill is opaque black, whereas an untouched canvas is transparent.
    canvas.getContext('2d')?.fillRect(0, 0, 16, 16);
    return canvas.captureStream().getVideoTracks()[0]!;
  }

  streamOf(...tracks: readonly MediaStreamTrack[]): MediaStream {
    return new MediaStream([...tracks]);
  }
}
