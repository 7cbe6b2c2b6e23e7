/*
 * Drives a RoomSettingsEditor against a TestRoom whose server answers are scripted by request
 * name. Tests check both directions: which values the editor shows for a reply, and which patch a
 * save sends. The variable `stored` plays the server's memory: an update merges its patch into it
 * and a reload returns a copy, unless a test replaces one of these answers. Editor and room share
 * the global model, so applyRoomSettings can bring in settings without a reload by the editor, and
 * a second editor sees what the first one has saved.
 */
import { beforeEach, expect, test } from 'vitest';
import { model } from '../../../model/model';
import { applyRoomSettings } from '../../../session/room/room_settings';
import { TestRoom } from '../../../session/testing';
import { RoomSettingsEditor } from './room_settings_editor';

let room: TestRoom;
let editor: RoomSettingsEditor;
let stored: Record<string, string>;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
  // The codes for `talk_setting` in these tests are '0' everybody, '1' members, '2' admins, '3'
  // nobody and '4' fourSeats.
  stored = { talk_setting: '0', room_look_set: '2' };
  applyRoomSettings(stored);
  editor = new RoomSettingsEditor();
  room.server.answers.ROOM_SETTINGS_UPDATE = ({ data }) => {
    // Merging leaves keys that the patch doesn't mention as they were, so a test can tell which
    // settings a save has really touched.
    Object.assign(stored, data?.patch);
    return ['ROOM_SETTINGS_UPDATE_OK', {}];
  };
  // Reads the variable at the time of the request, so a test that assigns a new object to `stored`
  // changes later replies too.
  room.server.answers.ROOM_SETTINGS_GET = () => ['ROOM_SETTINGS_STATE', { room: { ...stored } }];
});

test("doesn't save settings that the server has never sent", async () => {
  model.resetRoom();
  model.room.number = '7';
  // A welcome text on its own doesn't count as having read the settings, so the editor must still
  // report that nothing is loaded.
  applyRoomSettings({ titel_2: 'Hello' });
  expect(editor.isLoaded).toBe(false);
  room.server.answers.ROOM_SETTINGS_GET = () => ['ERR', { message: 'No' }];
  expect(await editor.read()).toBe(false);
  expect([editor.failure, editor.isLoaded]).toEqual(['No', false]);

  stored = { talk_setting: '2' };
  room.server.answers.ROOM_SETTINGS_GET = () => ['ROOM_SETTINGS_STATE', { room: { ...stored } }];
  expect(await editor.read()).toBe(true);
  const times = ['talkPolicy', 'guestTalkSeconds', 'memberTalkSeconds'] as const;
  // The guests' time was neither sent nor chosen, so it has to be absent from the patch instead of
  // being sent with a default. The talk policy is unchanged but known, so it is sent along.
  editor.change({ memberTalkSeconds: 60 });
  await editor.save('voice', times);
  // The default `{}` lets the comparison fail with an undefined patch if no request was sent,
  // instead of an error in the destructuring.
  const [{ patch } = {}] = room.server.dataOf('ROOM_SETTINGS_UPDATE') as { patch?: object }[];
  expect(patch).toEqual({ talk_setting: '2', talk_2: '60' });
});

