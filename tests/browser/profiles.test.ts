/*
 * Checks how profiles, photos, stories, moments and their comments look to other people while they
 * change. Content gets in through the profile editor, through `publish`, which posts to the
 * service directly, or by changing the service's state, and is then looked at on a page that
 * entered the same room. Image helpers build the files in the browser or from bytes, so that size,
 * rotation and transparency are known exactly. Profiles are opened from a member's menu, so the
 * profile's owner has to be in the room first.
 */
import type { Page } from '@playwright/test';
import type { RunningService } from '../../service/service';
import { TestClient } from '../../service/test_client';
import {
  enterAs,
  enterRoom,
  expect,
  openHome,
  openMenuOf,
  recordSentFrames,
  test,
  tr,
} from './app';

const ROOM = 'English Practice';

/** A photo like those from phone cameras: large, and rotated by an Exif tag. */
async function cameraPhoto(page: Page): Promise<Buffer> {
  // Only the left half is painted. JPEG has no transparency, so the rest becomes opaque black as
  // well, which the opacity check of the profile photo relies on.
  const encoded = await page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 3000, height: 1500 });
    canvas.getContext('2d')!.fillRect(0, 0, 1500, 1500);
    return canvas.toDataURL('image/jpeg', 0.95);
  });
  const photo = Buffer.from(encoded.slice(encoded.indexOf(',') + 1), 'base64');
  const rotationTag = '4d4d002a00000008000101120003000000010006000000000000';
  const exifHeader = Buffer.concat([Buffer.from('Exif\0\0'), Buffer.from(rotationTag, 'hex')]);
  // The length of a JPEG segment includes the two bytes of the length itself: 6 + 26 + 2 = 34. Its
  // high byte is fixed at 0, so the segment must stay shorter than 256 bytes.
  const header = Buffer.from([0xff, 0xe1, 0, exifHeader.length + 2]);
  // The first two bytes mark the start of a JPEG, and the Exif segment has to follow them
  // directly.
  return Buffer.concat([photo.subarray(0, 2), header, exifHeader, photo.subarray(2)]);
}

/**
 * Waits until the profile is shown, so that callers can use its tabs right away.
 */
async function openProfile(page: Page, nickname: string): Promise<void> {
  await (await openMenuOf(page, nickname)).getByRole('button', { name: 'View profile' }).tap();
  await expect(page.getByRole('main', { name: nickname })).toBeVisible();
}

