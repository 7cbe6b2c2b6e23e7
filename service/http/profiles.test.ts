/*
 * Checks the profile API over real HTTP and room connections, against one service that all tests
 * share. Nothing is reset between tests, so likes, pictures and chosen effects stay, and a test
 * has to undo whatever a later one counts. A profile is changed with `send`. The outcome is then
 * looked up with `read`, as a viewer of the profile, or through a `TestClient`, as a member in the
 * room.
 */
import { once } from 'node:events';
import { request } from 'node:http';
import { json } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';
import { askPanel, signIn } from '../test_panel';

const ROOM = '2001';
const KARIM = { id: '103', pass: 'admin' };
const DALIA = { id: '102', pass: 'master' };
const SULTAN = { id: '101', pass: 'owner' };
/**
 * The service judges a picture by its first bytes alone, so this stub passes as a PNG although no
 * image follows.
 */
const PICTURE = new Blob([Buffer.from('89504e470d0a1a0a', 'hex'), 'picture']);

let service: RunningService;

beforeAll(async () => {
  service = await startService();
  // The tests send many requests in quick succession. Only the test that counts notifications
  // switches the limits on for a while.
  service.state.rateLimits.isEnforced = false;
});
afterAll(() => service.close());

const get = async (path: string) => (await fetch(`${service.url}/users/${path}`)).json();

async function send(action: string, fields: Record<string, string>, file?: Blob) {
  const form = file ? new FormData() : new URLSearchParams();
  for (const [name, value] of Object.entries({ action, ...fields })) form.append(name, value);
  if (file && form instanceof FormData) form.append('file', file, 'photo.png');
  const url = `${service.url}/users/profile_api.php`;
  return (await fetch(url, { method: 'POST', body: form })).json();
}

/**
 * `hdd` tells viewers apart. With the default, repeated reads come from one and the same viewer.
 */
const read = async (id: string, hdd = 'phone') => (await send('get', { id, hdd })).profitems[0];

test('a profile change is visible immediately to members in the room, and to those who enter later', async () => {
  const guest = await TestClient.enter(service, 'Guest', ROOM);
  const karim = await TestClient.enterAs('admin', service, ROOM);
  await send('profile_edit', { ...KARIM, state: 'Busy', prof_08: 'Egypt', back: '6' });
  // The push comes about half a second after the edit, because changes are collected first. It is
  // sent only because Karim is online: the service finds the room through the member.
  const { data } = await guest.nextPush('PROFILE_UPDATED');
  expect(data).toMatchObject({
    nameId: 103,
    type: 'profile',
    profile: { state: 'Busy', back: '6', fileType: '3', colorTp: '0' },
  });
  expect(await read('103')).toMatchObject({ S06: 'Karim', S09: 'Egypt', S14: 'Busy', S15: '6' });

  await karim.disconnect();
  const again = await TestClient.enterAs('admin', service, ROOM);
  const found = { nickname: 'Karim', state: 'Busy', back: '6' };
  const { data: room } = await again.request('PRESENCE_GET', { roomNo: ROOM });
  expect(room.members).toContainEqual(expect.objectContaining(found));
  await Promise.all([again.disconnect(), guest.disconnect()]);
});

test.each([
  ['profile_edit', { state: 'x' }],
  ['upload_avatar', {}],
  ['upload_gallery_image', {}],
  ['moment_add', { text: 'x' }],
  ['story_add_with_file', { caption: 'x' }],
  ['image_delete', { idd: '1' }],
  ['moment_delete', { moment_id: '1' }],
])(
  'the profile request %s requires the password of the name that the profile belongs to',
  async (action, fields) => {
    // 'master' is right for Dalia but not for Karim, and 'Admin' differs from the right password
    // only in its capital letter.
    for (const pass of ['', 'master', 'Admin']) {
      // The picture goes along even with actions that need none, so a refused upload can't be due
      // to a missing file.
      const reply = await send(action, { ...fields, id: KARIM.id, pass }, PICTURE);
      expect(reply).toMatchObject({ status: 'error', code: 'NAME_PASSWORD_INVALID' });
    }
  },
);

test('only pictures can be uploaded as photos, and deleting a photo also deletes its file', async () => {
  // The declared type says PNG, but the content doesn't start like a picture, and only the content
  // counts.
  const page = new Blob(['<script>alert(1)</script>'], { type: 'image/png' });
  expect(await send('upload_gallery_image', KARIM, page)).toMatchObject({ status: 'error' });
  expect(await send('upload_gallery_image', KARIM, PICTURE)).toMatchObject({ status: 'ok' });
  const [photo] = (await get('getProfImg.php?id=103')).profimages;
  expect((await fetch(photo.P01)).headers.get('content-type')).toBe('image/png');

  const path = `getProfDel.php?id=103&idd=${photo.P02}&pass=`;
  expect(await get(`${path}wrong`)).toMatchObject({ status: 'error' });
  expect(await get(`${path}admin`)).toMatchObject({ status: 'ok' });
  expect((await fetch(photo.P01)).status).toBe(404);
});

