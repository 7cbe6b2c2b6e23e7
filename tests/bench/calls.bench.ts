/*
 * Starts a service, a gateway and a browser in which two phones enter the same room. One calls the
 * other repeatedly from a private chat, and the time is taken in the page of the phone that
 * accepts. Each call is ended before the next one starts, and the median of all calls is compared
 * with the limit.
 */
import { chromium, type Page } from '@playwright/test';
import { startGateway } from '../../gateway/server';
import playwright from '../../playwright.config';
import { startService } from '../../service/service';
import { enterRoom, openHome, openMenuOf } from '../browser/app';
import { atMost } from './limits';
import { median } from './median';
import { openPhone } from './phone_in_room';

const CALLS = 5;
const MAX_MS = 2000;

/** Measures the time from accepting a video call until it is connected. */
export async function run(): Promise<void> {
  const service = await startService();
  const gateway = await startGateway({ serviceUrl: service.url });
  const browser = await chromium.launch(playwright.use!.launchOptions);
  const enter = async (nickname: string) => {
    const phone = await openPhone(browser, gateway.url, ['camera', 'microphone']);
    await openHome(phone, 'English');
    await enterRoom(phone, 'Poetry Night', nickname);
    return phone;
  };
  const anna = await enter('Anna');
  const badr = await enter('Badr');
  const menu = await openMenuOf(anna, 'Badr');
  await menu.getByRole('button', { name: 'New private message' }).tap();

  const times: number[] = [];
  for (let call = 0; call < CALLS; call++) {
    await tap(anna, 'Video call');
    await badr.getByRole('dialog').getByRole('button', { name: 'Accept' }).waitFor();
    // The clock runs inside the page, so the round trips between the test and the browser aren't
    // part of the result.
    times.push(await badr.evaluate(acceptAndWait));
    await tap(anna, 'End');
    // The next round looks for a duration in the same panel. If the old panel were still there,
    // its text could end that measurement at once.
    await badr.getByRole('region', { name: /^Video call/ }).waitFor({ state: 'hidden' });
  }
  const time = Math.round(median(times));
  console.log(`A video call is connected ${time} ms after "accept" (${atMost(MAX_MS, time)})`);
  await browser.close();
  await gateway.close();
  await service.close();
}

/**
 * Without `exact`, Playwright also accepts parts of a name in any case, so "End" would match
 * "Send" too.
 */
const tap = (phone: Page, name: string) => phone.getByRole('button', { name, exact: true }).tap();

/**
 * Runs in the page: accepts the call, and waits until the panel shows the call's
 * duration, which means that it is connected.
 */
function acceptAndWait(): Promise<number> {
  const start = performance.now();
  const buttons = [...document.querySelectorAll<HTMLElement>('[role=dialog] button')];
  buttons.find((button) => button.textContent?.includes('Accept'))!.click();
  return new Promise((resolve) => {
    // Runs after every batch of changes to the page, and ignores them until the panel contains a
    // time such as 00:01. A panel that doesn't exist yet counts as empty text.
    const watch = new MutationObserver(() => {
      if (
        !/\d\d:\d\d/.test(document.querySelector('[aria-label^="Video call"]')?.textContent ?? '')
      )
        return;
      watch.disconnect();
      resolve(performance.now() - start);
    });
    // The panel may be inserted later and its text may change in place, so both kinds of change
    // are observed in the whole body.
    watch.observe(document.body, { subtree: true, childList: true, characterData: true });
  });
}