test('a setting for which the server sends no value is saved only once the user has chosen a value', async () => {
  // A blank string and the text 'null' both count as no value, so neither setting of the private
  // section is known after the reload.
  stored = { private_set: ' ', alertset: 'null', sml_2: '0' };
  model.resetRoom();
  // The rank is set because `unsaved` is null for a user who may not change settings, which would
  // hide the changes checked below.
  Object.assign(model.room, { number: '7', ownRank: 10 });
  expect(await editor.read()).toBe(true);
  const sections = {
    private: ['privatePolicy', 'warningsBlocked'],
    emoticons: ['smilesAllowed', 'smileGroupsAllowed'],
  } as const;
  expect([editor.known.privatePolicy, editor.canSave(sections.private)]).toEqual([
    undefined,
    false,
  ]);
  // A chosen value counts as unsaved even if it is the default.
  editor.change({ privatePolicy: 'everybody', smilesAllowed: true });
  expect(editor.unsaved).toEqual({ privatePolicy: 'everybody', smilesAllowed: true });
  for (const kind of ['private', 'emoticons'] as const) await editor.save(kind, sections[kind]);
  const patches = room.server.dataOf('ROOM_SETTINGS_UPDATE').map((data) => data?.patch);
  // The first patch has no `alertset`, as that setting still has no value. The second combines the
  // chosen switch with the smile groups that the server did send.
  expect(patches).toEqual([{ private_set: '0' }, { sml_allow: '1', sml_2: '0' }]);
});

test('a saved setting that the server returns as null keeps its value', async () => {
  const before = {
    titel_2: 'Hello',
    room_look_msg: 'Wait',
    url_setting: 'a.png',
    private_set: '3',
  };
  // Builds a reply with the same four keys, all null, which is used both for the update and for
  // the reload.
  const nulls = Object.fromEntries(Object.keys(before).map((key) => [key, null]));
  applyRoomSettings(before);
  room.server.answers.ROOM_SETTINGS_UPDATE = () => ['ROOM_SETTINGS_UPDATE_OK', { room: nulls }];
  room.server.answers.ROOM_SETTINGS_GET = () => ['ROOM_SETTINGS_STATE', { room: nulls }];
  const chosen = {
    welcomeText: '',
    lockMessage: '',
    externalImageUrl: '',
    privatePolicy: 'everybody',
  } as const;
  editor.change(chosen);
  await editor.save('all', Object.keys(chosen) as (keyof typeof chosen)[]);
  // The wait is longer than the 10 seconds after which, in a later test, a reloaded old value wins
  // over a saved one. The empty texts must therefore survive the nulls without that protection.
  await room.device.clock.advance(20_000);
  await editor.read();
  // With no unsaved changes left, the editor's values come from the room model, so this also
  // proves that '' was stored as a real value.
  expect(editor).toMatchObject({ values: chosen, unsaved: null });
  expect(model.room.settings).toMatchObject(chosen);
});

test("if the server's reply contains several values for a setting, saves the innermost one", async () => {
  // The inner value wins if it is usable: the camera goes from '1' over '2' to '3', and the
  // guests' time from '30' to '90'. The members' time stays '60', because 'open' is not a number.
  const legacy = { cam_set1: '2', talk_1: '90', override: { cam_set1: '3', talk_2: 'open' } };
  stored = { cam_set1: '1', talk_1: '30', talk_2: '60', style_mob: '#FF1E88E5' };
  room.server.answers.ROOM_SETTINGS_GET = () => ['ROOM_SETTINGS_STATE', { room: stored, legacy }];
  applyRoomSettings({ talk_2: '60' });
  await editor.read();
  // The room uses the value outside `legacy`.
  expect(model.room.settings.cameraPolicy).toBe('members');
  // Nothing was changed here, yet the patch is complete: known settings of a section are sent even
  // if the user hasn't touched them.
  await editor.save('all', ['cameraPolicy', 'guestTalkSeconds', 'memberTalkSeconds', 'color']);
  const [{ patch } = {}] = room.server.dataOf('ROOM_SETTINGS_UPDATE') as { patch?: object }[];
  // The stored color has eight digits. Its leading FF is dropped, the rest becomes lower case, and
  // the result is written under three keys.
  const style = '#1e88e5';
  expect(patch).toEqual({
    ...{ cam_set1: '3', talk_1: '90', talk_2: '60' },
    ...{ style_mob: style, style_room: style, color_1: style },
  });
});

