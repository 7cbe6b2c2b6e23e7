/*
 * Hands playback to one shared `Loudspeaker` and recording to `openMicrophone`, and keeps track of
 * the output that the user has chosen. `routeTo` switches the loudspeaker at once, but a route
 * that belongs to a microphone is only remembered, and takes effect when `record` next opens that
 * device. `output` is set only after the switch or the recording has succeeded.
 */
import type { LiveSound, OutputRoute, Recording, SpeechPlayer, VoicePlayer } from '../live_sound';
import { Loudspeaker } from './loudspeaker';
import { openMicrophone } from './microphone';
import { type AvailableRoute, findOutputRoutes } from './output_routes';

export class WebLiveSound implements LiveSound {
  output: OutputRoute | null = null;
  /**
   * Looks up `reportBlocked` at the time of each report, so a listener that is set later still
   * receives them.
   */
  private readonly loudspeaker = new Loudspeaker((isBlocked) => this.reportBlocked(isBlocked));
  private reportBlocked: (isBlocked: boolean) => void = () => {};
  /**
   * The microphone that belongs to the output that the user has chosen. Some phones play the sound on
   * the device that is recording.
   */
  private preferredMicrophone: AvailableRoute | null = null;

  async record(
    constraints: Readonly<Record<string, boolean>>,
    port: MessagePort | null,
    onLost: () => void,
  ): Promise<Recording> {
    const preferred = this.preferredMicrophone;
    if (!preferred) return openMicrophone(constraints, port, onLost);
    // Stays null if the fallback below opens another microphone.
    this.output = null;
    try {
      // With `exact`, the browser rejects if the device is gone, instead of choosing another one.
      const deviceId = { exact: preferred.deviceId };
      const recording = await openMicrophone({ ...constraints, deviceId }, port, onLost);
      this.output = preferred.route;
      return recording;
    } catch {
      // The headset is no longer available, but another microphone may be.
      return openMicrophone(constraints, port, onLost);
    }
  }

  play(port: MessagePort): SpeechPlayer {
    return this.loudspeaker.play(port);
  }

  playVoice(track: MediaStreamTrack, muted: boolean): VoicePlayer {
    return this.loudspeaker.playVoice(track, muted);
  }

  onBlockedChange(listener: (isBlocked: boolean) => void): void {
    this.reportBlocked = listener;
  }

  async outputs(): Promise<readonly OutputRoute[]> {
    const routes = await findOutputRoutes(this.loudspeaker.canRoute);
    return routes.map(({ route }) => route);
  }

  async routeTo(route: OutputRoute): Promise<boolean> {
    const routes = await findOutputRoutes(this.loudspeaker.canRoute);
    const target = routes.find((candidate) => candidate.route === route);
    if (!target) return false;
    // Here true means that the choice is accepted, not that it's in use: `output` doesn't change
    // yet.
    if (target.isMicrophone) {
      this.preferredMicrophone = target;
      return true;
    }
    try {
      await this.loudspeaker.routeTo(target.deviceId, () => {
        this.output = null;
        void this.loudspeaker.routeTo('');
      });
      this.output = route;
      return true;
    } catch {
      // The previous `output` is kept.
      return false;
    }
  }
}