test('a background must be a picture from the app or the service, not from another website', async () => {
  const { file } = await send('upload_cover', DALIA, PICTURE);
  expect(await read('102')).toMatchObject({ S15: file.url, S25: file.url });
  const edit = async (back: string) => (await send('profile_edit', { ...DALIA, back })).status;
  expect(await edit(file.url)).toBe('ok');
  // Contains the picture's URL, but only in the query of another site. A check that merely
  // searched for it would accept this.
  expect(await edit(`https://spy.example/?${file.url}`)).toBe('error');
  expect((await read('102')).S15).toBe(file.url);
  expect(await send('upload_cover', KARIM, PICTURE)).toMatchObject({ code: 'TIER_TOO_LOW' });
});

test('the URL of an uploaded picture ignores a forged Host header', async () => {
  const form = new FormData();
  for (const [name, value] of Object.entries({ action: 'upload_avatar', ...KARIM })) {
    form.append(name, value);
  }
  form.append('file', PICTURE, 'photo.png');
  // `Response` encodes the form and names the multipart boundary in its content type. Header and
  // body must come from the same object, or the fields couldn't be told apart.
  const body = new Response(form);
  const headers = { host: 'spy.example', 'content-type': body.headers.get('content-type')! };
  // `node:http` sends the `host` header as given, while the connection still goes to the real
  // service.
  const upload = request(`${service.url}/users/profile_api.php`, { method: 'POST', headers });
  upload.end(Buffer.from(await body.arrayBuffer()));
  const [reply] = await once(upload, 'response');
  expect(await json(reply)).toMatchObject({
    file: { url: expect.stringMatching(`^${service.url}/users/profiles/`) },
  });
});

test('users can only choose backgrounds and effects that are available in their tier', async () => {
  // This is Karim's own picture, stored by this service, so as a background it is refused for the
  // tier and not for its origin.
  const { file } = await send('upload_avatar', KARIM, PICTURE);
  // The first test sets background '6' for the same name successfully, so '7' fails only because
  // of its tier.
  const wishes: Record<string, string>[] = [{ back: '7' }, { back: file.url }, { entry_fx: 'car' }];
  for (const wish of wishes) {
    const refused = { code: 'TIER_TOO_LOW' };
    expect(await send('profile_edit', { ...KARIM, ...wish })).toMatchObject(refused);
  }
  const gold = await send('profile_edit', { ...DALIA, back: '22' });
  expect(gold).toMatchObject({ status: 'ok' });
});

/** Enters the room as Sultan, and returns the entrance effect that the members see. */
async function enterWithEffect(): Promise<{ entryFxId: string; entryFxUrl: string }> {
  const sultan = await TestClient.enterAs('owner', service, ROOM);
  const { data } = await sultan.request('PRESENCE_GET', { roomNo: ROOM });
  await sultan.disconnect();
  return data.members.find((one: { nameId: number }) => one.nameId === 101);
}

test('members see the entrance effect chosen in the profile, and can load its picture', async () => {
  // The tier is checked before the name, so this code also shows that Sultan's tier is high enough
  // for effects.
  expect(await send('profile_edit', { ...SULTAN, entry_fx: '../rooms/nile' })).toMatchObject({
    code: 'ENTRANCE_UNKNOWN',
  });
  for (const entry_fx of ['car', 'dragon', 'fireworks', 'butterfly', 'sparkles', '']) {
    await send('profile_edit', { ...SULTAN, entry_fx });
    const { entryFxId, entryFxUrl } = await enterWithEffect();
    // If the profile contains no choice, the room sees the effect that was bought for the name.
    expect(entryFxId).toBe(entry_fx || 'falcon');
    expect((await fetch(new URL(entryFxUrl, service.url))).status, entry_fx).toBe(200);
  }
});

test('a bought entrance effect replaces the one chosen in the profile, until another is chosen there', async () => {
  const token = await signIn(service, 'sultan@example.com', 'sultan-1234');
  const { services } = service.state.accounts.ownerOf(101)!;
  const bind = async (kind: string) => {
    const bought = services.find((one) => one.kind === kind)!;
    bought.lastDay = null;
    const path = `/account-services/${bought.serviceId}/bind`;
    // Without this check, a failed request would look like the 'chat_box' step below, where the
    // effect stays the same.
    expect((await askPanel(service, 'PATCH', path, { nameId: 101 }, token)).ok).toBe(true);
  };
  const choose = () => send('profile_edit', { ...SULTAN, entry_fx: 'car' });
  // Each step builds on the one before, so the order matters: binding another kind of service
  // leaves 'car' alone, binding the entrance brings 'falcon' back, and a new choice wins again.
  for (const [change, shown] of [
    [choose, 'car'],
    [() => bind('chat_box'), 'car'],
    [() => bind('premium_entrance'), 'falcon'],
    [choose, 'car'],
  ] as const) {
    await change();
    expect((await enterWithEffect()).entryFxId).toBe(shown);
  }
});