test("keeps a change that the server has confirmed, even if the settings can't be reloaded", async () => {
  room.server.answers.ROOM_SETTINGS_GET = () => ['ERR', { message: 'No' }];
  editor.change({ talkPolicy: 'admins' });
  await editor.save('voice', ['talkPolicy']);
  // A successful save removes the change from the editor, so this value then has to come from the
  // room model and not from the user's input.
  expect(editor.values.talkPolicy).toBe('admins');
});

test('keeps a saved value while the server still sends the old one, until somebody else changes it', async () => {
  room.server.answers.ROOM_SETTINGS_GET = () => [
    'ROOM_SETTINGS_STATE',
    { room: { talk_setting: '0' } },
  ];
  editor.change({ talkPolicy: 'admins' });
  await editor.save('voice', ['talkPolicy']);
  await editor.read();
  expect(editor.values.talkPolicy).toBe('admins');
  // Unlike the reloaded '0', a pushed '1' replaces the saved value at once. The reload right after
  // it still returns '0' and must not undo the push.
  room.server.push('ROOM_SETTINGS_UPDATED', { room: { talk_setting: '1' } });
  await editor.read();
  expect(editor.values.talkPolicy).toBe('members');
  // After ten seconds the reloaded '0' is accepted as the current value, although the reply itself
  // hasn't changed.
  await room.device.clock.advance(10_000);
  await editor.read();
  expect(editor.values.talkPolicy).toBe('everybody');
});

test("saving a new room color doesn't change the HTML in the welcome text", async () => {
  applyRoomSettings({ titel_2: '<b>Hello</b><br>poets', style_mob: '#3949AB' });
  editor.change({ color: '#43A047' });
  // The welcome text is saved along with the color but wasn't typed here, so it must go back
  // unescaped. Escaping it would turn `<b>` into `&lt;b&gt;`, as happens to typed text.
  await editor.save('style_mob', ['welcomeText', 'color']);
  expect(stored).toMatchObject({ titel_2: '<b>Hello</b><br>poets', style_mob: '#43a047' });
});

test.each([
  ['legacy', { titel_2: '', title_2: ' ' }],
  ['override', { override: { titel_2: '', title_2: null } }],
])(
  'a blank text in the "%s" part of the reply doesn\'t replace the welcome text',
  async (_where, legacy) => {
    // Inner values normally win when saving. Empty, blank and null texts are the exception, or
    // saving a color would erase the greeting.
    applyRoomSettings({ titel_2: 'Hello', title_2: 'Hello', legacy });
    expect(editor.values.welcomeText).toBe('Hello');
    editor.change({ color: '#43A047' });
    await editor.save('style_mob', ['welcomeText', 'color']);
    expect(stored).toMatchObject({ titel_2: 'Hello', style_mob: '#43a047' });
  },
);

test('text settings with special characters are loaded exactly as they were typed', async () => {
  const texts = {
    welcomeText: 'I <3 you\n\nR&B <b>%NAME%</b>',
    lockMessage: 'Wait <3\nplease & smile',
    description: 'a < b "c"',
    externalImageUrl: 'https://a.example/b?width=2&height=1',
  };
  editor.change(texts);
  await editor.save('style_mob', ['welcomeText', 'color']);
  await editor.save('advanced', ['lockMessage', 'description', 'externalImageUrl']);
  // A typed `<` or `>` is escaped, a single `&` stays, and a line break becomes three arrows, so
  // the two breaks here give six.
  expect(stored.titel_2).toBe('I &lt;3 you↕↕↕↕↕↕R&B &lt;b&gt;%NAME%&lt;/b&gt;');
  // The room directory uses the URL as it is stored.
  expect(stored.url_setting).toBe(texts.externalImageUrl);
  // A new editor has no changes of its own, so its values show what decoding the stored texts
  // yields.
  expect(new RoomSettingsEditor().values).toMatchObject(texts);
});

