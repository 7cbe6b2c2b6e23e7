/*
 * Runs the same measurement twice, first with 500 equal text lines, then with 250 stickers and 250
 * photos. In each run a writer fills the chat, a marker line shows when the page has caught up,
 * and only then is scrolling measured. The text run is the base of the printed ratio.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { atMost } from './limits';
import { addWriter } from './people';
import { type Phone, withApp, withPhoneInRoom } from './phone_in_room';
import { measureScrollWork } from './slow_phone';

const LINES = 500;

const TEXT = { text: 'مساء الخير على الجميع' };
/** Each image has its own URL, so that the browser can't reuse one picture for all lines. */
const photo = (i: number) => ({ text: '', mediaKind: 'image', mediaUrl: `messages/bay.jpg?${i}` });
const sticker = (i: number) => ({
  text: '',
  mediaKind: 'video_sticker',
  mediaUrl: `messages/laugh.webm?${i}`,
  thumbUrl: `messages/laugh.jpg?${i}`,
});

/** Compares scrolling a timeline with photos and stickers to scrolling a text-only one. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    const measure = (content: (i: number) => { text: string }) =>
      withPhoneInRoom(browser, appDirectory, (phone) => scroll(phone, content));
    const texts = await measure(() => TEXT);
    // Even lines are stickers and odd ones photos, so both kinds alternate down the timeline.
    const media = await measure((i) => (i % 2 ? photo(i) : sticker(i)));
    console.log(
      `scrolling ${LINES} photos and stickers takes ${media.toFixed(1)} ms of work for each frame, ` +
        `${(media / texts).toFixed(2)} x as much as text (${atMost(1.3, media / texts)})`,
    );
  });
}

async function scroll(
  { page, devtools, room }: Phone,
  content: (i: number) => { text: string },
): Promise<number> {
  const writer = addWriter(room);
  for (let i = 0; i < LINES; i++) room.chat.say(writer, content(i));
  const last = page.getByText('النهاية');
  // This line is said last, so waiting for it keeps the measurement from starting while the chat
  // is still arriving.
  room.chat.say(writer, { text: 'النهاية' });
  await last.waitFor();
  await sleep(1500);
  return measureScrollWork(devtools, last);
}
