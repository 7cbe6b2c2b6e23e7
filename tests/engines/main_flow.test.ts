/*
 * Drives the app in each configured browser through a room visit with sound and the sending of a
 * large photo. The browser plays Mona or Dalia, while Omar is a `TestClient` that talks to the
 * service directly and confirms what arrives. His voice is a generated tone fed straight into the
 * relay, and the pitch measured at the phone's sound device tells whether he is heard. The `phone`
 * fixture starts a fresh browser for each test and ends its processes afterwards.
 */
import { writeFile } from 'node:fs/promises';
import type { RunningService } from '../../service/service';
import { TestClient } from '../../service/test_client';
import { expect, memberOf, servers } from '../browser/app';
import { browsers } from './browsers';
import { openPhone, type Phone } from './phone';
import { stopAll } from './processes';

/** Damascus Café */
const ROOM = '2001';
const TAP_TO_HEAR = 'Tap the screen to hear the others';

const test = servers.extend<{ phone: Phone }>({
  // Asks for `gateway` without using it, so that it is set up before the phone opens.
  phone: async ({ gateway: _ }, use, info) => {
    const phone = await openPhone(browsers[info.project.name]!);
    await use(phone);
    if (info.status !== info.expectedStatus) {
      await writeFile(info.outputPath('screen.png'), await phone.takeScreenshot(), 'base64');
    }
    stopAll();
  },
});

test('a user enters a room, chats, and hears others after a disconnect and a reload', async ({
  phone: mona,
  baseURL,
  service,
}) => {
  const omar = await TestClient.enter(service, 'Omar', ROOM);
  await mona.open(baseURL!);
  await mona.tap('English');
  await mona.tap('Damascus Café');
  await mona.tap('Nickname');
  await mona.type('Mona\uE007');

  await mona.tap('Write a room message');
  await mona.type('Good evening');
  await mona.tap('Send');
  await omar.next(({ data }) => data?.text === 'Good evening');
  await omar.request('CHAT_SEND', { text: 'Welcome, Mona' });
  await expect.poll(mona.text).toContain('Welcome, Mona');

  // Some engines only let a page start audio shortly after a tap. From here on, the test taps only if the
  // app asks for it.
  const isUserActive = () => mona.evaluate(() => navigator.userActivation.isActive);
  await expect.poll(isUserActive).toBe(false);
  const voice = await speak(service, omar);
  const heardSource = async () => {
    // Within 10 percent counts as a match: for 500 Hz, a pitch between 450 and 550. The later 700
    // and 900 Hz lie outside each other's ranges, so an old tone can't pass for the new one.
    if (Math.abs((await mona.pitch()) / voice.pitch - 1) < 0.1) return 'Omar';
    return (await mona.text()).includes(TAP_TO_HEAR) ? TAP_TO_HEAR : 'silence';
  };
  await expect.poll(heardSource).toBe('Omar');

  memberOf(service, ROOM, 'Mona')!.disconnect!();
  await expect.poll(mona.text).toContain('Reconnected');
  voice.pitch = 700;
  await expect.poll(heardSource).toBe('Omar');

  await mona.reload();
  voice.pitch = 900;
  // Waits for either outcome, since the engine decides whether a tap is needed.
  await expect.poll(heardSource).not.toBe('silence');
  if ((await heardSource()) === TAP_TO_HEAR) await mona.tap(TAP_TO_HEAR);
  await expect.poll(heardSource).toBe('Omar');
  await expect.poll(mona.text).not.toContain(TAP_TO_HEAR);
  voice.end();
  await omar.disconnect();
});

test('a 12-megapixel photo is resized and sent', async ({ phone: dalia, baseURL, service }) => {
  const omar = await TestClient.enter(service, 'Omar', ROOM);
  await dalia.open(baseURL!);
  await dalia.tap('English');
  await dalia.tap('Damascus Café');
  await dalia.tap('Nickname');
  await dalia.type('Dalia');
  await dalia.tap('Registered');
  await dalia.tap('Password (name)');
  await dalia.type('master\uE007');

  await dalia.tap('More');
  await dalia.evaluate(fillGallery);
  await dalia.tap('Send photo');
  await dalia.tap('Done');
  // The service rejects photos of more than 2 MB.
  await omar.next(({ data }) => data?.mediaKind === 'image');
  await omar.disconnect();
});

/** Replaces the file picker, which WebDriver can't control, with one that returns a photo immediately. */
async function fillGallery(): Promise<void> {
  const canvas = new OffscreenCanvas(4000, 3000);
  const context = canvas.getContext('2d')!;
  const noise = new ImageData(500, 500);
  const MAX_RANDOM_BYTES = 65_536;
  for (let at = 0; at < noise.data.length; at += MAX_RANDOM_BYTES) {
    // `getRandomValues` throws above 65,536 bytes. The tile has 500 × 500 × 4 = 1,000,000, so it
    // takes 16 calls, the last with 16,960 bytes.
    crypto.getRandomValues(noise.data.subarray(at, at + MAX_RANDOM_BYTES));
  }
  // Covers the canvas with 8 × 6 tiles; tile 13, for example, goes to x 2500, y 500.
  for (let at = 0; at < 48; at++) context.putImageData(noise, (at % 8) * 500, (at >> 3) * 500);
  const photo = new File([await canvas.convertToBlob({ type: 'image/jpeg' })], 'photo.jpg');
  HTMLInputElement.prototype.click = function () {
    const transfer = new DataTransfer();
    transfer.items.add(photo);
    // The files have to be set before the event, so that its listener finds the photo.
    this.files = transfer.files;
    this.dispatchEvent(new Event('change'));
  };
}

/** Takes the mic and sends a tone. Its `pitch` is in hertz, and can be changed. */
async function speak(service: RunningService, speaker: TestClient) {
  const RATE = 8000;
  const FRAME_MS = 60;
  await speaker.request('MIC_REQUEST');
  const member = memberOf(service, ROOM, 'Omar')!;
  const voice = { pitch: 500, end: () => clearInterval(speaking) };
  const speaking = setInterval(() => {
    // Holds 480 samples. Each frame starts at phase 0, and at 500, 700 and 900 Hz it contains 30,
    // 42 and 54 whole waves, so the frames join without a jump.
    const frame = new Int16Array((RATE * FRAME_MS) / 1000);
    const sample = (at: number) => 12_000 * Math.sin((2 * Math.PI * voice.pitch * at) / RATE);
    service.state.voice.speak(member, Buffer.from(frame.map((_, at) => sample(at)).buffer));
  }, FRAME_MS);
  return voice;
}
