/*
 * Checks what a page keeps when it is reloaded, closed or restarted: the room, typed text, private
 * messages, waiting messages, device switches, door requests and profile drafts. A typical test
 * enters a room, changes something, gives the page 400 ms to save it, reloads, and then compares
 * the screen with the member that the service holds. Leaving or discarding is the counterpart,
 * after which nothing of it may come back. `readStorage` looks at the stored data itself, to show
 * that names and messages aren't readable there.
 */
import type { BrowserContext, Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import {
  enterAs,
  enterRoom,
  expect,
  memberOf,
  openHome,
  openLogin,
  openMenuOf,
  reload,
  test,
  tr,
} from './app';
import { Targets } from './built_gateway';
import { openPhone, roomWindow } from './video_windows';

/**
 * The id of the room that the pages enter as Poetry Night. The service is asked by id and the page
 * by name, so both have to mean the same room.
 */
const ROOM = '1003';

/**
 * The tests also use this field as the sign that the page is inside the room, since it is found by
 * a name of its own.
 */
const publicField = (page: Page) => page.getByRole('textbox', { name: 'Write a room message…' });

/** The keys of all stored entries, the content of those for the stay, and `sessionStorage`, as text. */
const readStorage = (page: Page) =>
  page.evaluate(async () => {
    const database = await new Promise<IDBDatabase>((resolve) => {
      const opening = indexedDB.open('kestro');
      opening.onsuccess = () => resolve(opening.result);
    });
    const store = database.transaction('entries').objectStore('entries');
    const all = <Value>(request: IDBRequest<Value>) =>
      new Promise<Value>((resolve) => {
        request.onsuccess = () => resolve(request.result);
      });
    // The second request is made as soon as the first has succeeded, while the transaction is
    // still active. Waiting for anything else in between would end the transaction. Both lists are
    // in key order, so an index means the same entry in each.
    const [keys, entries] = [await all(store.getAllKeys()), await all(store.getAll())];
    // Decoding byte by byte keeps any unencrypted Latin letters in the sealed data readable, so
    // that a search for names or messages would find them.
    const text = (entry: { sealed?: ArrayBuffer }) =>
      entry.sealed ? new TextDecoder('latin1').decode(entry.sealed) : JSON.stringify(entry);
    const room = entries.filter((_, index) => String(keys[index]).startsWith('secret/stays'));
    return JSON.stringify([keys, room.map(text), { ...sessionStorage }]);
  });

/**
 * Tabs of one context share IndexedDB, but a new tab starts with an empty `sessionStorage`. So
 * whatever it restores after entering can't come from the latter.
 */
async function openAnotherTab(context: BrowserContext, nickname: string): Promise<Page> {
  const tab = await context.newPage();
  await tab.goto('/');
  await enterRoom(tab, 'Poetry Night', nickname);
  return tab;
}

test('a reload returns to the room and restores typed text, until the user leaves', async ({
  page,
  context,
  service,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Maha');
  const field = publicField(page);
  await field.fill('half a sentence');
  // Typed text is saved with a delay.
  await page.waitForTimeout(400);

  await reload(page);
  await expect(field).toHaveValue('half a sentence');
  await expect.poll(() => memberOf(service, ROOM, 'Maha')).toBeTruthy();
  await field.press('End');
  await page.getByRole('button', { name: 'Send' }).click();
  await expect(page.getByRole('log').getByText('half a sentence')).toBeVisible();

  // If storage is slow, old text must not replace newly typed text.
  await field.fill('old');
  await page.waitForTimeout(400);
  // The script runs at the next page load, before the app's own code. It delays each decryption by
  // a second, so that the stored text arrives after the user has typed the new one.
  await page.addInitScript(() => {
    // The method has to be bound, since it throws if it is called without its `crypto.subtle`
    // object.
    const decrypt = crypto.subtle.decrypt.bind(crypto.subtle);
    crypto.subtle.decrypt = async (...sealed) => {
      await new Promise((resolve) => setTimeout(resolve, 1000));
      return decrypt(...sealed);
    };
  });
  const before = memberOf(service, ROOM, 'Maha');
  await reload(page);
  await field.fill('new');
  // Returning creates a new member object. While the user is missing from the room, `?? before`
  // makes the comparison false, so the polling goes on until the new member is there. Only then is
  // the field checked, as a check right after typing would prove nothing.
  await expect.poll(() => (memberOf(service, ROOM, 'Maha') ?? before) !== before).toBe(true);
  await expect(field).toHaveValue('new');

  // The stay belongs to the tab that was reloaded: a new tab shows the home screen, although it
  // shares the stored data.
  const otherTab = await context.newPage();
  await otherTab.goto('/');
  await expect(otherTab.getByRole('navigation')).toBeVisible();
  await otherTab.close();

  await page.goBack();
  await page.getByRole('button', { name: 'Leave' }).click();
  await expect(page.getByRole('navigation')).toBeVisible();
  await reload(page);
  await expect(page.getByRole('navigation')).toBeVisible();
  await expect(page.getByRole('log')).toHaveCount(0);
});

test('private messages survive closing the page, and are deleted when the user leaves', async ({
  page,
  context,
  service,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Lama');
  const omar = await TestClient.enter(service, 'Omar', ROOM);
  // Looks up the id for each message, because Lama enters again from another tab and may then be a
  // different member.
  const write = (text: string) =>
    omar.request('DM_SEND', { toNameId: memberOf(service, ROOM, 'Lama')!.nameId, text });
  const unread = (tab: Page) => tab.getByRole('button', { name: /^1 unread private/ });
  await write('a secret');
  // The app has acknowledged the message, so the server has deleted it.
  await omar.nextPush('DM_CONTROL_EVENT', ({ action }) => action === 'delivered');

  await reload(page);
  await expect(unread(page)).toBeVisible();
  // Neither the nicknames nor the message may appear in what is stored. The word secret is part of
  // the storage keys, so the pattern is narrow enough to let those pass.
  expect(await readStorage(page)).not.toMatch(/lama|omar|secret"|a secret/i);
  await page.close();

  const tab = await openAnotherTab(context, 'Lama');
  await unread(tab).tap();
  await tab.getByRole('main').getByRole('button', { name: /Omar/ }).first().tap();
  await expect(tab.getByRole('log').getByText('a secret')).toBeVisible();
  await write('another one');
  await expect(tab.getByRole('log').getByRole('listitem')).toContainText(['a secret', 'another']);

  await tab.goBack();
  await tab.goBack();
  await tab.getByRole('button', { name: 'Leave' }).click();
  await enterRoom(tab, 'Poetry Night', 'Lama');
  await expect(publicField(tab)).toBeVisible();
  // The same nickname enters the same room again, so the conversation would reappear here if
  // leaving hadn't deleted it.
  await expect(tab.getByRole('button', { name: /^Omar/ })).toHaveCount(0);
  await omar.disconnect();
});

test('a message that was written offline is sent after a reload', async ({ page, service }) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Rima');
  const omar = await TestClient.enter(service, 'Omar', ROOM);
  const menu = await openMenuOf(page, 'Omar');
  await menu.getByRole('button', { name: 'New private message' }).tap();
  await page.context().setOffline(true);
  // Ends the connection from the server's side too, so that the page notices the loss now, however
  // the browser treats open connections when it goes offline.
  memberOf(service, ROOM, 'Rima')?.disconnect?.();
  await expect(page.getByRole('region', { name: 'Connection lost' })).toBeVisible();
  await page.getByRole('textbox').fill('Still there?');
  await page.getByRole('button', { name: 'Send' }).tap();
  await expect(page.getByText(tr('message_waiting'))).toBeVisible();
  // Gives the page time to save the waiting message, which the reload would otherwise lose.
  await page.waitForTimeout(400);
  await page.context().setOffline(false);
  await reload(page);
  expect((await omar.nextPush('DM_MSG')).data.text).toBe('Still there?');
  const line = page.getByRole('log').getByRole('listitem').filter({ hasText: 'Still there?' });
  // The restored line and the sent message have to be one and the same, not two lines with equal
  // text.
  await expect(line).toHaveCount(1);
  await expect(page.getByText(tr('message_waiting'))).toHaveCount(0);
  await omar.disconnect();
});

test('if sound, microphone and camera are off, they stay off after a reload', async ({
  browser,
  baseURL,
  service,
}) => {
  // Triples the test's time limit, as two phones have to connect a video call twice.
  test.slow();
  const [huda, badr] = [
    await openPhone(browser, baseURL!, 'Huda'),
    await openPhone(browser, baseURL!, 'Badr'),
  ];
  const tap = (phone: Page, name: string) =>
    phone.getByRole('button', { name, exact: true }).first().tap();
  const call = (phone: Page) => roomWindow(phone, /^Video call/);
  await tap(huda, 'Sound');
  const menu = await openMenuOf(huda, 'Badr');
  await menu.getByRole('button', { name: 'New private message' }).tap();
  await tap(huda, 'Video call');
  await badr.getByRole('dialog').getByRole('button', { name: 'Accept' }).tap();
  await expect(call(huda)).toContainText(/\d\d:\d\d/);
  const picture = call(badr).getByLabel('Huda', { exact: true });
  // A picture counts as shown once a video has a width, which it gets with its first data. Without
  // matching elements, the result is false instead of an error, so it can be polled at any time.
  const isShown = () =>
    picture.evaluateAll((videos) =>
      videos.some((video) => video instanceof HTMLVideoElement && video.videoWidth > 0),
    );
  // Badr has to see the picture first. Otherwise, its absence after the reload could simply mean
  // that the video never worked.
  await expect.poll(isShown).toBe(true);
  for (const device of ['Mic', 'Camera']) {
    await call(huda).getByRole('button', { name: device, exact: true }).tap();
  }
  await huda.waitForTimeout(400);

  await reload(huda);
  await expect(call(huda)).toContainText(/\d\d:\d\d/);
  for (const device of ['Mic', 'Camera']) {
    const button = call(huda).getByRole('button', { name: device, exact: true });
    await expect(button).toHaveAttribute('aria-pressed', 'false');
  }
  await expect.poll(isShown).toBe(false);
  // The call shows the state of microphone and camera, but whether the sound is off is read from
  // the member on the server.
  await expect.poll(() => memberOf(service, ROOM, 'Huda')?.outputMuted).toBe(true);
});

test('a guest at the door keeps waiting after a reload', async ({ page, service }) => {
  const dalia = await TestClient.enterAs('master', service, '3001');
  await openHome(page, 'English');
  const login = await openLogin(page, 'Nile Terrace', 'Ward');
  await login.getByRole('textbox', { name: 'Nickname' }).press('Enter');
  const waiting = page.getByRole('heading', { name: 'Waiting for approval' });
  await expect(waiting).toBeVisible();
  await reload(page);
  await expect(waiting).toBeVisible();
  // The pushes are taken in order: first the request from before the reload, then the one that the
  // reloaded page has sent. The ids must differ, and the new one has to be accepted, since it is
  // the one that the page is waiting for.
  const firstRequest = await dalia.nextPush('ROOM_GATE_REQUEST', (data) => data.requestId !== '');
  const newRequest = await dalia.nextPush('ROOM_GATE_REQUEST');
  expect(newRequest.data.requestId).not.toBe(firstRequest.data.requestId);
  await dalia.request('ROOM_GATE_DECIDE', {
    requestId: newRequest.data.requestId,
    action: 'accept',
  });
  await expect(publicField(page)).toBeVisible();
  await dalia.disconnect();
});

test('accepting an update while entering a room restarts the app, then enters the room without asking again', async ({
  page,
  service,
}) => {
  service.state.update = { available: true, currentBuild: 1, stableBuild: 2 };
  await openHome(page, 'English');
  const login = await openLogin(page, 'Poetry Night', 'Salem');
  await login.getByRole('button', { name: 'Enter' }).click();
  // The wait has to start before the click, or a fast restart could be over before anyone listens
  // for it.
  const newPage = page.waitForEvent('load');
  await page.getByRole('button', { name: 'Yes, update now' }).click();
  await newPage;
  await expect(publicField(page)).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('unsaved profile changes are restored after a reload, until the user discards them', async ({
  page,
}) => {
  await openHome(page, 'English');
  await enterAs(page, 'Poetry Night', 'Dalia', 'master');
  const open = async () => {
    await page.getByRole('button', { name: 'Menu' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Edit profile' }).click();
  };
  const about = page.getByRole('textbox', { name: 'About me' });
  await open();
  await about.fill('A long story');
  // The two drafts are on different tabs of the editor, so this also shows that switching tabs
  // doesn't discard the first one.
  await page.getByRole('tab', { name: 'Moments' }).click();
  await page.getByRole('textbox').fill('Look at this');
  await page.waitForTimeout(400);
  await reload(page);
  // Waits for the room, since the home screen has another menu.
  await expect(page.getByRole('log', { name: 'Room chat' })).toBeVisible();
  await open();
  await expect(about).toHaveValue('A long story');
  await page.getByRole('tab', { name: 'Moments' }).click();
  await expect(page.getByRole('textbox')).toHaveValue('Look at this');
  await page.goBack();
  await page.getByRole('dialog').getByRole('button', { name: 'Discard' }).click();
  await open();
  await expect(about).not.toHaveValue('A long story');
});

test('the member list is shown as loading, not as empty, until the server has sent it', async ({
  page,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Salem');
  await expect(publicField(page)).toBeVisible();
  // Simulates a network without any replies.
  const { findTcpTarget } = Targets.prototype;
  // The gateway runs in the test's own process, so replacing the method on the prototype affects
  // the one already running. The promise never settles, so a connection neither succeeds nor
  // fails. This has to wait until the page has entered the room for the first time.
  Targets.prototype.findTcpTarget = () => new Promise(() => {});
  try {
    await reload(page);
    await page.getByRole('button', { name: /^Users/ }).click();
    const members = page.getByRole('complementary', { name: 'Users' });
    await expect(members.locator('[aria-busy=true]')).toBeVisible();
    await expect(members.getByText('No users online')).toHaveCount(0);
  } finally {
    // Other tests in the same process use the same class, so the method has to be restored even if
    // a check fails.
    Targets.prototype.findTcpTarget = findTcpTarget;
  }
});
