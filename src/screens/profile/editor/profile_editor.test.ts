/*
 * Runs a real profile editor against a simulated server and checks two ends of it: the requests
 * that leave, and what the editor and the room's member list show afterwards. Before each test a
 * new server is connected and a new editor is built. A test then steers the run by changing
 * `server.answers`, before or in the middle of an operation, and by moving the simulated clock.
 * Much of the code is about lost replies and stale data, so the moment at which an answer is
 * swapped matters as much as its content. The change table is shared by three parameterized tests,
 * which put each change through a lost reply, an unknown outcome and a slow server.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { hasServerId } from '../../../remote/lagging_value';
import type { JsonObject } from '../../../text/lenient_json';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { TestProfiles } from '../testing';
import { ProfileEditor } from './profile_editor';

// Without a factory, vitest replaces the module's functions with spies that do nothing, so tests
// can count the messages shown to the user.
vi.mock('../../../ui/snack_bars');
// Answers every confirmation with yes; otherwise the deletions below would stop at the question.
vi.mock('../../../ui/confirm', () => ({ confirm: async () => true }));

/**
 * A stored profile under the server's own field names, which differ from those in requests: for
 * example, S12 arrives here and is sent back as prof_11, and S15 is sent back as back.
 */
const NOUR = { S06: 'Nour', S09: 'Syria', S12: 'Poet', S15: '7', S16: 'VIP_Gold', S17: '5' };
const DONE = { status: 'ok' };

let server: TestProfiles;
let editor: ProfileEditor;

// Order matters: the editor looks up the user's own member while it is being constructed, so the
// room has to be connected by then. The spies are cleared because several tests expect an exact
// number of calls.
beforeEach(async () => {
  vi.clearAllMocks();
  server = new TestProfiles();
  await server.room.connect();
  server.answers = { get: { profitems: [NOUR] }, profile_edit: DONE };
  server.room.device.phone.picture = new File(['picture'], 'sea.jpg');
  editor = new ProfileEditor();
});

afterEach(() => server.end());

/**
 * The latest save request, or undefined if nothing was saved.
 */
const sent = () => server.requestsFor('profile_edit').at(-1);

test('fields that the user clears and saves stay empty in the editor and in the room', async () => {
  await editor.load();
  editor.edit({ background: '', job: '', about: 'One\nTwo', status: 'Busy' });
  // The reload that follows the save gets an error, so the cleared values checked below have to
  // come from what the editor itself wrote after saving.
  server.carryOut('profile_edit', { get: { status: 'error' } });
  await editor.save();
  // An emptied field is sent as an empty string, not left out, and a line break travels as ↕↕↕.
  // The untouched country is sent along, too.
  expect(sent()).toMatchObject({
    id: '5',
    pass: 'secret',
    prof_08: 'Syria',
    prof_11: '',
    prof_12: 'One↕↕↕Two',
    back: '',
  });
  expect(editor.profile).toMatchObject({ background: '', job: '', country: 'Syria' });
  expect(model.room.members.find(5)).toMatchObject({ background: '', statusText: 'Busy' });
});

// The markup has to survive unchanged in both name fields. Escaping or stripping it would rename
// the user with each save.
test("sends the user's name exactly as the room's server wrote it", async () => {
  const name = '<b>Nour</b>';
  await server.room.receive('PRESENCE_STATE', { members: [{ nameId: 5, nickname: name }] });
  await editor.load();
  editor.edit({ status: 'Busy' });
  await editor.save();
  expect(sent()).toMatchObject({ view: name, nickname: name });
});

test("a post can't be published until its picture is ready", async () => {
  const { phone } = server.room.device;
  // Until prepareImage is called, this does nothing. Then it holds the function that ends the
  // preparation, so the test decides when the picture is ready.
  let finish = (_: File) => {};
  phone.prepareImage = () => new Promise((resolve) => (finish = resolve));
  const adding = editor.story.addPicture();
  // Waits because the preparation starts asynchronously. Calling finish too early would reach the
  // empty function, and the promise in adding would stay pending.
  await expect.poll(() => editor.isBusy).toBe(true);
  finish(phone.picture!);
  await adding;
  expect([editor.isBusy, editor.story.draft.picture]).toEqual([false, phone.picture]);
});