test('other users see profile changes immediately, with photos that are rotated and resized', async ({
  page,
  browser,
  baseURL,
}) => {
  await openHome(page, 'English');
  await enterAs(page, ROOM, 'Dalia', 'master');
  // A new context shares no storage with the first page, so the guest is a separate user.
  // Playwright's `tap` fails in contexts without `hasTouch`.
  const guest = await (await browser.newContext({ baseURL, hasTouch: true })).newPage();
  await openHome(guest, 'English');
  await enterRoom(guest, ROOM, 'Falcon');
  await openProfile(guest, 'Dalia');
  // The guest's tab is open before the owner edits anything, so the new job has to reach a profile
  // that is already on the screen.
  await guest.getByRole('tab', { name: 'Info' }).tap();

  await page.getByRole('button', { name: 'Menu' }).tap();
  await page.getByRole('button', { name: 'Edit profile' }).tap();
  const editor = page.getByRole('main', { name: 'Edit profile' });
  await editor.getByRole('textbox', { name: 'Job' }).fill('Pilot');
  await editor.getByRole('button', { name: 'Save' }).tap();
  await expect(guest.getByText('Pilot')).toBeVisible();

  await editor.getByRole('tab', { name: 'Photos' }).tap();
  // The wait starts before the tap, since the event could otherwise be missed. It is awaited only
  // when the file is ready.
  const gallery = page.waitForEvent('filechooser');
  await editor.getByRole('button', { name: 'Add photo' }).tap();
  const buffer = await cameraPhoto(page);
  await (await gallery).setFiles({ name: 'DCIM.jpg', mimeType: 'image/jpeg', buffer });
  await guest.getByRole('tab', { name: 'Photos' }).tap();
  const photo = guest.getByRole('tabpanel').locator('img');
  const size = () =>
    photo.evaluate(({ naturalWidth, naturalHeight }: HTMLImageElement) => [
      naturalWidth,
      naturalHeight,
    ]);
  // The photo of 3000 × 1500 pixels becomes 1500 × 3000 by its rotation. Scaling the longer side
  // to 1920 is a factor of 0.64, which makes the other side 960. Without the rotation, the result
  // would be 1920 × 960.
  await expect.poll(size).toEqual([960, 1920]);

  const changePhoto = async (name: string, avatar: Buffer) => {
    const fileChooser = page.waitForEvent('filechooser');
    await editor.getByRole('button', { name: 'Change profile photo' }).tap();
    await (await fileChooser).setFiles({ name, mimeType: 'image/*', buffer: avatar });
  };
  const avatar = guest.getByRole('main').getByRole('button', { name: 'Dalia' }).locator('img');
  /** The image's height, and the opacity of its top left pixel. */
  const describeImage = () =>
    avatar.evaluate(async (img: HTMLImageElement) => {
      // Drawing an image that isn't decoded yet can leave the canvas empty, and the opacity would
      // then be 0 for an opaque photo too.
      await img.decode();
      // The canvas keeps its default size, as the image is drawn unscaled and only its top left
      // pixel is read.
      const context = document.createElement('canvas').getContext('2d')!;
      context.drawImage(img, 0, 0);
      return [img.naturalHeight, context.getImageData(0, 0, 1, 1).data[3]];
    });
  // Without a cover image, the photo fills the width of the screen.
  await changePhoto('DCIM.jpg', buffer);
  await expect.poll(describeImage).toEqual([1920, 255]);
  await changePhoto('cut_out.png', await transparentImage(page));
  // The picture is scaled from 2400 to 1920 pixels, and its corner is still transparent, so it
  // can't have been turned into a JPEG on the way.
  await expect.poll(describeImage).toEqual([1920, 0]);

  const tooLarge = page.getByText('This picture is too large');
  const bomb = Buffer.from(DOT, 'base64');
  // A GIF stores its width in bytes 6 and 7 and its height in bytes 8 and 9, low byte first. The
  // file stays tiny but now claims 16,000 × 16,000 = 256 million pixels, so it has to be refused
  // for its dimensions, not its file size.
  for (const side of [6, 8]) bomb.writeUInt16LE(16_000, side);
  await changePhoto('dot.gif', bomb);
  await expect(tooLarge).toBeVisible();
  // The message has to disappear first, or the last check would pass because of the message about
  // the previous file.
  await expect(tooLarge).toBeHidden();
  await changePhoto('long.gif', oversizedGif());
  await expect(tooLarge).toBeVisible();
});

/** A large image that is transparent except for a square in the middle. */
async function transparentImage(page: Page): Promise<Buffer> {
  // `toDataURL` without arguments creates a PNG, which keeps the transparency. The square covers
  // 1000 to 1400 in both directions, so the corners stay empty.
  const encoded = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 2400, height: 2400 });
    canvas.getContext('2d')!.fillRect(1000, 1000, 400, 400);
    return canvas.toDataURL();
  });
  return Buffer.from(encoded.slice(encoded.indexOf(',') + 1), 'base64');
}

/** An animated GIF that is slightly larger than the limit of 10 MB. */
function oversizedGif(): Buffer {
  const dot = Buffer.from(DOT, 'base64');
  // In a GIF, a comma starts a frame. The two bytes cut off at the end are the 0 that ends the
  // frame's data and the `;` that ends the file, so further data blocks can be appended.
  const frame = dot.subarray(dot.indexOf(','), -2);
  // Each block is a length byte of 255 and as many zeros, 256 bytes in total. 21,000 blocks make
  // 5,376,000 bytes, and as the frame is written twice, the file exceeds 10.7 million bytes.
  const padding = Buffer.alloc(256 * 21_000, Buffer.concat([Buffer.of(255), Buffer.alloc(255)]));
  const long = Buffer.concat([frame, padding, Buffer.of(0)]);
  return Buffer.concat([dot.subarray(0, dot.indexOf(',')), long, long, Buffer.from(';')]);
}