test('a story can be viewed, liked and commented on, and each viewer counts once', async () => {
  await send('story_add_with_file', { ...DALIA, caption: 'Hello' }, PICTURE);
  const story = async () => (await send('story_list', { id: '102', hdd: 'a' })).stories[0];
  const story_id = (await story()).id;
  // Three views by two viewers: 'a' counts once, which gives the 2 expected further down.
  for (const hdd of ['a', 'a', 'b']) await send('story_view', { story_id, hdd });
  expect(await send('story_like_toggle', { story_id, hdd: 'a' })).toMatchObject({ like_count: 1 });
  const writer = { by_name_id: KARIM.id, pass: KARIM.pass };
  expect(await send('story_comment_add', { story_id, ...writer, text: 'Hi' })).toMatchObject({
    comment_count: 1,
  });
  const [first] = (await send('story_comment_list', { story_id })).comments;
  await send('story_comment_add', { story_id, ...writer, text: 'Again', parent_id: first.id });
  expect((await send('story_comment_list', { story_id })).comments[1]).toMatchObject({
    by_name: 'Karim',
    parent_name: 'Karim',
  });
  expect(await story()).toMatchObject({ views: 2, liked_by_me: true, comment_count: 2 });
  expect(await send('story_delete', { ...KARIM, story_id })).toMatchObject({ status: 'error' });
  await send('story_delete', { ...DALIA, story_id });
  expect(await story()).toBeUndefined();
});

test('many likes in a row cause only a few notifications in the room', async () => {
  const dalia = await TestClient.enterAs('master', service, ROOM);
  service.state.rateLimits.isEnforced = true;
  for (let like = 0; like < 40; like++) await get(`SetProfLike.php?id=102&hdd=phone-${like}`);
  service.state.rateLimits.isEnforced = false;
  // The answer arrives after the pushes that were sent before it on the same connection, so
  // `messages` holds those by then.
  await dalia.request('PING');
  const heard = dalia.messages.filter(({ op }) => op === 'PROFILE_UPDATED');
  // One message per like would make 40. Changes are collected for 500 ms, so the number depends on
  // how long the likes take, and the bound leaves room for a slow run.
  expect(heard.length).toBeLessThan(30);
  // Takes the likes back, because the next test expects the count of this profile to start at
  // zero.
  for (let like = 0; like < 40; like++) await get(`SetProfUnLike.php?id=102&hdd=phone-${like}`);
  await dalia.disconnect();
});

test("each viewer's like of a profile counts only once", async () => {
  const like = (script: string) => get(`${script}.php?id=102&hdd=a`);
  // The second like by the same viewer changes nothing, so the count is 1 both times. The reply is
  // a bare number as text, which also parses as JSON.
  expect([await like('SetProfLike'), await like('SetProfLike')]).toEqual([1, 1]);
  expect(await read('102', 'a')).toMatchObject({ S23: '1', S24: '1' });
  expect(await like('SetProfUnLike')).toBe(0);
});

test('counts the time spent in rooms, and how much of it was at the mic', async () => {
  const manager = await TestClient.enterAs('manager', service, ROOM);
  const now = Date.now();
  // Moves the clock instead of waiting: one hour as a listener, then three more at the mic. Of the
  // 4 hours in the room, 3 / 4 = 75 percent are talk time.
  service.state.tick(now + 3_600_000);
  await manager.request('MIC_REQUEST');
  service.state.tick(now + 4 * 3_600_000);
  // The total is matched only by its start, since the manager entered shortly before `now` was
  // taken.
  expect(await read('106')).toMatchObject({
    S04: expect.stringMatching(/^04:0/),
    talkDuration: '03:00:00',
    talkPercent: '75',
    cameraDuration: '00:00:00',
  });
  await manager.disconnect();
});

test('counts the gifts that a member has received', async () => {
  const giver = await TestClient.enterAs('member', service, ROOM);
  const karim = await TestClient.enterAs('admin', service, ROOM);
  const gift = { giftCode: 'gift000', coins: 20, scope: 'user', receiverNameId: 103 };
  await giver.request('GIFT_SEND', gift);
  // Gifts are counted, not coins: one gift of 20 coins gives '1'.
  expect((await read('103')).S18).toBe('1');
  await Promise.all([giver.disconnect(), karim.disconnect()]);
});