test('shows saved fields as the server has stored them, and keeps text typed in the meantime', async () => {
  await editor.load();
  editor.edit({ job: 'Pilot of *****', status: 'Busy' });
  const stored = { ...NOUR, S12: 'Pilot', S14: 'Free' };
  server.carryOut('profile_edit', { get: { profitems: [stored] } });
  const saving = editor.save();
  // Typed while the save is under way. edit creates a new object instead of changing the current
  // one, and after a save only entries equal to the saved values are discarded, so Oman stays.
  editor.edit({ country: 'Oman' });
  await saving;
  // The job was Poet before the save and is Pilot in the reloaded profile. Because these differ,
  // the server's value counts as new and wins over the typed text. Only a field that still has its
  // old value would be replaced by the saved one.
  expect(editor.profile).toMatchObject({ job: 'Pilot', status: 'Free', country: 'Oman' });
  expect(model.room.members.find(5)).toMatchObject({ statusText: 'Free' });
});

test('saving keeps changes made on other devices, except in the fields that were edited here', async () => {
  await editor.load();
  editor.edit({ status: 'Busy' });
  // Changes the server's data after the editor has loaded it. The save reloads first and so picks
  // up Pilot and Poems, while the edited status Busy takes precedence over Free.
  server.answers.get = { profitems: [{ ...NOUR, S12: 'Pilot', S13: 'Poems', S14: 'Free' }] };
  await editor.save();
  expect(sent()).toMatchObject({ prof_11: 'Pilot', prof_12: 'Poems', state: 'Busy' });
});

test('only sends fields that the server has sent or the user has edited', async () => {
  const { S12: _, ...withoutJob } = NOUR;
  // Three kinds of emptiness: S12 is missing, S10 is null and S13 is an empty string. The last two
  // count as known and are sent as empty strings; the missing one isn't sent, so the save can't
  // erase a value that the editor hasn't seen.
  server.answers.get = { profitems: [{ ...withoutJob, S10: null, S13: '' }] };
  await editor.load();
  expect([editor.knows('job'), editor.knows('about')]).toEqual([false, true]);
  editor.edit({ status: 'Busy' });
  await editor.save();
  expect(sent()).toMatchObject({ state: 'Busy', prof_08: 'Syria', prof_09: '', prof_12: '' });
  expect(sent()).not.toHaveProperty('prof_11');

  // If the server has a problem, it sends an empty reply, as if there were no profile.
  server.answers.get = '';
  await editor.save();
  // Still the one request from the first save: when the reload yields no profile, saving stops
  // before anything is sent.
  expect(server.requestsFor('profile_edit')).toHaveLength(1);

  // An incomplete reply doesn't remove fields that an earlier reply contained.
  server.answers.get = { profitems: [NOUR] };
  await editor.load();
  server.answers.get = { profitems: [withoutJob] };
  await editor.load();
  await editor.save();
  expect(sent()).toMatchObject({ prof_11: 'Poet' });
});

test.each([
  { 'getProfMobs.php': { profitems: [NOUR] } },
  { 'getProfMobs.php': { status: 'error' } },
])("saves nothing if the new API doesn't reply and the old one sends %j", async (older) => {
  // Replaces all answers, so the new API has none. Even a complete profile from the old API isn't
  // enough to allow a save then, because the new API might hold other values.
  server.answers = { ...older, profile_edit: DONE };
  await editor.load();
  editor.edit({ job: 'Pilot' });
  await editor.save();
  expect(sent()).toBeUndefined();
  // The typed job is still in the editor, so the user can try again.
  expect([editor.isLoaded, editor.profile.job]).toEqual([false, 'Pilot']);
});