/** A GIF of a single pixel. */
const DOT = 'R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';

/**
 * Posts an item for user 102, whose profile the tests open as Dalia's. One form serves both kinds:
 * just the action differs, for example `story_add_with_file`, and the text is sent under two field
 * names.
 */
async function publish(
  { url }: RunningService,
  kind: 'story' | 'moment',
  text: string,
): Promise<void> {
  const form = new FormData();
  const action = `${kind}_add_with_file`;
  const fields = { action, id: '102', pass: 'master', text, caption: text };
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  form.append('file', new Blob([Buffer.from(DOT, 'base64')]), 'dot.gif');
  await fetch(`${url}/users/profile_api.php`, { method: 'POST', body: form });
}

test('stories can be viewed and commented on, and close if they are deleted in the meantime', async ({
  page,
  browser,
  baseURL,
  service,
}) => {
  const owner = await (await browser.newContext({ baseURL, hasTouch: true })).newPage();
  await openHome(owner, 'English');
  await enterAs(owner, ROOM, 'Dalia', 'master');
  // The order matters: the newest story comes first, so Evening is number 1 of 2, and Morning is
  // what remains when the first one is deleted.
  await publish(service, 'story', 'Morning');
  await publish(service, 'story', 'Evening');
  await openHome(page, 'English');
  await enterAs(page, ROOM, 'Karim', 'admin');
  await openProfile(page, 'Dalia');
  await page.getByRole('tab', { name: 'Stories' }).tap();
  await expect(page.getByRole('button', { name: 'Story 1 of 2: Evening' })).toBeVisible();
  await page.getByRole('button', { name: 'Stories', exact: true }).tap();
  const stories = page.getByRole('dialog', { name: 'Stories' });
  await expect(stories.getByText('Evening')).toBeInViewport();

  await stories.getByRole('button', { name: 'Comments: 0' }).first().tap();
  const comments = page.getByRole('dialog', { name: 'Story comments' });
  await comments.getByRole('textbox').fill('How lovely');
  // A double click must not send the comment twice. The array in the next check has one entry, so
  // the list must have exactly one item.
  await comments.getByRole('button', { name: 'Send' }).dblclick();
  await expect(comments.getByRole('listitem')).toHaveText([/Karim.*How lovely/]);
  await expect(comments.getByRole('contentinfo')).toHaveCount(0);
  // Going back closes the comments but leaves the stories open, where the count has to be up to
  // date.
  await page.goBack();
  await expect(stories.getByRole('button', { name: 'Comments: 1' })).toBeVisible();

  await owner.getByRole('button', { name: 'Menu' }).tap();
  await owner.getByRole('button', { name: 'Edit profile' }).tap();
  await owner.getByRole('tab', { name: 'Stories' }).tap();
  const deleteFirst = async () => {
    await owner.getByRole('button', { name: 'Delete story' }).first().tap();
    await owner.getByRole('dialog').getByRole('button', { name: 'Delete' }).tap();
  };
  await deleteFirst();
  await expect(stories.getByText('Morning')).toBeInViewport();
  // Waits until the owner's list has shrunk, or the next deletion could hit the button of the
  // story that is already gone.
  await expect(owner.getByRole('button', { name: 'Delete story' })).toHaveCount(1);
  await stories.getByRole('button', { name: 'Comments: 0' }).tap();
  await expect(comments).toBeVisible();
  // This deletes the last story while its comments are open on the other phone, so both dialogs
  // have to close and uncover the profile.
  await deleteFirst();
  await expect(comments).toBeHidden();
  await expect(stories).toBeHidden();
  await expect(page.getByRole('main', { name: 'Dalia' })).toBeVisible();
});

