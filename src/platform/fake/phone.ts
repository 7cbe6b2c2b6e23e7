/*
 * Stands in for the phone's sounds, vibration, clipboard, links and media access. Calls append to
 * arrays that a test can inspect in order, while plain fields decide what fails and which picture
 * is returned.
 */
import type { MediaRequest, Phone } from '../phone';

export class FakePhone implements Phone {
  readonly sounds: { asset: string; volume: number }[] = [];
  readonly haptics: ('selection' | 'light' | 'alert')[] = [];
  readonly copies: string[] = [];
  readonly links: string[] = [];
  readonly probes: MediaRequest[] = [];
  screenKeptOn = false;
  /** While set, playing a sound rejects with this error. */
  soundFailure: Error | null = null;
  mediaWorks = true;
  /** The picture that the user picks. */
  picture: File | null = null;
  private readonly foregroundListeners: ((foreground: boolean) => void)[] = [];

  async playSound(asset: string, volume: number): Promise<void> {
    if (this.soundFailure) {
      throw this.soundFailure;
    }
    // Reached only if no failure is set, so `sounds` leaves out rejected attempts.
    this.sounds.push({ asset, volume });
  }

  selectionClick(): void {
    this.haptics.push('selection');
  }

  lightImpact(): void {
    this.haptics.push('light');
  }

  vibrate(): void {
    this.haptics.push('alert');
  }

  async copyText(text: string): Promise<void> {
    this.copies.push(text);
  }

  openLink(url: string): void {
    this.links.push(url);
  }

  async keepScreenOn(on: boolean): Promise<void> {
    this.screenKeptOn = on;
  }

  onForegroundChange(listener: (foreground: boolean) => void): void {
    this.foregroundListeners.push(listener);
    // Reports the foreground at registration, so a listener gets its first value without a call to
    // `changeForeground`.
    listener(true);
  }

  async probeMedia(request: MediaRequest): Promise<void> {
    // Recorded before the permission check, so refused probes are listed too.
    this.probes.push(request);
    if (!this.mediaWorks) throw new DOMException('Permission denied', 'NotAllowedError');
  }

  async pickImage(): Promise<File | null> {
    return this.picture;
  }

  async prepareImage(picture: File): Promise<File> {
    // The same file comes back, with no resizing or conversion.
    return picture;
  }

  /** Simulates that the user returns to the app (true) or leaves it (false). */
  changeForeground(foreground: boolean): void {
    for (const listener of this.foregroundListeners) {
      listener(foreground);
    }
  }
}