test.each([
  [{ profitems: [] }],
  [{ status: 'ok' }],
  [''],
  [{ status: 'error', code: 'PROFILE_NOT_FOUND' }],
  [{ status: 'error' }, { profitems: [] }],
  [{ status: 'error' }, { status: 'error' }],
  [{ status: 'error', message: 'Not now' }],
] as const)(
  'if the server sends %j instead of a profile, saves only the edited fields',
  async (none, older?) => {
    Object.assign(server.answers, { get: none, 'getProfMobs.php': older ?? null });
    // The status has to change before the next editor is built, because a profile without server
    // data takes its status from the room's member.
    model.room.members.change(model.room.members.find(5)!, { statusText: 'Here' });
    editor = new ProfileEditor();
    await editor.load();
    expect(editor.profile.status).toBe('Here');
    editor.edit({ job: 'Pilot' });
    await editor.save();
    const { prof_11, state, back, prof_08 } = sent()!;
    // toEqual ignores properties that are undefined, so this proves that only the job was sent.
    // The status Here is visible in the editor but is neither known from the server nor edited, so
    // it is left out.
    expect({ prof_11, state, back, prof_08 }).toEqual({ prof_11: 'Pilot' });
    // The server keeps sending the same reply.
    await server.room.device.clock.advance(60_000);
    expect(editor.profile.job).toBe('Pilot');
  },
);

test.each(['', { status: 'error' }, { profitems: [{ S06: 'Nour' }] }] as const)(
  'if the new API sends %j, the fields from the old API are saved, too',
  async (get) => {
    // The third case is a profile that contains little more than a name. The fields it lacks are
    // filled in from the old API, and a field that neither of them sends, such as prof_09, stays
    // out of the request.
    Object.assign(server.answers, { get, 'getProfMobs.php': { profitems: [NOUR] } });
    await editor.load();
    editor.edit({ job: 'Pilot' });
    await editor.save();
    expect(sent()).toMatchObject({ prof_08: 'Syria', prof_11: 'Pilot', back: '7' });
    expect(sent()).not.toHaveProperty('prof_09');
  },
);

test('once a profile is loaded, all requests about it use the id that it contains', async () => {
  // This id differs from the user's id in the room, which is 5, so a request that used the wrong
  // one would be noticed.
  server.answers.get = { profitems: [{ ...NOUR, S17: '57' }] };
  Object.assign(server.answers, { moment_add: DONE, upload_avatar: { file: { url: 'a.jpg' } } });
  await editor.load();
  await editor.save();
  await editor.changeAvatar();
  await publish('moment', 'Hello');
  const actions = ['story_list', 'moment_list', 'profile_edit', 'upload_avatar', 'moment_add'];
  // Looks at the first request for each action. Even the first lists are requested with 57,
  // because load waits for the profile before it loads the posts.
  expect(actions.map((action) => server.requestsFor(action)[0]?.id)).toEqual(
    actions.map(() => '57'),
  );
});

test('uploading an avatar, a cover and a photo keeps unsaved text and the earlier uploads', async () => {
  await editor.load();
  editor.edit({ job: 'Pilot' });
  server.answers.upload_avatar = { file: { url: 'new.jpg' } };
  server.answers.upload_cover = { ...DONE, file: { path: 'cover.jpg' } };
  server.answers.upload_gallery_image = DONE;
  await editor.changeAvatar();
  await editor.changeCover();
  const { avatar, cover, job } = editor.profile;
  expect([avatar, cover]).toEqual([
    'https://api.test/users/new.jpg',
    'https://api.test/users/cover.jpg',
  ]);
  // A new cover also becomes the background in the room, although the server's profile still
  // contains background 7.
  expect(model.room.members.find(5)).toMatchObject({ avatarUrl: avatar, background: cover });
  expect(job).toBe('Pilot');
  await editor.addPhoto();
  expect(editor.profile.job).toBe('Pilot');
});

test('an uploaded background is also used as the cover, and removing the cover removes both', async () => {
  await editor.load();
  server.answers.upload_cover = { file: { path: 'cover.jpg' } };
  await editor.changeCover();
  editor.changeBackground('3');
  // Cover and background were the same picture, so choosing another background also clears the
  // cover. Otherwise the old picture would still be visible.
  expect(editor.profile).toMatchObject({ cover: '', background: '3' });
  // Uploading again has to cancel the pending removal of the cover left by the previous step;
  // otherwise the new cover would stay hidden behind it.
  await editor.changeCover();
  server.answers.get = { profitems: [{ ...NOUR, S15: '' }] };
  await editor.removeCover();
  expect(sent()).toMatchObject({ cover: '', back: '' });
  expect(model.room.members.find(5)).toMatchObject({ background: '' });
});

