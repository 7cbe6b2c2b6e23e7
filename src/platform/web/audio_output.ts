import { onSoundAllowed } from './sound_rules';

/**
 * Sound for as long as the page lives, asleep while nothing plays. The first touch opens it: phones
 * keep silent whatever is opened later, and they hold only a few.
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

  /** Whether anything plays, or shall. */
  get isNeeded(): boolean {
    return this.players.size > 0;
  }

  /** Whether the user misses what plays, or would miss it now. */
  get isBlocked(): boolean {
    return this.shouldRun && this.context.state !== 'running';
  }

  /** Resolves when it is heard, which can take until the next touch. */
  wake(player: object): Promise<void> {
    this.players.add(player);
    return this.context.resume();
  }

  rest(player: object): void {
    this.players.delete(player);
    this.updateState();
  }

  /** Until it has sounded once nobody knows whether it may. */
  private get shouldRun(): boolean {
    return this.isNeeded || !this.hasPlayed;
  }

  private updateState(): void {
    void (this.shouldRun ? this.context.resume() : this.context.suspend());
  }
}
