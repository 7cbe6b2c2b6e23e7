import { onSoundAllowed } from './audio_session';

/**
 * An audio output that exists as long as the page, and is suspended while nothing plays. The user's
 * first touch unlocks it. It is reused because phones allow only a few outputs, and keep those silent
 * that are opened later.
 */
export class AudioOutput {
  private existingContext: AudioContext | null = null;
  private readonly players = new Set<object>();
  private hasPlayed = false;

  constructor(
    private readonly options: AudioContextOptions = {},
    private readonly onChange = () => {},
  ) {
    onSoundAllowed(() => {
      if (this.shouldRun) void this.context.resume();
    });
  }

  get context(): AudioContext {
    if (this.existingContext) return this.existingContext;
    const context = new AudioContext(this.options);
    context.onstatechange = () => {
      this.hasPlayed ||= context.state === 'running';
      this.updateState();
      this.onChange();
    };
    this.existingContext = context;
    this.updateState();
    return context;
  }

  /** Whether anything is playing or about to play. */
  get isNeeded(): boolean {
    return this.players.size > 0;
  }

  /** Whether the browser is blocking the sound, or would block it if anything played. */
  get isBlocked(): boolean {
    return this.shouldRun && this.context.state !== 'running';
  }

  /**
   * Starts the output for this player. Resolves once it is running, which may take until the user's next
   * touch.
   */
  resumeFor(player: object): Promise<void> {
    this.players.add(player);
    return this.context.resume();
  }

  release(player: object): void {
    this.players.delete(player);
    this.updateState();
  }

  /**
   * Runs the output once even if nothing plays, because this is the only way to find out whether the
   * browser allows it.
   */
  private get shouldRun(): boolean {
    return this.isNeeded || !this.hasPlayed;
  }

  private updateState(): void {
    void (this.shouldRun ? this.context.resume() : this.context.suspend());
  }
}