test('saves an uploaded background with the other fields while the server still sends the old one', async () => {
  await editor.load();
  server.answers.upload_cover = { file: { path: 'cover.jpg' } };
  const background = 'https://api.test/users/cover.jpg';
  await editor.changeCover();
  // The server has taken over the cover but still sends background 7. The editor therefore keeps
  // the uploaded address as an edit to be sent with the next save, without counting it as unsaved,
  // because the user was already told that the upload succeeded.
  server.answers.get = { profitems: [{ ...NOUR, S25: 'cover.jpg' }] };
  await server.room.device.clock.advance(9000);
  expect([editor.profile.background, editor.unsaved]).toEqual([background, null]);
  editor.edit({ job: 'Pilot' });
  await editor.save();
  expect(sent()).toMatchObject({ back: background, prof_11: 'Pilot' });

  await editor.changeCover();
  await server.room.device.clock.advance(9000);
  // The upload left the background among the edits. Removing the cover has to drop that edit as
  // well, or it would bring the picture back on top of the emptied value.
  await editor.removeCover();
  expect([editor.profile.background, sent()]).toMatchObject(['', { back: '', cover: '' }]);
});

test('a picture chosen during an upload is uploaded next', async () => {
  await editor.load();
  server.answers.upload_avatar = { file: { url: 'new.jpg' } };
  server.answers.upload_cover = { file: { url: 'cover.jpg' } };
  // Both calls start before either upload has finished. The second one has to wait for its turn
  // instead of being dropped.
  await Promise.all([editor.changeAvatar(), editor.changeCover()]);
  expect(editor.profile).toMatchObject({
    avatar: 'https://api.test/users/new.jpg',
    cover: 'https://api.test/users/cover.jpg',
  });
});

test("an upload succeeds if the reply contains a file, whatever the reply's status", async () => {
  await editor.load();
  server.answers.upload_avatar = { status: 'uploaded', file: { url: 'new.jpg' } };
  await editor.changeAvatar();
  expect(editor.profile.avatar).toBe('https://api.test/users/new.jpg');
});

test('an upload fails if the reply contains no file', async () => {
  await editor.load();
  const { avatar } = editor.profile;
  // The status says ok, but the file has no address, so the upload counts as failed and the avatar
  // stays as it was.
  server.answers.upload_avatar = { ...DONE, file: {} };
  await editor.changeAvatar();
  expect(editor.profile.avatar).toBe(avatar);
});

test('a story is published only once, and its draft is kept until that succeeds', async () => {
  const { story } = editor;
  story.write({ text: ' Sea ' });
  await story.publish();
  // A story needs a picture, so publishing text alone sends nothing.
  expect(server.requestsFor('story_add_with_file')).toEqual([]);
  await story.addPicture();
  await story.publish();
  expect(story.draft.picture).not.toBeNull();
  server.answers.story_add_with_file = DONE;
  await Promise.all([story.publish(), story.publish()]);
  // One caption is from the attempt that got no answer, the other from the two simultaneous calls,
  // of which only one sends a request. The spaces around the text are trimmed.
  expect(server.requestsFor('story_add_with_file').map(({ caption }) => caption)).toEqual([
    'Sea',
    'Sea',
  ]);
  expect(story.draft).toEqual({ text: '', picture: null });
});

/**
 * The photo, moment and story that exist before a change. New entries get id 8, so the two can be
 * told apart.
 */
const PHOTO = { P01: 'sea.jpg', P02: '1' };
const MOMENT = { id: '2', text: 'Good morning' };
const STORY = { id: '3', image_url: 'sun.jpg' };

/**
 * Each entry has a function that makes a change, the server's data after the change, and where the change is
 * visible.
 */
