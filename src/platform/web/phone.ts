import { ALERT_PATTERN } from '../notifications';
import type { MediaRequest, Phone, PictureLimits } from '../phone';
import { closeUserMedia, openUserMedia } from './audio_session';
import { pickImage, prepareImage } from './image_files';
import { Sounds } from './sounds';
import { ScreenWakeLock } from './wake_lock';

/**
 * Only these schemes are opened. Links come from other people, and other schemes could run code or open
 * files on the phone.
 */
const WEB_LINK = /^https?:$/;
const APP_LINK = /^(mailto|tel|sms|whatsapp|tg):$/;

export class WebPhone implements Phone {
  private readonly sounds = new Sounds();
  private readonly wakeLock = new ScreenWakeLock();

  playSound(asset: string, volume: number): Promise<void> {
    return this.sounds.play(asset, volume);
  }

  selectionClick(): void {
    navigator.vibrate?.(8);
  }

  lightImpact(): void {
    navigator.vibrate?.(16);
  }

  vibrate(): void {
    navigator.vibrate?.(ALERT_PATTERN);
  }

  async copyText(text: string): Promise<void> {
    if (isSecureContext) await navigator.clipboard.writeText(text);
    else copyWithoutClipboard(text);
  }

  openLink(url: string): void {
    const scheme = URL.canParse(url) ? new URL(url).protocol : '';
    if (WEB_LINK.test(scheme)) window.open(url, '_blank', 'noopener,noreferrer');
    else if (APP_LINK.test(scheme)) location.assign(url);
  }

  keepScreenOn(on: boolean): Promise<void> {
    return this.wakeLock.keepOn(on);
  }

  onForegroundChange(listener: (foreground: boolean) => void): void {
    const report = () => listener(!document.hidden);
    document.addEventListener('visibilitychange', report);
    report();
  }

  async probeMedia({ audio = false, video = false }: MediaRequest): Promise<void> {
    closeUserMedia(await openUserMedia({ audio, video }));
  }

  pickImage(): Promise<File | null> {
    return pickImage();
  }

  prepareImage(file: File, size: PictureLimits): Promise<File> {
    return prepareImage({ file, size });
  }
}

/**
 * Copies the text with the deprecated `execCommand`, because browsers allow nothing else on pages
 * without HTTPS.
 */
function copyWithoutClipboard(text: string): void {
  const field = document.createElement('textarea');
  field.value = text;
  // Add the field inside an open dialog, because nothing outside it can be selected.
  (document.activeElement?.parentElement ?? document.body).append(field);
  field.select();
  const isCopied = document.execCommand('copy');
  field.remove();
  if (!isCopied) throw new Error('The browser refused to copy');
}
