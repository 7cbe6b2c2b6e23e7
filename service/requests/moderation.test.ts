/*
 * Tests mutes, camera bans, kicks and bans with clients that enter a running service under
 * different names, devices and addresses. Most steps are ordinary requests, followed by a check of
 * what the affected members can still do or which pushes they get. Where a test needs a state that
 * would take many requests, it reaches into the room directly. Restrictions are made to expire by
 * a `tick` with a later time. Several tests use the same room number, so clients that stay
 * connected could disturb a later test.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';

let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

test('a mute or a camera ban applies to all names on the device, except those of moderators', async () => {
  const room = '4003';
  const enter = (name: string, device: string, namePassword = '') =>
    TestClient.enter(service, name, room, { namePassword }, device);
  const admin = await TestClient.enterAs('admin', service, room);
  const troll = await enter('Troll', 'loud phone');
  const sameDevice = await enter('Ghost', 'loud phone');
  const dalia = await enter('Dalia', 'loud phone', 'master');
  const { mic, members } = service.state.rooms.get(room)!;
  const onAirMembers = [sameDevice, dalia].map(({ nameId }) => members.get(nameId)!);
  for (const member of onAirMembers) {
    // This puts both on the mic together, which a request for the mic wouldn't do: the second
    // would have to wait.
    mic.share(member);
    member.isCameraOn = true;
  }
  await admin.nextPush('MIC_STATE', ({ holders }) => holders.length === 2);
  // While the two joined the mic one by one, there may have been a push with a single holder. It
  // must not satisfy the wait below.
  admin.messages.length = 0;
  for (const action of ['mute', 'camera_disable']) {
    // The target is Troll, who is not on the mic, so whatever happens to the other two comes from
    // the shared device.
    await admin.request('ROOM_MOD', { action, targetNameId: troll.nameId, durationSec: 60 });
  }
  await admin.nextPush('MIC_STATE', ({ holders }) => holders.length === 1);
  // Ghost loses the mic and the camera. Dalia, who entered as a master, keeps both.
  expect(onAirMembers.map((member) => [mic.holds(member), member.isCameraOn])).toEqual([
    [false, false],
    [true, true],
  ]);
  // Troll has to leave so that the same name can enter from another phone below.
  await troll.request('ROOM_LEAVE');
  // Names that enter only after the mute are affected as well, whether they are guests or have a
  // password.
  const stopped = [await enter('Angel', 'loud phone'), await enter('نورة', 'loud phone', 'member')];
  // The second of these has the name that was muted, but another device, so the mute doesn't
  // follow the name.
  const free = [dalia, await enter('Troll', 'another phone')];
  const replies = [...stopped, ...free].map((client) =>
    client.request('CHAT_SEND', { text: 'hi' }),
  );
  expect((await Promise.all(replies)).map(({ op }) => op)).toEqual([
    ...['ERR', 'ERR'],
    ...['CHAT_SEND_OK', 'CHAT_SEND_OK'],
  ]);
  await stopped[0]!.request('ROOM_LEAVE');
  // The request names only one of the muted names, but lifts the mute for the whole device.
  await admin.request('ROOM_MOD', { action: 'unmute', targetNameId: stopped[1]!.nameId });
  const freed = await enter('Angel', 'loud phone');
  expect((await freed.request('CHAT_SEND', { text: 'hi' })).op).toBe('CHAT_SEND_OK');
  const camera = { action: 'camera_on', value: true };
  // Lifting the mute has ended the camera ban, too, although it was a separate action.
  expect((await freed.request('ROOM_SELF_STATE', camera)).op).toBe('ROOM_SELF_STATE_OK');
  const all = [admin, troll, sameDevice, ...stopped, ...free, freed];
  await Promise.all(all.map((client) => client.disconnect()));
});

test('a muted guest to whom a moderator gives the mic can speak until they are muted again', async () => {
  const room = '4003';
  const admin = await TestClient.enterAs('admin', service, room);
  const [given, other] = [
    await TestClient.enter(service, 'Given', room),
    await TestClient.enter(service, 'Other', room),
  ];
  const act = (action: string, { nameId }: TestClient) =>
    admin.request('ROOM_MOD', { action, targetNameId: nameId, durationSec: 60 });
  // Waits until the presence list shows the guest as muted in the chat, and muted or not in audio
  // as given. The chat stays muted throughout.
  const waitForMuteAudio = (muteAudio: boolean) =>
    admin.nextPush('PRESENCE_STATE', ({ members }) => {
      const received = members.find(({ nameId }: { nameId: number }) => nameId === given.nameId);
      return received?.muteText && received.muteAudio === muteAudio;
    });
  await act('mute', given);
  await waitForMuteAudio(true);
  await act('mic_give', given);
  // Getting the mic lifts only the mute of the voice.
  await waitForMuteAudio(false);
  await given.request('MIC_LEAVE');
  // The first mute also led to a presence list with muted audio. Only a new one shows that leaving
  // the mic has restored the mute.
  admin.messages.length = 0;
  await waitForMuteAudio(true);
  await act('mic_give', given);
  // None of these three actions may take the mic from the guest: two concern somebody else, and
  // the third only the camera.
  await act('mute', other);
  await act('unmute', other);
  await act('camera_disable', given);
  const { mic, members } = service.state.rooms.get(room)!;
  const isOnMic = () => mic.holds(members.get(given.nameId)!);
  expect(isOnMic()).toBe(true);
  // A new mute overrides the permission that came with the mic.
  await act('mute', given);
  expect(isOnMic()).toBe(false);
  await Promise.all([admin, given, other].map((client) => client.disconnect()));
});

test('a moderator can warn, mute and kick a guest, and take the mic away', async () => {
  const room = '2001';
  const admin = await TestClient.enterAs('admin', service, room);
  const guest = await TestClient.enter(service, 'Guest', room);
  const target = { targetNameId: guest.nameId };

  await admin.request('USER_WARNING', { ...target, message: 'هدوء من فضلك' });
  expect((await guest.nextPush('USER_WARNING_EVENT')).data).toMatchObject({
    ...target,
    actorNickname: 'Karim',
    message: 'هدوء من فضلك',
  });

  await guest.request('MIC_REQUEST');
  await admin.request('ROOM_MOD', { action: 'mic_pull', ...target });
  // Nobody else was waiting, so the mic is empty after the pull.
  await guest.nextPush('MIC_STATE', ({ holders }) => holders.length === 0);

  await admin.request('ROOM_MOD', { action: 'mute', ...target, durationSec: 60 });
  const refused = await guest.request('CHAT_SEND', { text: 'hi' });
  const words = 'You are muted in this room';
  expect(refused).toMatchObject({ op: 'ERR', data: { code: 'MUTED', message: words } });
  const toNameId = admin.nameId;
  // The mute covers private messages and calls as well, even those to the moderator.
  for (const [op, data] of [
    ['DM_SEND', { toNameId, text: 'hi' }],
    ['CALL_INVITE', { toNameId, media: 'audio' }],
  ] as const) {
    expect((await guest.request(op, data)).data.code).toBe('MUTED');
  }
  // The mute lasts 60 seconds, so it is over at a time 61 seconds ahead.
  service.state.tick(Date.now() + 61_000);
  expect((await guest.request('CHAT_SEND', { text: 'hi again' })).op).toBe('CHAT_SEND_OK');

  await admin.request('ROOM_MOD', { action: 'kick', ...target });
  expect((await guest.nextPush('ROOM_LEAVE')).data).toMatchObject({
    roomNo: room,
    reason: 'kicked',
  });
  // The mute and the pull sent this event, too, so the filter picks the one for the kick.
  const event = await admin.nextPush('ROOM_MOD_EVENT', ({ action }) => action === 'kick');
  expect(event.data).toMatchObject({ ...target, targetNickname: 'Guest', actorNickname: 'Karim' });
  const { data } = await admin.request('PRESENCE_GET');
  // Only the admin is left in the room.
  expect(data.members).toHaveLength(1);
  await Promise.all([admin.disconnect(), guest.disconnect()]);
});

test('a mute survives a reconnect, and does not end together with a camera ban', async () => {
  const room = '2001';
  const admin = await TestClient.enterAs('admin', service, room);
  const guest = await TestClient.enter(service, 'Guest', room);
  const moderate = (action: string, durationSec: number) =>
    admin.request('ROOM_MOD', { action, targetNameId: guest.nameId, durationSec });
  // The durations differ, so that the two restrictions can be seen to end separately.
  await moderate('mute', 600);
  await moderate('camera_disable', 60);
  await guest.disconnect();

  // This is a new connection under the same name, and the restrictions must still apply to it.
  const back = await TestClient.enter(service, 'Guest', room);
  const write = async () => (await back.request('CHAT_SEND', { text: 'hi' })).data.code;
  const switchCameraOn = async () =>
    (await back.request('ROOM_SELF_STATE', { action: 'camera_on', value: true })).data.code;
  expect([await write(), await switchCameraOn()]).toEqual(['MUTED', 'CAMERA_DISABLED']);
  service.state.tick(Date.now() + 61_000);
  // After 61 seconds the camera is free again, which shows as undefined, while the mute has most
  // of its 600 seconds left.
  expect([await write(), await switchCameraOn()]).toEqual(['MUTED', undefined]);
  service.state.tick(Date.now() + 601_000);
  expect(await write()).toBeUndefined();
  await Promise.all([admin.disconnect(), back.disconnect()]);
});

test('moderators can act only on members with a lower rank, and only within their own rights', async () => {
  const room = '2003';
  const [owner, master, admin, member, manager] = await Promise.all([
    TestClient.enterAs('owner', service, room),
    TestClient.enterAs('master', service, room),
    TestClient.enterAs('admin', service, room),
    TestClient.enterAs('member', service, room),
    TestClient.enterAs('manager', service, room),
  ]);
  // Each case lists who acts, the action, the target and the expected refusal. The action is
  // refused either because the actor lacks the right to it, as with the master and band_pc, or
  // because of the target, as with the admin who tries to kick a master.
  const cases = [
    [member, 'kick', admin, 'MODERATOR_REQUIRED'],
    [admin, 'block_pc', member, 'PERMISSION_BLOCK_DEVICE_REQUIRED'],
    [admin, 'kick', master, 'TARGET_RANK_NOT_LOWER'],
    [master, 'kick', owner, 'OWNER_PROTECTED'],
    [master, 'band_pc', member, 'SERVER_BAN_REQUIRES_ROOT'],
    [owner, 'final_ban', member, 'FINAL_BAN_REQUIRES_RANK_8'],
    [owner, 'owner_write_lock_on', member, 'FORBIDDEN'],
  ] as const;
  for (const [actor, action, target, code] of cases) {
    const reply = await actor.request('ROOM_MOD', { action, targetNameId: target.nameId });
    // The second argument of `expect` names the action in the output if a case fails.
    expect(reply.data.code, action).toBe(code);
  }
  // All five are still in the room, so none of the refused kicks and bans took effect.
  expect(service.state.room(room).members.size).toBe(5);

  const patch = { talk_setting: '4' };
  const update = { kind: 'voice', patch };
  // The same update is refused for the admin and accepted from the owner.
  expect((await admin.request('ROOM_SETTINGS_UPDATE', update)).data.code).toBe('FORBIDDEN');
  await owner.request('ROOM_SETTINGS_UPDATE', update);
  const updated = await member.nextPush('ROOM_SETTINGS_UPDATED');
  expect(updated.data.room).toMatchObject({ ...patch, micSlots: 4 });

  // The lock concerns the room and no member, so the target can be 0.
  await manager.request('ROOM_MOD', { action: 'owner_write_lock_on', targetNameId: 0 });
  expect((await master.request('CHAT_SEND', { text: 'x' })).data.code).toBe(
    'ROOM_WRITE_LOCKED_BY_OWNER',
  );
  await Promise.all([owner, master, admin, member, manager].map((client) => client.disconnect()));
});

test('a device ban applies to every name on that device until it is lifted', async () => {
  const room = '4001';
  const master = await TestClient.enterAs('master', service, room);
  const guest = await TestClient.enter(service, 'Noise', room, {}, 'phone');
  // The owner shares the phone with the guest who is about to be banned.
  const owner = await TestClient.enter(service, 'سلطان', room, { namePassword: 'owner' }, 'phone');
  const target = { targetNameId: guest.nameId, targetNickname: 'Noise' };
  await master.request('ROOM_MOD', { action: 'block_pc', ...target });
  expect((await guest.nextPush('ROOM_LEAVE')).data.reason).toBe('block_pc');
  // The ban doesn't apply to members who outrank the moderator.
  expect((await owner.request('PRESENCE_GET')).op).toBe('PRESENCE_STATE');
  expect((await master.nextPush('ROOM_ADMIN_EVENT')).data.kind).toBe('blocks');

  await expect(TestClient.enter(service, 'Other', room, {}, 'phone')).rejects.toThrow('BANNED');
  await TestClient.enter(service, 'Neighbour', room, {}, 'another phone');
  // The guest is no longer in the room, so the request carries the ID and the nickname from
  // before.
  await master.request('ROOM_MOD', { action: 'unblock_pc', ...target });
  await TestClient.enter(service, 'Other', room, {}, 'phone');
});

test('a ban of an IP address applies to every phone at that address, but not to others behind the same gateway', async () => {
  const room = '4002';
  // Each nickname gets its own device, so an address is all that two of these clients can have in
  // common.
  const from = (address: string, nickname: string) =>
    TestClient.enter(service, nickname, room, {}, `device of ${nickname}`, address);
  const master = await TestClient.enterAs('master', service, room);
  const noise = await from('198.51.100.7', 'Noise');
  await master.request('ROOM_MOD', { action: 'block_ip', targetNameId: noise.nameId });
  expect((await noise.nextPush('ROOM_LEAVE')).data.reason).toBe('block_ip');

  // Brother has another name and another device than Noise, but the same address.
  await expect(from('198.51.100.7', 'Brother')).rejects.toThrow('BANNED');
  // Only the last number of the address differs, and that is enough to enter.
  await from('198.51.100.8', 'Neighbour');
  const local = await TestClient.enter(service, 'Local', room);

  // A moderator who shares the banned address can reconnect.
  await master.request('ROOM_MOD', { action: 'block_ip', targetNameId: local.nameId });
  await master.disconnect();
  // The refusal shows that the ban is in force at the address from which the master then enters.
  await expect(TestClient.enter(service, 'Local', room)).rejects.toThrow('BANNED');
  await (await TestClient.enterAs('master', service, room)).disconnect();
});
