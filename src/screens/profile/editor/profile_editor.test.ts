import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { hasServerId } from '../../../remote/optimistic_value';
import type { JsonObject } from '../../../text/lenient_json';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { TestProfiles } from '../testing';
import { ProfileEditor } from './profile_editor';

vi.mock('../../../ui/snack_bars');
vi.mock('../../../ui/confirm', () => ({ confirm: async () => true }));

const NOUR = { S06: 'Nour', S09: 'Syria', S12: 'Poet', S15: '7', S16: 'VIP_Gold', S17: '5' };
const DONE = { status: 'ok' };

let server: TestProfiles;
let editor: ProfileEditor;

beforeEach(async () => {
  vi.clearAllMocks();
  server = new TestProfiles();
  await server.room.connect();
  server.answers = { get: { profitems: [NOUR] }, profile_edit: DONE };
  server.room.device.phone.picture = new File(['picture'], 'sea.jpg');
  editor = new ProfileEditor();
});

afterEach(() => server.end());

const sent = () => server.of('profile_edit').at(-1);

test('what the user cleared and saved stays cleared, here and in the room', async () => {
  await editor.load();
  editor.edit({ background: '', job: '', about: 'One\nTwo', status: 'Busy' });
  server.carryOut('profile_edit', { get: { status: 'error' } });
  await editor.save();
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

test('the owner is named as the server of the room writes them', async () => {
  const name = '<b>Nour</b>';
  await server.room.receive('PRESENCE_STATE', { members: [{ nameId: 5, nickname: name }] });
  await editor.load();
  editor.edit({ status: 'Busy' });
  await editor.save();
  expect(sent()).toMatchObject({ view: name, nickname: name });
});

test('nothing is published until the picture for it is ready', async () => {
  const { phone } = server.room.device;
  let finish = (_: File) => {};
  phone.fitImage = () => new Promise((resolve) => (finish = resolve));
  const adding = editor.story.addPicture();
  await expect.poll(() => editor.isBusy).toBe(true);
  finish(phone.picture!);
  await adding;
  expect([editor.isBusy, editor.story.draft.picture]).toEqual([false, phone.picture]);
});

test('what is saved shows as the server keeps it, and what was typed meanwhile stays', async () => {
  await editor.load();
  editor.edit({ job: 'Pilot of *****', status: 'Busy' });
  const kept = { ...NOUR, S12: 'Pilot', S14: 'Free' };
  server.carryOut('profile_edit', { get: { profitems: [kept] } });
  const saving = editor.save();
  editor.edit({ country: 'Oman' });
  await saving;
  expect(editor.profile).toMatchObject({ job: 'Pilot', status: 'Free', country: 'Oman' });
  expect(model.room.members.find(5)).toMatchObject({ statusText: 'Free' });
});

test('what was changed elsewhere since stays, but for what is edited here', async () => {
  await editor.load();
  editor.edit({ status: 'Busy' });
  server.answers.get = { profitems: [{ ...NOUR, S12: 'Pilot', S13: 'Poems', S14: 'Free' }] };
  await editor.save();
  expect(sent()).toMatchObject({ prof_11: 'Pilot', prof_12: 'Poems', state: 'Busy' });
});

test('only what was told or written is sent', async () => {
  const { S12: _, ...withoutJob } = NOUR;
  server.answers.get = { profitems: [{ ...withoutJob, S10: null, S13: '' }] };
  await editor.load();
  expect([editor.knows('job'), editor.knows('about')]).toEqual([false, true]);
  editor.edit({ status: 'Busy' });
  await editor.save();
  expect(sent()).toMatchObject({ state: 'Busy', prof_08: 'Syria', prof_09: '', prof_12: '' });
  expect(sent()).not.toHaveProperty('prof_11');

  // A server in trouble says nothing, as if there were no profile.
  server.answers.get = '';
  await editor.save();
  expect(server.of('profile_edit')).toHaveLength(1);

  // What one answer has told, a poorer one doesn't take away.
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
])('without an answer of the newer way nothing is saved beside %j', async (older) => {
  server.answers = { ...older, profile_edit: DONE };
  await editor.load();
  editor.edit({ job: 'Pilot' });
  await editor.save();
  expect(sent()).toBeUndefined();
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
  'after %j a name gets a profile of what is written, and there may be one',
  async (none, older?) => {
    Object.assign(server.answers, { get: none, 'getProfMobs.php': older ?? null });
    model.room.members.change(model.room.members.find(5)!, { statusText: 'Here' });
    editor = new ProfileEditor();
    await editor.load();
    expect(editor.profile.status).toBe('Here');
    editor.edit({ job: 'Pilot' });
    await editor.save();
    const { prof_11, state, back, prof_08 } = sent()!;
    expect({ prof_11, state, back, prof_08 }).toEqual({ prof_11: 'Pilot' });
    // It goes on to say so.
    await server.room.device.clock.advance(60_000);
    expect(editor.profile.job).toBe('Pilot');
  },
);

test.each(['', { status: 'error' }, { profitems: [{ S06: 'Nour' }] }] as const)(
  'what only the older scripts tell beside %j is saved as well',
  async (get) => {
    Object.assign(server.answers, { get, 'getProfMobs.php': { profitems: [NOUR] } });
    await editor.load();
    editor.edit({ job: 'Pilot' });
    await editor.save();
    expect(sent()).toMatchObject({ prof_08: 'Syria', prof_11: 'Pilot', back: '7' });
    expect(sent()).not.toHaveProperty('prof_09');
  },
);

test('the id that the profile names counts from then on', async () => {
  server.answers.get = { profitems: [{ ...NOUR, S17: '57' }] };
  Object.assign(server.answers, { moment_add: DONE, upload_avatar: { file: { url: 'a.jpg' } } });
  await editor.load();
  await editor.save();
  await editor.changeAvatar();
  await publish('moment', 'Hello');
  const actions = ['story_list', 'moment_list', 'profile_edit', 'upload_avatar', 'moment_add'];
  expect(actions.map((action) => server.of(action)[0]?.id)).toEqual(actions.map(() => '57'));
});

test('uploads leave typed text alone, and one does not undo the other', async () => {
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
  expect(model.room.members.find(5)).toMatchObject({ avatarUrl: avatar, background: cover });
  expect(job).toBe('Pilot');
  await editor.addPhoto();
  expect(editor.profile.job).toBe('Pilot');
});

test('an uploaded background is the cover too, and goes from both places', async () => {
  await editor.load();
  server.answers.upload_cover = { file: { path: 'cover.jpg' } };
  await editor.changeCover();
  editor.changeBackground('3');
  expect(editor.profile).toMatchObject({ cover: '', background: '3' });
  await editor.changeCover();
  server.answers.get = { profitems: [{ ...NOUR, S15: '' }] };
  await editor.removeCover();
  expect(sent()).toMatchObject({ cover: '', back: '' });
  expect(model.room.members.find(5)).toMatchObject({ background: '' });
});

test('an uploaded background is saved with the rest, where the server still tells the old one', async () => {
  await editor.load();
  server.answers.upload_cover = { file: { path: 'cover.jpg' } };
  const background = 'https://api.test/users/cover.jpg';
  await editor.changeCover();
  server.answers.get = { profitems: [{ ...NOUR, S25: 'cover.jpg' }] };
  await server.room.device.clock.advance(9000);
  expect([editor.profile.background, editor.unsaved]).toEqual([background, null]);
  editor.edit({ job: 'Pilot' });
  await editor.save();
  expect(sent()).toMatchObject({ back: background, prof_11: 'Pilot' });

  await editor.changeCover();
  await server.room.device.clock.advance(9000);
  await editor.removeCover();
  expect([editor.profile.background, sent()]).toMatchObject(['', { back: '', cover: '' }]);
});

test('a picture that is picked while another one is on its way follows it', async () => {
  await editor.load();
  server.answers.upload_avatar = { file: { url: 'new.jpg' } };
  server.answers.upload_cover = { file: { url: 'cover.jpg' } };
  await Promise.all([editor.changeAvatar(), editor.changeCover()]);
  expect(editor.profile).toMatchObject({
    avatar: 'https://api.test/users/new.jpg',
    cover: 'https://api.test/users/cover.jpg',
  });
});

test('an upload whose answer names a file has worked, whatever its status is called', async () => {
  await editor.load();
  server.answers.upload_avatar = { status: 'uploaded', file: { url: 'new.jpg' } };
  await editor.changeAvatar();
  expect(editor.profile.avatar).toBe('https://api.test/users/new.jpg');
});

test('an upload whose answer names no file has failed', async () => {
  await editor.load();
  const { avatar } = editor.profile;
  server.answers.upload_avatar = { ...DONE, file: {} };
  await editor.changeAvatar();
  expect(editor.profile.avatar).toBe(avatar);
});

test('a story is published once, and its draft stays until then', async () => {
  const { story } = editor;
  story.write({ text: ' Sea ' });
  await story.publish();
  expect(server.of('story_add_with_file')).toEqual([]);
  await story.addPicture();
  await story.publish();
  expect(story.draft.picture).not.toBeNull();
  server.answers.story_add_with_file = DONE;
  await Promise.all([story.publish(), story.publish()]);
  expect(server.of('story_add_with_file').map(({ caption }) => caption)).toEqual(['Sea', 'Sea']);
  expect(story.draft).toEqual({ text: '', picture: null });
});

const PHOTO = { P01: 'sea.jpg', P02: '1' };
const MOMENT = { id: '2', text: 'Good morning' };
const STORY = { id: '3', image_url: 'sun.jpg' };

/** Each change: how it is made, what the server has after it, and where it shows. */
const CHANGES = [
  {
    action: 'moment_add',
    make: () => publish('moment', 'Good morning'),
    after: { moment_list: { moments: [{ ...MOMENT, id: '8' }, MOMENT] } },
    shown: () => [editor.moment.posts.value.length, editor.moment.draft.text],
    expected: [2, ''],
  },
  {
    action: 'story_add_with_file',
    make: async () => {
      await editor.story.addPicture();
      await publish('story', 'One\nTwo');
    },
    // Texts that come with a picture have other line ends.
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
      editor.edit({ job: 'Pilot ', about: 'One\nTwo' });
      return editor.save();
    },
    after: { get: { profitems: [{ ...NOUR, S12: 'Pilot', S13: 'One↕↕↕Two' }] } },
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
  'the answer to $action is lost: what the server has now counts',
  async ({ action, make, after, shown, expected }) => {
    await loadAll();
    server.lose(action, after);
    await make();
    expect(shown()).toEqual(expected);
    expect(showFailure).not.toHaveBeenCalled();
  },
);

test.each(CHANGES)(
  'nothing tells what became of $action: it may have been done or not',
  async ({ action, make, shown, expected }) => {
    await loadAll();
    server.lose(action, { get: null, moment_list: null, story_list: null });
    await make();
    expect(shown()).not.toEqual(expected);
    expect(showFailure).toHaveBeenCalledExactlyOnceWith(
      tr('profile_note'),
      tr('request_unanswered'),
    );
  },
);

test('what got no answer is looked for before it is sent again, and only the own new post counts', async () => {
  await loadAll();
  const { moment } = editor;
  const told = (...moments: object[]) => ({ moments: [...moments, MOMENT] });
  const sent = () => server.of('moment_add').length;

  // Another device has published meanwhile.
  server.answers.moment_list = told({ id: '7', text: 'Hello' });
  await publish('moment', 'Good morning');
  expect([moment.draft.text, moment.posts.value.length, sent()]).toEqual(['Good morning', 2, 1]);
  server.answers.moment_list = null;
  await moment.publish();
  expect([moment.draft.text, sent()]).toEqual(['Good morning', 1]);
  server.answers.moment_list = told({ ...MOMENT, id: '8' }, { id: '7', text: 'Hello' });
  // Also when the user has seen the list in between.
  await moment.posts.load();
  await moment.publish();
  expect([moment.draft.text, moment.posts.value.length, sent()]).toEqual(['', 3, 1]);

  // The same again on purpose.
  server.answers.moment_add = DONE;
  await publish('moment', 'Good morning');
  expect([moment.draft.text, sent()]).toEqual(['', 2]);
});

test('a draft whose answer was lost is gone once it stands in the list, and may be said again', async () => {
  await loadAll();
  await publish('moment', 'Hello');
  expect(editor.moment.draft.text).toBe('Hello');
  server.answers.moment_list = { moments: [{ id: '8', text: 'Hello' }, MOMENT] };
  await server.room.device.clock.advance(3_000);
  expect(editor.moment.draft.text).toBe('');
  await publish('moment', 'Hello');
  expect(server.of('moment_add')).toHaveLength(2);
});

test('what was lost and has come may be said again, once something else was said', async () => {
  await loadAll();
  const told = (...moments: object[]) => ({ moments: [...moments, MOMENT] });
  await publish('moment', 'Hello');
  server.answers.moment_add = DONE;
  await publish('moment', 'Bye');
  server.answers.moment_list = told({ id: '9', text: 'Bye' }, { id: '8', text: 'Hello' });
  await server.room.device.clock.advance(20_000);
  await publish('moment', 'Hello');
  expect(server.of('moment_add').map(({ text }) => text)).toEqual(['Hello', 'Bye', 'Hello']);
});

test('a list that comes late takes away nothing that has been added since', async () => {
  const late: ((answer: JsonObject) => void)[] = [];
  const asLate = () => new Promise<JsonObject>((resolve) => late.push(resolve));
  Object.assign(server.answers, { get: asLate, upload_gallery_image: DONE });
  const opening = editor.load();
  await expect.poll(() => late.length).toBe(1);
  server.answers.get = { profitems: [NOUR] };
  await editor.addPhoto();
  late[0]!({ profitems: [NOUR] });
  await opening;
  expect(editor.photos.value).toHaveLength(1);
});

test.each(CHANGES)(
  'the server tells $action late: it shows all the same, on other screens too',
  async ({ action, make, after, shown, expected }) => {
    await loadAll();
    server.answers[action] = { ...DONE, file: { url: 'new.jpg' } };
    await make();
    expect(shown()).toEqual(expected);
    editor = new ProfileEditor();
    await editor.load();
    expect(shown()).toEqual(expected);
    const told = server.answers;
    server.answers = {};
    await server.room.device.clock.advance(4_000);
    server.answers = { ...told, ...after };
    await server.room.device.clock.advance(4_000);
    expect(shown()).toEqual(expected);
    const { moment, story, photos } = editor;
    expect([...moment.posts.value, ...story.posts.value, ...photos.value].every(hasServerId)).toBe(
      true,
    );
  },
);

test('a first moment shows, on other screens too, while the server still says that there is none', async () => {
  Object.assign(server.answers, { moment_list: { status: 'error' }, moment_add: DONE });
  await editor.load();
  await publish('moment', 'Hello');
  const late = new ProfileEditor();
  await late.load();
  const shown = () => [editor, late].map(({ moment }) => moment.posts.value.map(({ id }) => id));
  expect(shown().map((ids) => ids.length)).toEqual([1, 1]);
  server.answers.moment_list = { moments: [{ ...MOMENT, text: 'Hello' }] };
  await server.room.device.clock.advance(3_000);
  expect(shown()).toEqual([['2'], ['2']]);
});

test('the next "Save" sends what the user sees, though the server still tells the old', async () => {
  await editor.load();
  editor.edit({ job: 'Pilot' });
  await editor.save();
  editor.edit({ status: 'Busy' });
  await editor.save();
  expect(sent()).toMatchObject({ prof_11: 'Pilot', state: 'Busy' });
  // What it tells after a minute is how it is.
  await server.room.device.clock.advance(64_000);
  expect(editor.profile.job).toBe('Poet');
});

test('an editor that is opened after a lost save never puts the old back', async () => {
  await editor.load();
  editor.edit({ job: 'Pilot' });
  server.answers.profile_edit = null;
  await editor.save();
  editor = new ProfileEditor();
  await editor.load();
  expect(editor.profile.job).toBe('Poet');
  server.answers = { get: { profitems: [{ ...NOUR, S12: 'Pilot' }] }, profile_edit: DONE };
  await server.room.device.clock.advance(3_000);
  editor.edit({ status: 'Busy' });
  await editor.save();
  expect(sent()).toMatchObject({ prof_11: 'Pilot', state: 'Busy' });
});

test('of two new photos, the server may tell one before the other', async () => {
  await loadAll();
  server.answers.upload_gallery_image = DONE;
  await editor.addPhoto();
  await editor.addPhoto();
  const tell = async (...ids: string[]) => {
    const profimages = ids.map((P02) => ({ ...PHOTO, P02 }));
    server.answers.get = { profitems: [NOUR], profimages };
    await server.room.device.clock.advance(4_000);
    return editor.photos.value.length;
  };
  expect(await tell('1', '2')).toBe(3);
  expect(await tell('1', '2', '3')).toBe(3);
  await editor.deletePhoto('3');
  server.answers.image_delete = DONE;
  await editor.deletePhoto('3');
  expect(await tell('1', '2')).toBe(2);
});

test('a photo whose answer is lost is added once, be it told late', async () => {
  await loadAll();
  await editor.addPhoto();
  const again = editor.addPhoto();
  await server.room.device.clock.advance(6_000);
  const profimages = [PHOTO, { ...PHOTO, P02: '9' }];
  server.answers.get = { profitems: [NOUR], profimages };
  await server.room.device.clock.advance(6_000);
  await again;
  expect([editor.photos.value.length, server.of('upload_gallery_image').length]).toEqual([2, 1]);
});

test('what is written while a post is on its way stays', async () => {
  await loadAll();
  server.answers.moment_add = DONE;
  const publishing = publish('moment', 'Hello');
  editor.moment.write({ text: 'Hello again' });
  await publishing;
  expect(editor.moment.draft.text).toBe('Hello again');
});

test('what is gone already is deleted', async () => {
  await loadAll();
  server.answers.moment_delete = { status: 'error', code: 'POST_NOT_FOUND' };
  server.answers.image_delete = { status: 'error', code: 'PHOTO_NOT_FOUND' };
  await editor.moment.delete('2');
  await editor.deletePhoto('1');
  expect([editor.moment.posts.value, editor.photos.value]).toEqual([[], []]);
  expect(showFailure).not.toHaveBeenCalled();
});

test('an own moment stands there once, also where the server has changed its text', async () => {
  await loadAll();
  server.answers.moment_add = DONE;
  await publish('moment', 'Good ***');
  expect(editor.moment.posts.value).toHaveLength(2);
  server.answers.moment_list = { moments: [{ id: '8', text: 'Good' }, MOMENT] };
  await server.room.device.clock.advance(3_000);
  expect(editor.moment.posts.value.map(({ text }) => text)).toEqual(['Good', 'Good morning']);
});

test.each([
  ['avatar', 'removeAvatar'],
  ['cover', 'removeCover'],
] as const)(
  'the %s goes at once and alone, which is said once others see it no more',
  async (picture, remove) => {
    const kept = { ...NOUR, S01: 'me.jpg', S25: 'sea.jpg' };
    server.answers.get = { profitems: [kept] };
    await editor.load();
    const { [picture]: address } = editor.profile;
    editor.edit({ job: 'Pilot' });
    await editor[remove]();
    expect(sent()).toMatchObject({ [picture]: '', prof_11: 'Poet' });
    await server.room.device.clock.advance(7_000);
    expect(editor.profile).toMatchObject({ [picture]: '', job: 'Pilot' });
    for (const tell of [showFailure, showNotice]) expect(tell).not.toHaveBeenCalled();
    await server.room.device.clock.advance(4_000);
    expect(editor.profile[picture]).toBe(address);
    const note = tr('profile_note');
    expect(showFailure).toHaveBeenCalledExactlyOnceWith(note, tr('profile_picture_kept'));

    await editor[remove]();
    server.answers.get = { profitems: [{ ...kept, S01: '', S25: '' }] };
    await server.room.device.clock.advance(9_000);
    expect(editor.profile[picture]).toBe('');
    expect(showFailure).toHaveBeenCalledOnce();
    expect(showNotice).toHaveBeenCalledExactlyOnceWith(note, tr(`profile_${picture}_removed`));
  },
);
