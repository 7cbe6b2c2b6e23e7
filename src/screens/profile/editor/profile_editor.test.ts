import { afterEach, beforeEach, expect, test } from 'vitest';
import { model } from '../../../model/model';
import { TestProfiles } from '../testing';
import { ProfileEditor } from './profile_editor';

const NOUR = { S06: 'Nour', S09: 'Syria', S12: 'Poet', S15: '7', S16: 'VIP_Gold', S17: '5' };
const DONE = { status: 'ok' };

let server: TestProfiles;
let editor: ProfileEditor;

beforeEach(async () => {
  server = new TestProfiles();
  await server.room.connect();
  server.answers = { get: { profitems: [NOUR] }, profile_edit: DONE };
  server.room.device.phone.picture = new File(['picture'], 'sea.jpg');
  editor = new ProfileEditor();
});

afterEach(() => server.room.disconnect());

const sent = () => server.of('profile_edit').at(-1);

test('what the user cleared and saved stays cleared, here and in the room', async () => {
  await editor.load();
  editor.edit({ background: '', job: '', about: 'One\nTwo', status: 'Busy' });
  server.answers.get = { status: 'error' };
  await editor.save();
  expect(sent()).toMatchObject({
    id: '5',
    pass: 'secret',
    prof_08: 'Syria',
    prof_11: '',
    prof_12: 'One↕↕↕Two',
    back: '',
  });
  expect(editor.profile).toMatchObject({ background: '', facts: { job: '', country: 'Syria' } });
  expect(model.room.members.find(5)).toMatchObject({ background: '', statusText: 'Busy' });
});

test('what is saved shows as the server keeps it, and what was typed meanwhile stays', async () => {
  await editor.load();
  editor.edit({ job: 'Pilot of *****', status: 'Busy' });
  server.answers.get = { profitems: [{ ...NOUR, S12: 'Pilot', S14: 'Free' }] };
  const saving = editor.save();
  editor.edit({ country: 'Oman' });
  await saving;
  expect(editor.profile.facts).toMatchObject({ job: 'Pilot', status: 'Free', country: 'Oman' });
  expect(model.room.members.find(5)).toMatchObject({ statusText: 'Free' });
});

test('only what was told or written is sent', async () => {
  const { S12: _, ...withoutJob } = NOUR;
  server.answers.get = { profitems: [{ ...withoutJob, S13: '' }] };
  await editor.load();
  expect([editor.knows('job'), editor.knows('about')]).toEqual([false, true]);
  editor.edit({ status: 'Busy' });
  await editor.save();
  expect(sent()).toMatchObject({ state: 'Busy', prof_08: 'Syria', prof_12: '' });
  expect(sent()).not.toHaveProperty('prof_11');

  // What one answer has told, a poorer one doesn't take away.
  server.answers.get = { profitems: [NOUR] };
  await editor.load();
  server.answers.get = { profitems: [withoutJob] };
  await editor.load();
  await editor.save();
  expect(sent()).toMatchObject({ prof_11: 'Poet' });
});

test.each([
  ['a failure', { get: { status: 'error' }, 'getProfMobs.php': { profitems: [] } }],
  ['no answer', { get: null, 'getProfMobs.php': { profitems: [NOUR] } }],
] as const)('%s never passes for a name without a profile', async (_, answers) => {
  Object.assign(server.answers, answers);
  await editor.load();
  editor.edit({ job: 'Pilot' });
  await editor.save();
  expect(sent()).toBeUndefined();
  expect([editor.isKnown, editor.profile.facts.job]).toEqual([false, 'Pilot']);
});

test.each([
  { profitems: [] },
  { status: 'ok' },
  '',
  { status: 'error', code: 'PROFILE_NOT_FOUND' },
] as const)('after %j a name gets its first profile', async (none) => {
  server.answers.get = none;
  await editor.load();
  editor.edit({ job: 'Pilot' });
  await editor.save();
  expect(sent()).toMatchObject({ prof_08: '', prof_11: 'Pilot' });
});

test('where only the older scripts know the profile, nothing is saved but what was written', async () => {
  Object.assign(server.answers, { get: '', 'getProfMobs.php': { profitems: [NOUR] } });
  await editor.load();
  editor.edit({ job: 'Pilot' });
  await editor.save();
  const written = Object.keys(sent() ?? {}).filter((name) =>
    /^(prof_|state|back|entry)/.test(name),
  );
  expect(written).toEqual(['prof_11']);
});

test('uploads leave typed text alone, and one does not undo the other', async () => {
  await editor.load();
  editor.edit({ job: 'Pilot' });
  server.answers.upload_avatar = { file: { url: 'new.jpg' } };
  server.answers.upload_cover = { ...DONE, file: { path: 'cover.jpg' } };
  server.answers.upload_gallery_image = DONE;
  await editor.changeAvatar();
  await editor.changeCover();
  const { avatar, cover, facts } = editor.profile;
  expect([avatar, cover]).toEqual([
    'https://api.test/users/new.jpg',
    'https://api.test/users/cover.jpg',
  ]);
  expect(model.room.members.find(5)).toMatchObject({ avatarUrl: avatar, background: cover });
  expect(facts.job).toBe('Pilot');
  await editor.addPhoto();
  expect(editor.profile.facts.job).toBe('Pilot');
});

test('an uploaded background is the cover too, and goes from both places', async () => {
  await editor.load();
  server.answers.upload_cover = { file: { path: 'cover.jpg' } };
  await editor.changeCover();
  editor.changeBackground('3');
  expect(editor.profile).toMatchObject({ cover: '', background: '3' });
  await editor.changeCover();
  editor.removeCover();
  server.answers.get = { profitems: [{ ...NOUR, S15: '' }] };
  await editor.save();
  expect(sent()).toMatchObject({ cover: '', back: '' });
  expect(model.room.members.find(5)).toMatchObject({ background: '' });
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
