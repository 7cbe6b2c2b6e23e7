import type { LiveSound, OutputRoute, PlayedVoice, Speaker } from '../live_sound';
import { Loudspeaker } from './loudspeaker';
import { openMicrophone } from './microphone';

export class WebLiveSound implements LiveSound {
  private openLoudspeaker: Loudspeaker | null = null;

  readonly record = openMicrophone;

  play(port: MessagePort): Speaker {
    return this.loudspeaker.play(port);
  }

  playVoice(track: MediaStreamTrack, muted: boolean): PlayedVoice {
    return this.loudspeaker.playVoice(track, muted);
  }

  routeTo(route: OutputRoute): Promise<boolean> {
    return this.loudspeaker.routeTo(route);
  }

  private get loudspeaker(): Loudspeaker {
    this.openLoudspeaker ??= new Loudspeaker();
    return this.openLoudspeaker;
  }
}