const CHANGES = [
  {
    action: 'moment_add',
    // publish is declared further down, which works because make is only called once the tests
    // run.
    make: () => publish('moment', 'Good morning'),
    after: { moment_list: { moments: [{ ...MOMENT, id: '8' }, MOMENT] } },
    // Reads the editor variable at the time of the call, so after a test has replaced the editor,
    // the same function checks the new one.
    shown: () => [editor.moment.posts.value.length, editor.moment.draft.text],
    expected: [2, ''],
  },
  {
    action: 'story_add_with_file',
    make: async () => {
      await editor.story.addPicture();
      await publish('story', 'One\nTwo');
    },
    // If there is a picture, the server returns the text with different line endings.
    after: { story_list: { stories: [{ ...STORY, id: '8', text: 'One\r\nTwo' }, STORY] } },
    shown: () => [editor.story.posts.value.length, editor.story.draft],
    expected: [2, { text: '', picture: null }],
  },
  {
    action: 'upload_gallery_image',
    make: () => editor.addPhoto(),
    after: { get: { profitems: [NOUR], profimages: [PHOTO, { P01: 'sky.jpg', P02: '8' }] } },
    shown: () => editor.photos.value.length,
    expected: 2,
  },
  {
    action: 'profile_edit',
    make: () => {
      // The space at the end is intended: the server stores Pilot without it, and the editor must
      // still recognize its edit as saved.
      editor.edit({ job: 'Pilot ', about: 'One\nTwo' });
      return editor.save();
    },
    after: { get: { profitems: [{ ...NOUR, S12: 'Pilot', S13: 'One↕↕↕Two' }] } },
    // The job is the typed text with its space while the server's data is old, and the server's
    // trimmed text later. Trimming makes one expected value fit both.
    shown: () => [editor.profile.job.trim(), editor.unsaved],
    expected: ['Pilot', null],
  },
  {
    action: 'upload_avatar',
    make: () => editor.changeAvatar(),
    after: { get: { profitems: [{ ...NOUR, S01: 'new.jpg' }] } },
    shown: () => model.room.members.find(5)?.avatarUrl,
    expected: 'https://api.test/users/new.jpg',
  },
  {
    action: 'upload_cover',
    make: () => editor.changeCover(),
    after: { get: { profitems: [{ ...NOUR, S25: 'new.jpg' }] } },
    // The room shows the cover in preference to the stored background, which is still 7 here.
    shown: () => model.room.members.find(5)?.background,
    expected: 'https://api.test/users/new.jpg',
  },
  {
    action: 'image_delete',
    make: () => editor.deletePhoto('1'),
    after: { get: { profitems: [NOUR], profimages: [] } },
    shown: () => editor.photos.value,
    expected: [],
  },
  {
    action: 'moment_delete',
    make: () => editor.moment.delete('2'),
    after: { moment_list: { moments: [] } },
    shown: () => editor.moment.posts.value,
    expected: [],
  },
] as const;

/**
 * Sets only the text, so a picture that was added to the draft before remains part of the post.
 */
const publish = (kind: 'moment' | 'story', text: string) => {
  editor[kind].write({ text });
  return editor[kind].publish();
};

async function loadAll(): Promise<void> {
  Object.assign(server.answers, {
    get: { profitems: [NOUR], profimages: [PHOTO] },
    moment_list: { moments: [MOMENT] },
    story_list: { stories: [STORY] },
  });
  await editor.load();
}

test.each(CHANGES)(
  'if the reply to $action is lost, checks in the reloaded data whether it succeeded',
  async ({ action, make, after, shown, expected }) => {
    await loadAll();
    // The change reaches the server but its reply doesn't, so only the reloaded data can show that
    // it succeeded.
    server.loseReply(action, after);
    await make();
    expect(shown()).toEqual(expected);
    expect(showFailure).not.toHaveBeenCalled();
  },
);

test.each(CHANGES)(
  'reports an unknown outcome if both the reply to $action and the reloaded data are missing',
  async ({ action, make, shown, expected }) => {
    await loadAll();
    // With no data to compare, the editor can tell neither success nor failure. It must not show
    // the change as done, and has to report this exactly once.
    server.loseReply(action, { get: null, moment_list: null, story_list: null });
    await make();
    expect(shown()).not.toEqual(expected);
    expect(showFailure).toHaveBeenCalledExactlyOnceWith(
      tr('profile_note'),
      tr('request_unanswered'),
    );
  },
);

