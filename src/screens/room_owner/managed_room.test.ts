import { beforeEach, expect, test } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { type HttpReply, NetworkFailure } from '../../platform/network';
import { usePlatform } from '../../platform/platform';
import { account } from '../account/account';
import { RoomSettingsEditor } from '../administration/settings/room_settings_editor';
import { ManagedRoom } from './managed_room';

let room: ManagedRoom;
let sent: unknown[];
let answerChange: () => HttpReply;

beforeEach(async () => {
  const device = fakePlatform();
  usePlatform(device);
  sent = [];
  answerChange = () => reply({ ok: true });
  const settings = { talk_setting: '4', talk_1: '60', titel_2: 'Hello', style_mob: '#112233' };
  device.network.onHttp = ({ method, url, body }) => {
    if (url.endsWith('/me')) return reply({ ok: true, data: { id: 1 } });
    if (method === 'GET') return reply({ ok: true, data: { room: { settings } } });
    sent.push([url.replace('https://api.test/v1/cp', ''), JSON.parse(String(body))]);
    return answerChange();
  };
  await account.signIn('T1');
  room = new ManagedRoom({ id: 'x/1', title: 'Room' });
  await room.refresh();
});

test('a section of settings sends only what has changed, one by one', async () => {
  const editor = new RoomSettingsEditor(room);
  expect(editor.values).toMatchObject({ talkPolicy: 'fourSeats', guestTalkSeconds: 60 });
  editor.change({ color: '#445566' });
  await editor.save('style_mob', ['color', 'welcomeText']);
  expect(sent).toEqual([
    ['/rooms/x%2F1/settings', { style_mob: '#445566' }],
    ['/rooms/x%2F1/settings', { style_room: '#445566' }],
  ]);
});

test.each([
  [() => reply({ ok: false, error: 'BAN_NOT_FOUND' }), 'The ban no longer exists.'],
  [() => reply({ ok: false, error: 'ban_not_found' }), 'ban_not_found'],
  [() => reply({ ok: 'true' }), 'Action failed'],
])('a refusal is told in words where there are any', async (answer, words) => {
  answerChange = answer;
  const outcome = await room.send('postJson', '/bans/unban', {});
  expect(outcome).toMatchObject({ status: 'refused', reason: expect.stringContaining(words) });
});

test('a change without an answer is read anew, since it may have been made', async () => {
  answerChange = () => {
    throw new NetworkFailure('reset', '');
  };
  const { revision } = room;
  expect(await room.send('postJson', '/moderate', {})).toEqual({ status: 'unanswered' });
  expect(room.revision).toBeGreaterThan(revision);
});
