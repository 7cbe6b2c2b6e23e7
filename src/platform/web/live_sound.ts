import type { LiveSound, OutputRoute, PlayedVoice, Recording, Speaker } from '../live_sound';
import { Loudspeaker } from './loudspeaker';
import { openMicrophone } from './microphone';
import { type AvailableRoute, findOutputRoutes } from './output_routes';

export class WebLiveSound implements LiveSound {
  output: OutputRoute | null = null;
  private readonly loudspeaker = new Loudspeaker((isBlocked) => this.tellBlocked(isBlocked));
  private tellBlocked: (isBlocked: boolean) => void = () => {};
  /** The microphone beside which the user wants to hear the others. */
  private wantedMicrophone: AvailableRoute | null = null;

  async record(
    wish: Readonly<Record<string, boolean>>,
    port: MessagePort | null,
    onLost: () => void,
  ): Promise<Recording> {
    const way = this.wantedMicrophone;
    if (!way) return openMicrophone(wish, port, onLost);
    this.output = null;
    try {
      const deviceId = { exact: way.deviceId };
      const recording = await openMicrophone({ ...wish, deviceId }, port, onLost);
      this.output = way.route;
      return recording;
    } catch {
      // The headset is gone, and the user can still speak.
      return openMicrophone(wish, port, onLost);
    }
  }

  play(port: MessagePort): Speaker {
    return this.loudspeaker.play(port);
  }

  playVoice(track: MediaStreamTrack, muted: boolean): PlayedVoice {
    return this.loudspeaker.playVoice(track, muted);
  }

  onBlockedChange(listener: (isBlocked: boolean) => void): void {
    this.tellBlocked = listener;
  }

  async outputs(): Promise<readonly OutputRoute[]> {
    const ways = await findOutputRoutes(this.loudspeaker.canRoute);
    return ways.map(({ route }) => route);
  }

  async routeTo(route: OutputRoute): Promise<boolean> {
    const ways = await findOutputRoutes(this.loudspeaker.canRoute);
    const way = ways.find((each) => each.route === route);
    if (!way) return false;
    if (way.isMicrophone) {
      this.wantedMicrophone = way;
      return true;
    }
    try {
      await this.loudspeaker.routeTo(way.deviceId, () => {
        this.output = null;
        void this.loudspeaker.routeTo('');
      });
      this.output = route;
      return true;
    } catch {
      return false;
    }
  }
}