test('the user can clear a text setting', async () => {
  applyRoomSettings({
    titel_2: 'Hello',
    disable_user1: 'Poems',
    url_setting: 'https://a.example/b',
  });
  // An empty string is a chosen value, unlike undefined, and therefore has to be part of the
  // patch.
  const none = { welcomeText: '', description: '', externalImageUrl: '' };
  editor.change(none);
  await editor.save('style_mob', ['welcomeText', 'color']);
  await editor.save('advanced', ['description', 'externalImageUrl']);
  expect(new RoomSettingsEditor().values).toMatchObject(none);
});

test('saving a section keeps unsaved changes in other sections, even if another admin has changed these', async () => {
  editor.change({ talkPolicy: 'fourSeats', cameraPolicy: 'nobody' });
  await editor.save('voice', ['talkPolicy']);
  expect(room.server.dataOf('ROOM_SETTINGS_UPDATE')[0]).toMatchObject({
    kind: 'voice',
    patch: { talk_setting: '4' },
  });
  // The three fields differ on purpose: the saved talk policy follows the other admin, the unsaved
  // camera policy stays 'nobody', and the untouched private policy takes the new value.
  applyRoomSettings({ talk_setting: '2', cam_set1: '1', private_set: '3' });
  expect(editor.values).toMatchObject({
    talkPolicy: 'admins',
    cameraPolicy: 'nobody',
    privatePolicy: 'nobody',
  });
});

test("a user who has lost the right to change settings isn't asked about unsaved changes", () => {
  editor.change({ talkPolicy: 'nobody' });
  // Losing the rank hides the changes without deleting them, so they are reported again once the
  // rank is back at 10.
  const isAsked = [10, 1, 10].map((rank) => {
    model.room.ownRank = rank;
    return editor.unsaved !== null;
  });
  expect(isAsked).toEqual([true, false, true]);
});

test("applies the settings in the reply to a change, even if they can't be reloaded", async () => {
  room.server.answers.ROOM_SETTINGS_UPDATE = ({ data }) => [
    'ROOM_SETTINGS_UPDATE_OK',
    { room: data?.patch },
  ];
  room.server.answers.ROOM_SETTINGS_GET = () => ['ERR', { message: 'No' }];
  editor.change({ talkPolicy: 'admins' });
  await editor.save('voice', ['talkPolicy']);
  expect(model.room.settings.talkPolicy).toBe('admins');
  // A single reload request in all shows that the refused one isn't repeated.
  expect(room.server.dataOf('ROOM_SETTINGS_GET')).toHaveLength(1);
});

test.each([
  ['done', { talk_setting: '3' }],
  ['unanswered', { talk_setting: '2' }],
])(
  'if the reply is lost, checks in the reloaded settings whether the change was made: %s',
  async (status, settings) => {
    // Null stands for a request that gets no reply.
    room.server.answers.ROOM_SETTINGS_UPDATE = () => null;
    room.server.answers.ROOM_SETTINGS_GET = () => ['ROOM_SETTINGS_STATE', { room: settings }];
    editor.change({ talkPolicy: 'nobody' });
    // The promise isn't awaited yet, because it can't settle until the test clock has moved past
    // the time allowed for a reply.
    const saving = editor.save('voice', ['talkPolicy']);
    await room.device.clock.advance(12_000);
    // The change is sent as '3'. If the reloaded settings also say '3', it counts as done; with
    // '2' the outcome stays unanswered.
    expect(await saving).toMatchObject({ status });
  },
);

test("if the server rejects a new color, the form keeps it, but the room doesn't use it", async () => {
  room.server.answers.ROOM_SETTINGS_UPDATE = () => ['ERR', { message: 'No' }];
  editor.change({ color: '#E53935' });
  const outcome = await editor.save('style_mob', ['welcomeText', 'color']);
  expect(outcome).toMatchObject({ status: 'refused', reason: 'No' });
  // After a refusal the change stays in the editor, exactly as typed, so the user can try again.
  expect(editor).toMatchObject({ values: { color: '#E53935' } });
  expect(model.roomColor).not.toBe('#E53935');
});
