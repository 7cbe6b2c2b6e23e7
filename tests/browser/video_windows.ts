import type { Browser, Page } from '@playwright/test';
import { enterRoom, expect, openHome } from './app';

/** Opens a phone in the room "Poetry Night", with permission for its camera and microphone. */
export async function openPhone(browser: Browser, url: string, nickname: string): Promise<Page> {
  const permissions = ['camera', 'microphone'];
  const phone = await (await browser.newContext({ baseURL: url, permissions })).newPage();
  await openHome(phone, 'English');
  await enterRoom(phone, 'Poetry Night', nickname);
  return phone;
}

/** The window of a camera or a call in the room. */
export const roomWindow = (phone: Page, name: string | RegExp) =>
  phone.getByRole('region', { name, exact: true });

/** Waits until the window shows a running video. */
export async function expectPicture(phone: Page, name: string | RegExp): Promise<void> {
  await expect.poll(isMoving(phone, name)).toBe(true);
}

/** Whether the window shows a running video. */
export const isMoving = (phone: Page, name: string | RegExp) => async () => {
  const videoElement = roomWindow(phone, name).locator('video').first();
  if ((await videoElement.count()) === 0) return false;
  return videoElement.evaluate(async (video: HTMLVideoElement) => {
    const before = video.currentTime;
    await new Promise((resolve) => setTimeout(resolve, 400));
    return video.videoWidth > 0 && video.currentTime > before;
  });
};