test('if the reply to a new moment was lost, looks for exactly that moment before sending it again', async () => {
  await loadAll();
  const { moment } = editor;
  const momentsWith = (...moments: object[]) => ({ moments: [...moments, MOMENT] });
  const sent = () => server.requestsFor('moment_add').length;

  // Another device has published a different moment in the meantime.
  server.answers.moment_list = momentsWith({ id: '7', text: 'Hello' });
  await publish('moment', 'Good morning');
  // The older moment with id 2 has the same text, Good morning, but was there before the attempt,
  // so it isn't taken for the new one. The draft stays, and the two posts are the old one and the
  // other device's.
  expect([moment.draft.text, moment.posts.value.length, sent()]).toEqual(['Good morning', 2, 1]);
  server.answers.moment_list = null;
  await moment.publish();
  // Without a list the editor can't rule out that the first attempt succeeded, so it doesn't send
  // the moment again.
  expect([moment.draft.text, sent()]).toEqual(['Good morning', 1]);
  server.answers.moment_list = momentsWith({ ...MOMENT, id: '8' }, { id: '7', text: 'Hello' });
  // The moment is found even if the user has reloaded the list in the meantime.
  await moment.posts.load();
  await moment.publish();
  // The moment with id 8 is recognized as the result of the first attempt: the draft is cleared,
  // three posts are shown and the number of requests is still 1.
  expect([moment.draft.text, moment.posts.value.length, sent()]).toEqual(['', 3, 1]);

  // The user publishes the same text again on purpose.
  server.answers.moment_add = DONE;
  await publish('moment', 'Good morning');
  expect([moment.draft.text, sent()]).toEqual(['', 2]);
});

test('if the reply to a new moment was lost, its draft is cleared when the moment appears in the list', async () => {
  await loadAll();
  await publish('moment', 'Hello');
  expect(editor.moment.draft.text).toBe('Hello');
  server.answers.moment_list = { moments: [{ id: '8', text: 'Hello' }, MOMENT] };
  // Nobody reloads the list here; after a lost reply, it is loaded again as time passes.
  await server.room.device.clock.advance(3_000);
  expect(editor.moment.draft.text).toBe('');
  await publish('moment', 'Hello');
  expect(server.requestsFor('moment_add')).toHaveLength(2);
});

test('if the reply to a new moment was lost, the same text can be published again after another moment', async () => {
  await loadAll();
  const momentsWith = (...moments: object[]) => ({ moments: [...moments, MOMENT] });
  await publish('moment', 'Hello');
  server.answers.moment_add = DONE;
  await publish('moment', 'Bye');
  server.answers.moment_list = momentsWith({ id: '9', text: 'Bye' }, { id: '8', text: 'Hello' });
  await server.room.device.clock.advance(20_000);
  // Hello has turned up in the list by now, but another moment was published since that attempt.
  // This call is therefore a new wish and not a retry, which makes it the third request.
  await publish('moment', 'Hello');
  expect(server.requestsFor('moment_add').map(({ text }) => text)).toEqual([
    'Hello',
    'Bye',
    'Hello',
  ]);
});

test("a list that arrives late doesn't remove photos added in the meantime", async () => {
  const late: ((answer: JsonObject) => void)[] = [];
  // Keeps each request for the profile open until the test resolves it.
  const asLate = () => new Promise<JsonObject>((resolve) => late.push(resolve));
  Object.assign(server.answers, { get: asLate, upload_gallery_image: DONE });
  const opening = editor.load();
  // The first request must be waiting before the answer is replaced, or it would get the immediate
  // one.
  await expect.poll(() => late.length).toBe(1);
  server.answers.get = { profitems: [NOUR] };
  await editor.addPhoto();
  // This reply was requested before the upload and doesn't contain the photo, which must remain
  // visible all the same.
  late[0]!({ profitems: [NOUR] });
  await opening;
  expect(editor.photos.value).toHaveLength(1);
});

