/*
 * Runs the app in a phone-like browser against a service whose data is enlarged first: `fill` tops
 * up one account's names and adds visits to a room and products to the store. `measure` signs in
 * as that account and walks through the lists twice, once to fill the cache and once on a
 * throttled network, where the times count. It then scrolls three long lists and compares their
 * work per frame with that of a plain page. The steps depend on which page is showing, so each
 * navigation relies on the one before it. The outcome is a single line of text, which `run`
 * prints.
 */
import type { Browser, Page } from '@playwright/test';
import { startGateway } from '../../gateway/server';
import { type RunningService, startService } from '../../service/service';
import type { Product } from '../../service/state/store';
import { accountNumber, tr } from '../browser/app';
import { atMost } from './limits';
import { logVisits } from './people';
import { PHONE, withApp } from './phone_in_room';
import { compareToPlainPage, measurePlainPage } from './plain_page';
import { measureScrollWork, withSlowNetwork } from './slow_phone';

const NAMES = 300;
/**
 * This number also ends the text `Visitor 1000`, by which `measure` finds an entry in the login
 * log.
 */
const VISITS = 1000;
const EFFECTS = 2000;
const ROOM = '1001';
const OWNER = { email: 'sultan@example.com', password: 'sultan-1234' };

/**
 * Measures how quickly the store and the account's items open on a slow
 * network, and the CPU time for scrolling them.
 */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    const service = await startService();
    fill(service);
    const gateway = await startGateway({ serviceUrl: service.url, appDirectory });
    try {
      console.log(await measure(browser, gateway.url));
    } finally {
      await gateway.close();
      await service.close();
    }
  });
}

/**
 * Changes the state of the running service directly, without requests. It has to run before the
 * browser signs in, so that the first pass already caches the long lists.
 */
function fill({ state }: RunningService): void {
  const owner = state.accounts.findByEmail(OWNER.email)!;
  // Tops the account up to 300 names instead of adding 300. With 2 names present, the loop starts
  // at 3 and adds 298; with 300 or more it adds none. The number in the nickname keeps the new
  // nicknames distinct.
  for (let number = owner.names.size + 1; number <= NAMES; number++) {
    const nickname = `قمر ${number}`;
    const { nameId } = state.names.protect({ nickname, password: '123456', tier: 1 });
    owner.names.set(nameId, null);
  }
  const { accountId } = owner;
  state.roots.add({ accountId, roomNumber: ROOM, name: 'Guard', password: '1', lastDay: null });
  logVisits(state.room(ROOM), VISITS);
  const example = state.store.products.find(({ kind }) => kind === 'premium_entrance')!;
  const effects = Array.from({ length: EFFECTS }, (_, number): Product => {
    const names = { nameAr: `دخول ${number}`, nameEn: `Entrance ${number}` };
    // The order of the spreads matters: the names and the id replace those of the example, while
    // its other fields stay. The copies therefore keep the kind `premium_entrance`, and the ids
    // run from `effect-0` to `effect-1999`.
    return { ...example, ...names, id: `effect-${number}` };
  });
  // Creates a new list, because all services in this process share the original one.
  Object.assign(state.store, { products: [...state.store.products, ...effects] });
}