test('photos open in full size, new comments are scrolled into view, and guests are told that they can’t comment', async ({
  page,
  browser,
  baseURL,
  service,
}) => {
  const { profiles } = service.state;
  const dalia = profiles.of(102);
  await publish(service, 'moment', 'Morning');
  // Writes the comments straight into the service's state. With 20 of them, the list should be too
  // long for the screen, so a new comment has to be scrolled to.
  for (let i = 0; i < 20; i++) profiles.comment(dalia.moments[0]!, 'Karim', `Lovely ${i}`, 0);
  const openComments = async (phone: Page) => {
    await openProfile(phone, 'Dalia');
    await phone.getByRole('tab', { name: 'Moments' }).tap();
    await phone.getByRole('button', { name: /^Comments/ }).tap();
    return phone.getByRole('dialog', { name: 'Comments' });
  };
  // Dalia has to be in the room, as `openProfile` goes through her menu there. No test step needs
  // her screen, so a client without a browser is enough.
  const owner = await TestClient.enterAs('master', service, '2003');
  await openHome(page, 'English');
  await enterAs(page, ROOM, 'Karim', 'admin');
  const comments = await openComments(page);
  await expect(comments.getByRole('listitem')).toHaveCount(20);
  await comments.getByRole('textbox').fill('How true');
  await comments.getByRole('button', { name: 'Send' }).tap();
  await expect(comments.getByRole('paragraph').filter({ hasText: 'How true' })).toBeInViewport();

  await page.goBack();
  await page.getByRole('article').getByRole('button', { name: 'Photo' }).tap();
  const photo = page.getByRole('dialog', { name: 'Photo' }).getByRole('img');
  // The box is null until the image is laid out, hence the polling. The uploaded file is a single
  // pixel, so this height shows that the dialog enlarges it.
  await expect.poll(async () => (await photo.boundingBox())?.height).toBeGreaterThan(300);

  const guest = await (await browser.newContext({ baseURL, hasTouch: true })).newPage();
  await openHome(guest, 'English');
  await enterRoom(guest, ROOM, 'Falcon');
  const read = await openComments(guest);
  await expect(read).toContainText(tr('comment_needs_name'));
  await expect(read.getByRole('textbox')).toHaveCount(0);
  await owner.disconnect();
});

test('a profile shows the room’s data about the member while it loads, and reports use the name in the room', async ({
  page,
  service,
}) => {
  // Has to be set before Dalia enters, so that the room's data about her includes the photo.
  service.state.profiles.of(102).avatar = '/icons/icon-192.png';
  const sentFrames = recordSentFrames(page);
  const dalia = await TestClient.enterAs('master', service, '2003');
  await openHome(page, 'English');
  await enterRoom(page, ROOM, 'Falcon');
  const profile = { S06: 'The Lady', S17: '102' };
  let answer: string | null = null;
  // The function reads `answer` at the time of each request, so assigning it below changes the
  // later replies. Until then, the photo count on the page has to come from the room's data. Other
  // requests get undefined and aren't replaced.
  service.replies.intercept = async (request) => (request.includes('/users/') ? answer : undefined);
  await openProfile(page, 'Dalia');
  await expect(page.getByRole('button', { name: 'Photos 1' })).toBeVisible();
  // The name in the profile differs from the nickname on purpose: the heading shows The Lady, but
  // the report has to say Dalia.
  answer = JSON.stringify({ status: 'ok', profitems: [profile], profimages: [] });
  await expect(page.getByRole('heading', { name: /The Lady/ }).first()).toBeVisible();
  await page.getByRole('button', { name: 'Report' }).tap();
  await page.getByRole('button', { name: 'Send report' }).tap();
  const reportFrame = () => sentFrames.find((frame) => frame.includes('USER_REPORT'));
  await expect.poll(reportFrame).toContain('"targetNickname":"Dalia"');
  await dalia.disconnect();
});