test.each(CHANGES)(
  'all screens show the result of $action, even while the server still sends the old data',
  async ({ action, make, after, shown, expected }) => {
    await loadAll();
    server.answers[action] = { ...DONE, file: { url: 'new.jpg' } };
    await make();
    expect(shown()).toEqual(expected);
    // A newly opened editor has to show the change as well, so what was saved can't be kept in the
    // first editor alone.
    editor = new ProfileEditor();
    await editor.load();
    expect(shown()).toEqual(expected);
    const oldAnswers = server.answers;
    // For four seconds every reload fails, which must not discard the change either. After that,
    // the new data is spread last and so replaces the old answers.
    server.answers = {};
    await server.room.device.clock.advance(4_000);
    server.answers = { ...oldAnswers, ...after };
    await server.room.device.clock.advance(4_000);
    expect(shown()).toEqual(expected);
    const { moment, story, photos } = editor;
    // By now the entries added locally must have been replaced by the server's own, which have ids
    // that later requests can use.
    expect([...moment.posts.value, ...story.posts.value, ...photos.value].every(hasServerId)).toBe(
      true,
    );
  },
);

test("all screens show the user's first moment, even while the server still says that there is none", async () => {
  Object.assign(server.answers, { moment_list: { status: 'error' }, moment_add: DONE });
  await editor.load();
  await publish('moment', 'Hello');
  const late = new ProfileEditor();
  await late.load();
  const shown = () => [editor, late].map(({ moment }) => moment.posts.value.map(({ id }) => id));
  expect(shown().map((ids) => ids.length)).toEqual([1, 1]);
  server.answers.moment_list = { moments: [{ ...MOMENT, text: 'Hello' }] };
  await server.room.device.clock.advance(3_000);
  // In both editors, the temporary entry has given way to the server's moment instead of being
  // shown next to it.
  expect(shown()).toEqual([['2'], ['2']]);
});

test('the next "Save" sends what the user sees, even if the server still sends the old data', async () => {
  await editor.load();
  editor.edit({ job: 'Pilot' });
  await editor.save();
  editor.edit({ status: 'Busy' });
  await editor.save();
  // The reload before the second save still returns Poet. Sending that would undo the first save,
  // so the saved value is kept on top of the old data for a while.
  expect(sent()).toMatchObject({ prof_11: 'Pilot', state: 'Busy' });
  // After a minute, the server's data is shown, whatever it contains.
  await server.room.device.clock.advance(64_000);
  expect(editor.profile.job).toBe('Poet');
});

test("if the reply to a save was lost, a newly opened editor doesn't restore the old values", async () => {
  await editor.load();
  editor.edit({ job: 'Pilot' });
  server.answers.profile_edit = null;
  await editor.save();
  editor = new ProfileEditor();
  await editor.load();
  expect(editor.profile.job).toBe('Poet');
  server.answers = { get: { profitems: [{ ...NOUR, S12: 'Pilot' }] }, profile_edit: DONE };
  await server.room.device.clock.advance(3_000);
  // The new editor has displayed Poet, but it didn't enter it. Poet must therefore not be
  // protected as a saved value, and the next save sends the server's Pilot.
  editor.edit({ status: 'Busy' });
  await editor.save();
  expect(sent()).toMatchObject({ prof_11: 'Pilot', state: 'Busy' });
});

test('shows two new photos even while the server sends only one of them', async () => {
  await loadAll();
  server.answers.upload_gallery_image = DONE;
  await editor.addPhoto();
  await editor.addPhoto();
  const countAfterReload = async (...ids: string[]) => {
    const profimages = ids.map((P02) => ({ ...PHOTO, P02 }));
    server.answers.get = { profitems: [NOUR], profimages };
    await server.room.device.clock.advance(4_000);
    return editor.photos.value.length;
  };
  // One old photo and two new ones make three. Photo 2 takes the place of one temporary entry
  // while the other stays; once photo 3 arrives, no temporary entry is left.
  expect(await countAfterReload('1', '2')).toBe(3);
  expect(await countAfterReload('1', '2', '3')).toBe(3);
  await editor.deletePhoto('3');
  server.answers.image_delete = DONE;
  await editor.deletePhoto('3');
  // The deleted photo mustn't return as a temporary entry just because the server's list has
  // become shorter.
  expect(await countAfterReload('1', '2')).toBe(2);
});

