/*
 * Checks who can speak in a room and who is heard, using browser contexts as phones and a test
 * tone as their microphone. A phone asks for the mic, the service grants or queues the request,
 * and the other phones show the speaker and play the tone. Sound is judged by its measured level,
 * and an open microphone by a counter in the page. Most tests poll both, as audio starts and stops
 * with a delay. Further tests cover seats, output devices, the phone's media controls and
 * reconnecting.
 */
import type { Browser, Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { stripIsolateMarks } from '../../src/text/bidi';
import { enterRoom, expect, memberOf, openHome, reload, tr } from './app';
import { recordSound } from './sound';
import { TONE, test } from './tone_microphone';

declare global {
  /** Presses one of the media buttons that the device shows for the page. */
  var pressMediaButton: (button: string) => void;
}

/**
 * The dividing line between hearing the tone and not hearing it: levels above it count as heard,
 * levels below it as silence.
 */
const LOUD = -50;
/** Damascus Café */
const ROOM = '2001';

/**
 * Each phone gets its own context, so that several users can be signed in at once. The sound
 * recorder must be installed before the first page is opened, because init scripts run only in
 * documents loaded later.
 */
async function openPhone(browser: Browser, url: string, room: string, nickname: string) {
  const context = await browser.newContext({ baseURL: url, permissions: ['microphone'] });
  const phone = await context.newPage();
  await phone.addInitScript(recordSound);
  await openHome(phone, 'English');
  await enterRoom(phone, room, nickname);
  return phone;
}

const speaker = (phone: Page) => phone.getByRole('banner').getByRole('paragraph').first();
const ownMic = (phone: Page) => phone.getByRole('region', { name: 'Your mic' });
/** Taps the first match, since some buttons exist both in the panel and in the input bar. */
const tap = (phone: Page, name: string) =>
  phone.getByRole('button', { name, exact: true }).first().tap();

/**
 * Returns a function, which expect.poll can call repeatedly. For a single reading, call the result
 * at once, as in isRecording(phone)().
 */
const isRecording = (phone: Page) => () => phone.evaluate(() => openMicrophones() > 0);
const toneLevel = (phone: Page) => () =>
  phone.evaluate(async (tone) => {
    // The first call only starts the analysis.
    loudness(tone);
    // Gives the analysis time to collect sound before the level is read.
    await new Promise((resolve) => setTimeout(resolve, 300));
    return loudness(tone);
  }, TONE);

/**
 * Blocks the page for 3 s, and returns the volume in that time. Measures only after 1.5 s, when all
 * previously buffered sound has been played.
 */
const loudnessWhileBusy = (phone: Page) =>
  phone.evaluate((tone) => {
    // The loop never yields, so no timer, event or promise callback can run in the page meanwhile.
    // Sound heard in this time can't depend on the page's main thread.
    const start = performance.now();
    // A start value far below LOUD, so that the result counts as silence if no tone is measured.
    let loudest = -200;
    for (let now = start; now < start + 3000; now = performance.now()) {
      if (now > start + 1500) loudest = Math.max(loudest, loudness(tone));
    }
    return loudest;
  }, TONE);

test('two phones take turns at the mic, and show who is speaking', async ({ browser, baseURL }) => {
  const omar = await openPhone(browser, baseURL!, 'Damascus Café', 'Omar');
  const mona = await openPhone(browser, baseURL!, 'Damascus Café', 'Mona');
  await expect(speaker(mona)).toHaveText('Mic available');

  await tap(omar, 'Request mic');
  await expect(speaker(mona)).toHaveText('Omar');
  // Accepts 06:30 to 06:39, since the countdown is already running when it is read.
  await expect(mona.getByRole('banner')).toContainText(/06:3\d/);
  await expect(ownMic(omar)).toContainText('You are on mic now');
  await tap(omar, 'Mute');
  await expect(ownMic(omar)).toContainText('Mic muted');
  await expect(mona.getByRole('banner').getByRole('img', { name: 'Muted' })).toBeVisible();

  await tap(mona, 'Request mic');
  // Mona must wait while Omar has the mic, even though he is muted.
  await expect(mona.getByRole('banner')).toContainText('Position 1 in queue');
  await expect(ownMic(mona)).toBeHidden();
  // Nobody taps for Mona here. She gets the mic because she is next in the queue.
  await tap(omar, 'Lower mic');
  for (const phone of [omar, mona]) await expect(speaker(phone)).toHaveText('Mona');
  await expect(ownMic(omar)).toBeHidden();
  await expect(ownMic(mona)).toContainText('You are on mic now');
});

test('listeners hear only the user who has the mic', async ({ browser, baseURL }) => {
  const omar = await openPhone(browser, baseURL!, 'Poetry Night', 'Omar');
  const mona = await openPhone(browser, baseURL!, 'Poetry Night', 'Mona');
  for (const [speakingPhone, listeningPhone] of [
    [omar, mona],
    [mona, omar],
  ] as const) {
    // The microphone must stay closed until the user asks for the mic.
    expect(await isRecording(speakingPhone)()).toBe(false);
    await tap(speakingPhone, 'Request mic');
    await expect.poll(toneLevel(listeningPhone)).toBeGreaterThan(LOUD);
    // Speakers must not hear themselves. This is read once without polling, so the phone has to be
    // silent already.
    expect(await toneLevel(speakingPhone)()).toBeLessThan(LOUD);
    await tap(speakingPhone, 'Lower mic');
    await expect.poll(isRecording(speakingPhone)).toBe(false);
    // Waits for silence before the roles change. In the second round this listener is the speaker,
    // and a remaining tone would break the check above.
    await expect.poll(toneLevel(listeningPhone)).toBeLessThan(LOUD);
  }
});

test('speech continues while the page is busy, and stops when the speaker mutes the microphone', async ({
  browser,
  baseURL,
}) => {
  const heron = await openPhone(browser, baseURL!, 'Damascus Café', 'Heron');
  const stork = await openPhone(browser, baseURL!, 'Damascus Café', 'Stork');
  await tap(heron, 'Request mic');
  await expect.poll(toneLevel(stork)).toBeGreaterThan(LOUD);
  // Blocks both pages at the same time, so that sending and receiving are tested together. The
  // speaker's own level, which comes first, is ignored.
  const [, heardLevel] = await Promise.all([heron, stork].map(loudnessWhileBusy));
  expect(heardLevel).toBeGreaterThan(LOUD);

  await tap(heron, 'Mute');
  await expect.poll(toneLevel(stork)).toBeLessThan(LOUD);
  await tap(heron, 'Unmute');
  await expect.poll(toneLevel(stork)).toBeGreaterThan(LOUD);
});

test('a muted user who gets the mic back after a reload is still muted', async ({
  browser,
  baseURL,
  service,
}) => {
  const crane = await openPhone(browser, baseURL!, 'Damascus Café', 'Crane');
  const swift = await openPhone(browser, baseURL!, 'Damascus Café', 'Swift');
  await tap(crane, 'Request mic');
  await expect.poll(toneLevel(swift)).toBeGreaterThan(LOUD);
  await tap(crane, 'Mute');
  // Changes are saved with a delay.
  await crane.waitForTimeout(400);
  // Keeps the member object from before the reload, to tell it from the one that is created when
  // Crane enters again.
  const before = memberOf(service, ROOM, 'Crane');
  await reload(crane);
  // True only for a new member: while Crane is missing the value is undefined, and before he has
  // left it is the old object.
  await expect
    .poll(() => ![undefined, before].includes(memberOf(service, ROOM, 'Crane')))
    .toBe(true);
  // Gives the mic from the side of the service, so that Crane gets it without a tap that could
  // change the mute setting.
  service.state.room(ROOM).mic.give(memberOf(service, ROOM, 'Crane')!);
  await expect(ownMic(crane)).toContainText('Mic muted');
  // The open microphone shows that Crane has started to speak again. Without this wait, the
  // silence checked below would prove nothing.
  await expect.poll(isRecording(crane)).toBe(true);
  expect(await toneLevel(swift)()).toBeLessThan(LOUD);
  await tap(crane, 'Unmute');
  await expect.poll(toneLevel(swift)).toBeGreaterThan(LOUD);
});

test('each of the four seats shows its speaker, and a tap takes or leaves a seat', async ({
  browser,
  baseURL,
}) => {
  const omar = await openPhone(browser, baseURL!, 'Gulf Diwan', 'Omar');
  const mona = await openPhone(browser, baseURL!, 'Gulf Diwan', 'Mona');
  const seats = (phone: Page) => phone.getByRole('list', { name: 'Mic slots' }).getByRole('button');
  // Positions count from 0, so this is the seat announced as "Slot 2 of 4".
  await seats(omar).nth(1).tap();
  await expect(seats(mona).nth(1)).toContainText(/\d:\d\d/);
  // Without the countdown, which would be announced every second.
  await expect(seats(mona).nth(1)).toHaveAccessibleName('Slot 2 of 4 Omar');
  // A tap on somebody else's seat must only show a message. Omar still has it in the list below.
  await seats(mona).nth(1).tap();
  await expect(mona.getByText('This seat is taken')).toBeVisible();
  await seats(mona).nth(3).tap();
  await expect(seats(omar)).toContainText(['Available', 'You', 'Available', 'Mona']);
  // A tap on one's own seat leaves it, so Mona then sees it as available.
  await seats(omar).nth(1).tap();
  await expect(seats(mona)).toContainText(['Available', 'Available', 'Available', 'You']);
});

test('the mic controls can be dragged, but not off the screen', async ({ browser, baseURL }) => {
  const omar = await openPhone(browser, baseURL!, 'Poetry Night', 'Omar');
  await tap(omar, 'Request mic');
  const title = ownMic(omar).getByRole('strong');
  await title.hover();
  await omar.mouse.down();
  // Moves in five steps, so that the page receives movements in between, like those of a real
  // drag. The target is so far right that the panel would stick out if it simply followed the
  // pointer.
  await omar.mouse.move(380, 200, { steps: 5 });
  await omar.mouse.up();
  await expect(ownMic(omar)).toBeInViewport({ ratio: 1 });
  // Being fully visible is not enough, since a panel that never moved would be too. The upper edge
  // shows that it followed the drag.
  expect((await ownMic(omar).boundingBox())?.y).toBeLessThan(250);
  await tap(omar, 'Minimize');
  await expect(ownMic(omar)).toBeHidden();
  await tap(omar, 'Audio controls');
  await expect(ownMic(omar)).toBeVisible();
});

/** Replaces the phone's list of devices. The microphones are the real ones with other names. */
function setDevices(names: Partial<Record<MediaDeviceKind, string[]>>): void {
  // This function is sent to the page and runs there, so it can use only its argument and the
  // browser's own objects.
  const { mediaDevices } = navigator;
  mediaDevices.enumerateDevices = async () => {
    // Calls the method of the prototype, because the one on the object has just been replaced and
    // would call itself endlessly.
    const devices = await MediaDevices.prototype.enumerateDevices.call(mediaDevices);
    return (['audioinput', 'audiooutput'] as const).flatMap((wanted) => {
      // Leaves out the entry "default", which only stands for another device in the list.
      const real = devices.filter(
        ({ kind, deviceId }) => kind === wanted && deviceId !== 'default',
      );
      return (names[wanted] ?? []).map((label, i) => {
        // If there are more names than real devices, the remaining ones get empty identifiers.
        const { deviceId = '', groupId = '' } = real[i] ?? {};
        return { kind: wanted, label, deviceId, groupId } as MediaDeviceInfo;
      });
    });
  };
}

test('the audio output can be selected if the phone allows it, and is marked once it is active', async ({
  browser,
  baseURL,
}) => {
  const omar = await openPhone(browser, baseURL!, 'Poetry Night', 'Omar');
  const mona = await openPhone(browser, baseURL!, 'Poetry Night', 'Mona');
  const outputs = omar.getByRole('group', { name: 'Output route' }).getByRole('button');
  // Replaces the devices before the controls are opened, so that the choices are built from the
  // new list. The controls must be closed when this is called, since the same button also closes
  // them.
  const showChoices = async (devices: Parameters<typeof setDevices>[0]) => {
    await omar.evaluate(setDevices, devices);
    await ownMic(omar).getByRole('button', { name: 'Audio controls' }).tap();
    await expect(omar.getByRole('group', { name: 'Audio mode' })).toBeVisible();
  };
  await tap(omar, 'Request mic');
  await showChoices({ audioinput: ['Built-in'] });
  // With a single microphone and no listed outputs there is nothing to choose from.
  await expect(outputs).toHaveCount(0);
  await ownMic(omar).getByRole('button', { name: 'Audio controls' }).tap();

  // On Android, the output depends on the selected microphone.
  await showChoices({ audioinput: ['Headset earpiece', 'Speakerphone'] });
  // The buttons have names of their own: "Speakerphone" becomes "Speaker" and "Headset earpiece"
  // becomes "Receiver".
  await expect(outputs).toHaveText(['Speaker', 'Receiver']);
  await expect(outputs.and(omar.locator('[aria-pressed=true]'))).toHaveCount(0);
  for (const name of ['Speaker', 'Receiver']) {
    await outputs.filter({ hasText: name }).tap();
    // The list with one name also requires that exactly one button is marked, so the earlier
    // choice must have lost its mark.
    await expect(outputs.and(omar.locator('[aria-pressed=true]'))).toHaveText([name]);
  }
  // Changing the output has switched the microphone too, so this makes sure that Omar can still be
  // heard.
  await expect.poll(toneLevel(mona)).toBeGreaterThan(LOUD);
});

/** Records the handlers of the media buttons, so that the test can press them. */
function recordMediaButtons(): void {
  const buttons: Record<string, MediaSessionActionHandler | null> = {};
  // Stores the handler instead of passing it to the browser. A later call for the same action
  // replaces it, and null removes it.
  navigator.mediaSession.setActionHandler = (action, press) => {
    buttons[action] = press;
  };
  // Does nothing if the page has set no handler for the button.
  globalThis.pressMediaButton = (action) =>
    buttons[action]?.({ action: action as MediaSessionAction });
}

test('the phone’s media controls show the room and the speaker until the user leaves', {
  tag: '@whole-browser',
}, async ({ page, context, baseURL, service }) => {
  const sami = await TestClient.enter(service, 'Sami', '1003');
  await context.grantPermissions(['microphone'], { origin: baseURL! });
  // Must be installed before the page loads, or handlers set early would not be recorded.
  await page.addInitScript(recordMediaButtons);
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Omar');
  const shownMetadata = async () => {
    const metadata = await page.evaluate(() => {
      // Without metadata both values become empty strings, which is what the test expects after
      // the user has left.
      const { title = '', artist = '' } = navigator.mediaSession.metadata ?? {};
      return [title, artist];
    });
    // Invisible direction marks around names would make the comparison fail, although the text
    // looks the same.
    return metadata.map(stripIsolateMarks);
  };
  const press = (button: string) => page.evaluate((name) => pressMediaButton(name), button);
  const sessions = await context.newPage();
  await sessions.goto('chrome://media-internals/#audio-focus');
  const session = sessions.locator('#audio-focus-session-list');
  const isShown = (expected: boolean) =>
    expect
      .poll(async () => {
        // Loads the browser's list of audio sessions again for each attempt, to get its current
        // state. If the element has no text content, the result is undefined and matches neither
        // expected value, so polling goes on.
        await sessions.reload();
        await sessions.locator('#audio-focus-tab-button').click();
        return (await session.textContent())?.includes('Controllable');
      })
      .toBe(expected);

  await expect.poll(shownMetadata).toEqual(['Poetry Night', 'Talk available']);
  await isShown(true);
  await sami.request('MIC_REQUEST');
  await expect.poll(shownMetadata).toEqual(['Poetry Night', 'Speaking now: Sami']);
  await sami.request('MIC_LEAVE');

  await tap(page, 'Request mic');
  await expect.poll(shownMetadata).toEqual(['Poetry Night', 'Speaking now: Omar']);
  // Waits until the microphone is open. If it is closed earlier, Chromium still lists the page as using it.
  await page.waitForTimeout(1500);
  await press('togglemicrophone');
  await expect(ownMic(page)).toContainText('Mic muted');
  // The button for ending a call must leave the whole room and not only the mic, as the navigation
  // of the home screen shows.
  await press('hangup');
  await expect(page.getByRole('navigation')).toBeVisible();
  expect(await shownMetadata()).toEqual(['', '']);
  await isShown(false);
  await sami.disconnect();
});

test('an open microphone is shown on every screen, with buttons to mute it and to leave the mic', async ({
  browser,
  baseURL,
  service,
}) => {
  const page = await openPhone(browser, baseURL!, 'Poetry Night', 'Omar');
  const sami = await TestClient.enter(service, 'Sami', '1003');
  // Sami takes the mic first, so that Omar's request only puts him in the queue. His turn then
  // comes while he is on another screen.
  await sami.request('MIC_REQUEST');
  await tap(page, 'Request mic');
  await tap(page, 'Menu');
  await page.getByText('Personal settings').tap();
  const save = page.getByRole('button', { name: 'Save' });
  await expect(save).toBeVisible();
  await expect(ownMic(page)).toBeHidden();

  await page.setViewportSize({ width: 320, height: 568 });
  // Passes the mic to Omar, whose controls must now appear over the settings, even on this small
  // screen.
  await sami.request('MIC_LEAVE');
  await expect(ownMic(page)).toBeInViewport({ ratio: 1 });
  await expect.poll(isRecording(page)).toBe(true);
  const [strip, above] = [await ownMic(page).boundingBox(), await save.boundingBox()];
  // The lower edge of the save button must not be below the upper edge of the controls. If the
  // button starts at 400 and is 40 high, the controls may start at 440 or lower.
  expect(above!.y + above!.height).toBeLessThanOrEqual(strip!.y);
  await tap(page, 'Mute');
  await expect(ownMic(page)).toContainText('Mic muted');

  // In the room, the controls also stay visible over a dialog, but must not appear twice.
  await page.goBack();
  await expect(ownMic(page)).toHaveCount(1);
  await tap(page, 'Menu');
  await tap(page, 'Exit room');
  await expect(page.getByRole('dialog')).toBeVisible();
  // The controls must react while a dialog is open, and using them must not close it.
  await tap(page, 'Lower mic');
  await expect(page.getByRole('dialog')).toBeVisible();
  await expect(ownMic(page)).toBeHidden();
  await expect.poll(isRecording(page)).toBe(false);
  await sami.disconnect();
});

test('a speaker who reconnects is heard again, or queues if somebody else has taken the mic', async ({
  browser,
  baseURL,
  service,
}) => {
  const omar = await openPhone(browser, baseURL!, 'Damascus Café', 'Omar');
  const mona = await openPhone(browser, baseURL!, 'Damascus Café', 'Mona');
  await tap(omar, 'Request mic');
  await expect.poll(toneLevel(mona)).toBeGreaterThan(LOUD);
  const first = memberOf(service, ROOM, 'Omar')!;
  // Cuts the connection from the side of the service, as a network failure would, without Omar
  // leaving the room.
  first.disconnect!();
  // While Omar is missing, the old member stands in for him, so the poll ends only when a new one
  // exists. Otherwise undefined would already count as different.
  await expect.poll(() => memberOf(service, ROOM, 'Omar') ?? first).not.toBe(first);
  await expect.poll(toneLevel(mona)).toBeGreaterThan(LOUD);

  // Mona must be in the queue before the second interruption, so that the mic goes to her while
  // Omar is away.
  await tap(mona, 'Request mic');
  await expect(mona.getByRole('banner')).toContainText('Position 1 in queue');
  memberOf(service, ROOM, 'Omar')!.disconnect!();
  await expect(omar.getByRole('log')).toContainText(tr('mic_turn_waits'));
  await expect(speaker(omar)).toHaveText('Waiting for mic');
  await expect(ownMic(omar)).toBeHidden();
  await expect(omar.getByRole('banner')).toContainText('Position 1 in queue');
  // Omar is heard again without a new tap, which shows that his place in the queue leads back to
  // the mic.
  await tap(mona, 'Lower mic');
  await expect.poll(toneLevel(mona)).toBeGreaterThan(LOUD);
});