async function measure(browser: Browser, address: string): Promise<string> {
  const context = await browser.newContext(PHONE);
  const page = await context.newPage();
  await page.goto(address);
  await page.getByRole('dialog').getByRole('button', { name: 'English' }).click();
  await openHome(page, 'Dashboard');
  await page.getByText('Sign in with password').click();
  await page.getByRole('textbox', { name: 'Email' }).last().fill(OWNER.email);
  await page.getByRole('textbox', { name: 'Password' }).fill(OWNER.password);
  await page.getByRole('button', { name: 'Enter' }).click();
  await accountNumber(page).waitFor();

  // This session belongs to the page and not to one document, so it remains usable after the
  // reload below. The network throttling and the scroll measurements both use it.
  const devtools = await context.newCDPSession(page);
  // The times of this pass are discarded. It visits the same pages as the measured pass, so that
  // their data is in the cache by then.
  await openEverything(page);
  // After this reload, the pages open with cached data.
  await page.reload();
  await page.getByRole('article').first().waitFor();
  // Users take about this long to look around.
  await page.waitForTimeout(3000);
  const times = await withSlowNetwork(devtools, () => openEverything(page));

  // The returned time is ignored here, because only the open list is needed for scrolling.
  await openOwned(page, 'Names');
  const names = await measureScrollWork(devtools, page.getByRole('article').last());
  // Returns to the dashboard, because the tab `Rooms` in the next step is there and not in the
  // list of names.
  await page.goBack();
  await page.getByRole('tab', { name: 'Rooms' }).click();
  await page.getByRole('listitem').getByRole('button', { name: 'Manage' }).first().click();
  await page.getByRole('tab', { name: 'Login log' }).click();
  const visits = await measureScrollWork(devtools, page.getByText(`Visitor ${VISITS}`));
  await page.goBack();
  await openHome(page, 'Store');
  await page.getByRole('tab', { name: 'Premium entrance' }).click();
  const effects = await measureScrollWork(
    devtools,
    page.getByRole('heading', { name: 'Entrance 1' }),
  );
  // One plain measurement on the same page serves as the baseline for all three lists, so their
  // ratios can be compared with each other.
  const plain = await measurePlainPage(page);
  await context.close();

  const opened = Object.entries(times).map(([name, ms]) => `${name} ${ms.toFixed(0)}`);
  // The limit applies to the slowest page. With times of 300, 450, 700 and 500 ms, 700 is compared
  // with 1000.
  const slowest = Math.max(...Object.values(times));
  return (
    `kept pages open on Slow 4G within milliseconds: ${opened.join(', ')} (${atMost(1000, slowest)}); ` +
    `work for each frame of a scroll: ${NAMES} names ${compareToPlainPage(names, plain, 2)}, ` +
    `${VISITS} visits ${compareToPlainPage(visits, plain, 2)}, ${EFFECTS} effects ${compareToPlainPage(effects, plain, 2)}`
  );
}

const openHome = (page: Page, name: 'Store' | 'Dashboard') =>
  page.getByRole('navigation').getByRole('button', { name }).click();

/**
 * Needs the dashboard to be showing and leaves the list open, so the caller has to go back before
 * it opens another kind.
 */
async function openOwned(page: Page, kind: 'Names' | 'Rooms' | 'Roots'): Promise<number> {
  await page.getByRole('tab', { name: kind }).click();
  // The selector accepts an article only inside a `main` whose label starts with `My`. Articles on
  // other pages therefore don't end the measurement early. It relies on the English labels, which
  // `measure` chose at the start.
  return timeUntilShown(page, tr('panel_manage_all'), 'main[aria-label^="My"] article');
}

/** The milliseconds until each page shows its items. */
async function openEverything(page: Page): Promise<Readonly<Record<string, number>>> {
  const times = { Store: await timeUntilShown(page, 'Store', '[role="tabpanel"] article') };
  await openHome(page, 'Dashboard');
  for (const kind of ['Names', 'Rooms', 'Roots'] as const) {
    // The pages open one after another, so their loading doesn't overlap. The kind becomes the key
    // under which the report lists the time.
    Object.assign(times, { [kind]: await openOwned(page, kind) });
    await page.goBack();
  }
  return times;
}

/**
 * Clicks and waits inside the page, so that the messages between the test and the browser don't
 * count towards the time.
 */
function timeUntilShown(page: Page, button: string, selector: string): Promise<number> {
  return page.evaluate(
    async ([label, shownSelector]) => {
      const buttons = [...document.querySelectorAll('button')];
      const start = performance.now();
      // The text has to match completely, and the button must already exist: unlike a Playwright
      // locator, this lookup doesn't wait. Without a match, the call throws and the benchmark
      // fails.
      buttons.find(({ textContent }) => textContent === label)!.click();
      // The condition is checked once before the first frame and then once per frame. The result
      // is therefore rounded up to a frame, which is about 17 ms at 60 Hz.
      while (!document.querySelector(shownSelector)) await new Promise(requestAnimationFrame);
      return performance.now() - start;
    },
    [button, selector] as const,
  );
}
