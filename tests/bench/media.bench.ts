import { setTimeout as sleep } from 'node:timers/promises';
import { addWriter } from './people';
import { type Phone, withApp, withPhoneInRoom } from './phone_in_room';
import { slowDown } from './slow_down';

const LINES = 500;
const FRAMES = 600;

const TEXT = { text: 'مساء الخير على الجميع' };
/** Each image has its own URL, so that none is loaded from the cache. */
const photo = (i: number) => ({ text: '', mediaKind: 'image', mediaUrl: `messages/bay.jpg?${i}` });
const sticker = (i: number) => ({
  text: '',
  mediaKind: 'video_sticker',
  mediaUrl: `messages/laugh.webm?${i}`,
  thumbUrl: `messages/laugh.jpg?${i}`,
});

/** Compares scrolling a timeline with photos and stickers to scrolling a text-only one, on a slow phone. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    const measure = (content: (i: number) => { text: string }) =>
      withPhoneInRoom(browser, appDirectory, (phone) => scroll(phone, content));
    const texts: number[] = [];
    const media: number[] = [];
    // Alternates between both timelines and uses the best result for
    // each, since other load on the machine varies.
    for (let round = 0; round < 3; round++) {
      texts.push(await measure(() => TEXT));
      media.push(await measure((i) => (i % 2 ? photo(i) : sticker(i))));
    }
    const [few, many] = [Math.min(...texts), Math.min(...media)];
    console.log(
      `scrolling ${LINES} photos and stickers: ${many} of ${FRAMES} frames dropped against ${few} ` +
        `with text, ${(many / Math.max(1, few)).toFixed(2)} x (at most 1.3)`,
    );
  });
}

/** Returns the number of dropped frames. */
async function scroll(
  { page, room }: Phone,
  content: (i: number) => { text: string },
): Promise<number> {
  const writer = addWriter(room);
  for (let i = 0; i < LINES; i++) room.chat.say(writer, content(i));
  room.chat.say(writer, { text: 'النهاية' });
  await page.getByText('النهاية').waitFor();
  await sleep(1500);
  await slowDown(page);
  return page.evaluate(async (frames) => {
    const log = document.querySelector('[role=log]') as HTMLElement;
    let dropped = 0;
    let last = await new Promise<number>(requestAnimationFrame);
    for (let i = 0; i < frames; i++) {
      log.scrollTop += i < frames / 2 ? -40 : 40;
      const now = await new Promise<number>(requestAnimationFrame);
      dropped += Math.max(0, Math.round((now - last) / (1000 / 60)) - 1);
      last = now;
    }
    return dropped;
  }, FRAMES);
}
