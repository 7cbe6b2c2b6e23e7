/*
 * Fills a room's entry log, gives the first member the right to open it, and goes through the
 * room's menu to the log on the page. One search without results and an emptied search field come
 * before the measurement. Only then is the page slowed down, so that the preparation runs at full
 * speed, and the typing delay is reported relative to a plain page measured under the same
 * conditions.
 */
import { Push } from '../../service/protocol/push';
import { roomAuthority } from '../../service/rooms/rights';
import { logVisits } from './people';
import { type Phone, withApp, withPhoneInRoom } from './phone_in_room';
import { compareToPlainPage, measurePlainPage } from './plain_page';
import { slowDown } from './slow_down';
import { measureTypingDelay } from './typing';

const VISITS = 10_000;
const QUERIES = ['visitor 17', '127.0', 'nobody'];

/** Measures typing into the search of a long entry log on a slow phone. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    console.log(await withPhoneInRoom(browser, appDirectory, measure));
  });
}

async function measure({ page, room }: Phone): Promise<string> {
  const owner = [...room.members.values()][0]!;
  logVisits(room, VISITS);
  owner.authority = roomAuthority(10);
  // The page is already in the room, so it is told about the changed authority by a push before
  // the menu is used.
  owner.receive(new Push('ROOM_AUTHORITY', { authority: owner.describeAuthority() }));
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Room settings' }).click();
  await page.getByRole('tab', { name: 'Login log' }).click();
  // A search without results reads the log to the end.
  await page.getByRole('searchbox').fill('nobody');
  await page.getByText('Nothing matches').waitFor({ timeout: 120_000 });
  await page.getByRole('searchbox').fill('');
  const entries = page.getByRole('region', { name: 'Login log' }).getByRole('listitem');
  // `count` doesn't wait for anything, so the first entry must be there before the rendered ones
  // are counted.
  await entries.first().waitFor();
  const rendered = await entries.count();
  await slowDown(page);
  const milliseconds = await measureTypingDelay(page, QUERIES);
  const plain = await measurePlainPage(page);
  return (
    `${VISITS} entries in the log, ${rendered} of them rendered: a letter shows within ` +
    `${compareToPlainPage(milliseconds, plain, 5)} at the 80th percentile; ` +
    'what it finds may follow in a later frame'
  );
}
