import { setTimeout as sleep } from 'node:timers/promises';
import { writerIn } from './people';
import { inRoom, type Phone, withApp } from './phone_in_room';
import { slowDown } from './slow_down';

const LINES = 500;
const FRAMES = 600;

const TEXT = { text: 'مساء الخير على الجميع' };
/** Every picture has an address of its own, so that none is there before it is needed. */
const photo = (i: number) => ({ text: '', mediaKind: 'image', mediaUrl: `messages/bay.jpg?${i}` });
const sticker = (i: number) => ({
  text: '',
  mediaKind: 'video_sticker',
  mediaUrl: `messages/laugh.webm?${i}`,
  thumbUrl: `messages/laugh.jpg?${i}`,
});

/** How smoothly a timeline of photos and stickers scrolls on a slow phone, against one of text. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    const measure = (content: (i: number) => { text: string }) =>
      inRoom(browser, appDirectory, (phone) => scroll(phone, content));
    const texts: number[] = [];
    const media: number[] = [];
    // In turns, and the best of each, since other work on the machine comes and goes.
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

/** The frames that were not drawn in time. */
async function scroll(
  { page, room }: Phone,
  content: (i: number) => { text: string },
): Promise<number> {
  const writer = writerIn(room);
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