test("if the reply to an upload was lost, the photo isn't uploaded twice, even if it appears late", async () => {
  await loadAll();
  await editor.addPhoto();
  // It isn't awaited yet, because it may wait for the simulated clock, which only the test moves.
  // The picture is recognized by name and size, here sea.jpg and 7 bytes, so this counts as a
  // retry.
  const again = editor.addPhoto();
  await server.room.device.clock.advance(6_000);
  const profimages = [PHOTO, { ...PHOTO, P02: '9' }];
  server.answers.get = { profitems: [NOUR], profimages };
  await server.room.device.clock.advance(6_000);
  await again;
  expect([editor.photos.value.length, server.requestsFor('upload_gallery_image').length]).toEqual([
    2, 1,
  ]);
});

test('keeps text that is typed while a post is being published', async () => {
  await loadAll();
  server.answers.moment_add = DONE;
  const publishing = publish('moment', 'Hello');
  // Only a draft that still equals the published text may be cleared.
  editor.moment.write({ text: 'Hello again' });
  await publishing;
  expect(editor.moment.draft.text).toBe('Hello again');
});

test('deleting a moment or a photo that no longer exists succeeds', async () => {
  await loadAll();
  // The goal of a deletion is that the entry is gone, so an error saying that it doesn't exist
  // counts as success.
  server.answers.moment_delete = { status: 'error', code: 'POST_NOT_FOUND' };
  server.answers.image_delete = { status: 'error', code: 'PHOTO_NOT_FOUND' };
  await editor.moment.delete('2');
  await editor.deletePhoto('1');
  expect([editor.moment.posts.value, editor.photos.value]).toEqual([[], []]);
  expect(showFailure).not.toHaveBeenCalled();
});

test("the user's own moment appears only once, even if the server has changed its text", async () => {
  await loadAll();
  server.answers.moment_add = DONE;
  await publish('moment', 'Good ***');
  expect(editor.moment.posts.value).toHaveLength(2);
  server.answers.moment_list = { moments: [{ id: '8', text: 'Good' }, MOMENT] };
  await server.room.device.clock.advance(3_000);
  // The texts Good *** and Good don't match, so the new entry has to be identified by the fact
  // that it wasn't in the earlier list. Comparing texts alone would show three moments.
  expect(editor.moment.posts.value.map(({ text }) => text)).toEqual(['Good', 'Good morning']);
});

test.each([
  ['avatar', 'removeAvatar'],
  ['cover', 'removeCover'],
] as const)(
  'removes the %s immediately without saving other edits, but reports success only once the server confirms it',
  async (picture, remove) => {
    const stored = { ...NOUR, S01: 'me.jpg', S25: 'sea.jpg' };
    server.answers.get = { profitems: [stored] };
    await editor.load();
    const { [picture]: address } = editor.profile;
    editor.edit({ job: 'Pilot' });
    await editor[remove]();
    // Removing a picture saves just that change: the request contains the stored job Poet, while
    // the typed Pilot stays in the editor.
    expect(sent()).toMatchObject({ [picture]: '', prof_11: 'Poet' });
    // The server still sends the picture, but after 7 seconds that may be mere delay, so it stays
    // hidden and no message appears. After 11 seconds the delay no longer explains it: the picture
    // returns and a failure is reported.
    await server.room.device.clock.advance(7_000);
    expect(editor.profile).toMatchObject({ [picture]: '', job: 'Pilot' });
    for (const show of [showFailure, showNotice]) expect(show).not.toHaveBeenCalled();
    await server.room.device.clock.advance(4_000);
    expect(editor.profile[picture]).toBe(address);
    const note = tr('profile_note');
    expect(showFailure).toHaveBeenCalledExactlyOnceWith(note, tr('profile_picture_kept'));

    await editor[remove]();
    // The data changes only after the removal has been sent, so success is confirmed by the later
    // check. The single failure counted below is the one from the first attempt.
    server.answers.get = { profitems: [{ ...stored, S01: '', S25: '' }] };
    await server.room.device.clock.advance(9_000);
    expect(editor.profile[picture]).toBe('');
    expect(showFailure).toHaveBeenCalledOnce();
    expect(showNotice).toHaveBeenCalledExactlyOnceWith(note, tr(`profile_${picture}_removed`));
  },
);
