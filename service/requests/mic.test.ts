/*
 * Tests the queue for the mic, the rights to speak and the mixing of voices with clients that are
 * connected to a running service. The queue tests follow the MIC_STATE pushes, which list the
 * holders and those who wait. The voice tests send frames with known sample values, so that the
 * sums which a listener receives show whose speech was mixed. Time limits are tested by moving the
 * clock of the service forward through `tick`.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { type Message, TestClient } from '../test_client';
import { connectVoice } from '../test_voice';

let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

test('the mic passes to the next member in the queue when the speaker gives it back or runs out of time', async () => {
  const room = '2001';
  const [one, two, three] = await Promise.all(
    ['One', 'Two', 'Three'].map((name) => TestClient.enter(service, name, room)),
  );
  // Array destructuring may give undefined as far as the compiler knows, so this narrows the
  // types.
  if (!one || !two || !three) throw new Error();
  // The requests run one after the other, because their order decides who speaks and who waits.
  expect((await one.request('MIC_REQUEST')).data.status).toBe('ON_MIC');
  expect((await two.request('MIC_REQUEST')).data.status).toBe('QUEUED');
  expect((await three.request('MIC_REQUEST')).data.status).toBe('QUEUED');
  const full = await one.nextPush('MIC_STATE', ({ queue }) => queue.length === 2);
  expect(full.data.holders).toMatchObject([{ nameId: one.nameId, idx: 0, remainingSec: 400 }]);

  expect((await one.request('MIC_LEAVE')).data).toMatchObject({ ok: true, changed: true });
  await one.nextPush('MIC_STATE', ({ holders }) => holders[0]?.nameId === two.nameId);
  // A turn lasts 400 seconds, so a tick 401 seconds ahead ends the turn of Two without any
  // waiting.
  service.state.tick(Date.now() + 401_000);
  await one.nextPush(
    'ROOM_EVENT',
    ({ type, nickname }) => type === 'mic_expired' && nickname === 'Two',
  );
  await one.nextPush('MIC_STATE', ({ holders }) => holders[0]?.nameId === three.nameId);
  await three.disconnect();
  // Nobody is queued any more, so the mic stays free when its holder disconnects.
  await one.nextPush('MIC_STATE', ({ holders }) => holders.length === 0);
  await Promise.all([one.disconnect(), two.disconnect()]);
});

test('many names from one address in the mic queue do not delay members at other addresses', async () => {
  const sameAddress = Array.from({ length: 8 }, (_, index) => [`Mask ${index}`, '198.51.100.9']);
  const clients: TestClient[] = [];
  for (const [name, address] of [
    ...sameAddress,
    ['Huda', '203.0.113.1'],
    ['Rami', '203.0.113.2'],
  ]) {
    // Clients enter and ask one by one, since the test depends on their order in the queue.
    const client = await TestClient.enter(service, name!, '2001', {}, undefined, address);
    await client.request('MIC_REQUEST');
    clients.push(client);
  }
  // Ten clients asked for the mic. One of them speaks, which leaves nine in the queue.
  const { data } = await clients[0]!.nextPush('MIC_STATE', ({ queue }) => queue.length === 9);
  const waiting = data.queue.map(({ nickname }: { nickname: string }) => nickname);
  // The first member is speaking. The next five share an address and
  // may be a family, so they keep their places.
  const family = [1, 2, 3, 4, 5].map((index) => `Mask ${index}`);
  // Mask 6 and Mask 7 asked before Huda and Rami, but five others from their address are already
  // waiting, so both move behind the members from other addresses.
  expect(waiting).toEqual([...family, 'Huda', 'Rami', 'Mask 6', 'Mask 7']);
  await Promise.all(clients.map((client) => client.disconnect()));
});

test('if talking is disabled in a room, only the owner can take the mic', async () => {
  const room = '2003';
  const owner = await TestClient.enterAs('owner', service, room);
  const master = await TestClient.enterAs('master', service, room);
  await owner.request('ROOM_SETTINGS_UPDATE', { kind: 'voice', patch: { talk_setting: '3' } });
  // Even a master is refused here, although the mic is free.
  expect((await master.request('MIC_REQUEST')).data.code).toBe('MIC_NOT_ALLOWED');
  expect((await owner.request('MIC_REQUEST')).data.status).toBe('ON_MIC');
  await Promise.all([owner.disconnect(), master.disconnect()]);
});

test('a moderator who takes the mic away from everybody else becomes the only speaker', async () => {
  const room = '1002';
  const admin = await TestClient.enterAs('admin', service, room);
  const guests = await Promise.all(
    ['One', 'Two', 'Three', 'Four'].map((name) => TestClient.enter(service, name, room)),
  );
  const [named] = guests;
  // Sends the action, waits until the admin is the only holder, and checks that the event names
  // the admin as the target even if the request named somebody else.
  const pullAllButSelf = async (targetNameId?: number) => {
    await admin.request('ROOM_MOD', { action: 'mic_pull_all_except_me', targetNameId });
    const isAlone = (data: Message['data']) =>
      data.holders.length === 1 && data.holders[0].nameId === admin.nameId;
    await admin.nextPush('MIC_STATE', isAlone);
    const { data } = await admin.nextPush('ROOM_MOD_EVENT');
    expect(data).toMatchObject({ targetNameId: admin.nameId, actorNickname: 'Karim' });
  };

  // In the first round the admin already speaks, and one guest waits in the queue.
  await admin.request('MIC_REQUEST');
  await named?.request('MIC_REQUEST');
  // The admin was alone on the mic before, too. Without this line, an old push could satisfy
  // `isAlone`.
  admin.messages.length = 0;
  await pullAllButSelf(named?.nameId);

  // In the second round the mic passes to the first guest, so the admin has to get from the queue
  // to the mic.
  await admin.request('MIC_LEAVE');
  for (const guest of guests) await guest.request('MIC_REQUEST');
  expect((await admin.request('MIC_REQUEST')).data.status).toBe('QUEUED');
  admin.messages.length = 0;
  await pullAllButSelf(named?.nameId);
  await Promise.all([admin, ...guests].map((client) => client.disconnect()));
});

test('each listener hears a mix of all other speakers, but never themselves', async () => {
  const room = '1002';
  const [anna, badr, hana] = await Promise.all(
    ['Anna', 'Badr', 'Hana'].map((name) => TestClient.enter(service, name, room)),
  );
  if (!anna || !badr || !hana) throw new Error();
  const voices = [
    await connectVoice(service, anna),
    await connectVoice(service, badr),
    await connectVoice(service, hana),
  ] as const;
  expect(voices[2].endpoints).toBe(3);

  await anna.request('MIC_SEAT_CLAIM', { slot: 1 });
  const taken = await badr.request('MIC_SEAT_CLAIM', { slot: 1 });
  expect(taken.data.code).toBe('MIC_SEAT_TAKEN');
  await badr.request('MIC_SEAT_CLAIM', { slot: 2 });

  voices[2].speak(9999); // Hana has no seat, so nobody hears her.
  // The packet is kept, so that exactly the same one can be sent again below.
  const alone = voices[0].speak(100);
  await voices[0].settled();
  voices[1].speak(20);
  await voices[1].settled();
  await badr.request('ROOM_SELF_STATE', { action: 'mic_self_mute', value: true });
  voices[1].speak(7777); // This speaker is muted.
  // Without this wait, the mic could be unmuted before the packet is handled, and 7777 would be
  // heard.
  await voices[1].settled();
  await badr.request('ROOM_SELF_STATE', { action: 'mic_self_mute', value: false });
  voices[0].sendRaw(alone); // A repeated packet is ignored.
  voices[0].speak(300);
  await voices[0].settled();
  voices[1].speak(30000);
  voices[0].speak(30000);

  // Hana hears everybody: 100 alone, then 20 + 300 = 320, then 30000 + 30000, which is cut to
  // 32767, the highest value of a 16-bit sample.
  expect(await voices[2].heard(3)).toEqual([100, 320, 32767]);
  // Badr hears only Anna. His own 20 is missing from the second value, and his 30000 from the
  // third.
  expect(await voices[1].heard(3)).toEqual([100, 300, 30000]);
  // Anna hears only Badr, so she gets nothing for the time when she spoke alone.
  expect(await voices[0].heard(2)).toEqual([20, 30000]);
  await Promise.all([anna, badr, hana].map((client) => client.disconnect()));
  for (const voice of voices) voice.close();
});

test('drops speech that is sent faster than anybody can speak', async () => {
  const room = '1003';
  const speaker = await TestClient.enter(service, 'Speaker', room);
  const listener = await TestClient.enter(service, 'Listener', room);
  const voices = [
    await connectVoice(service, speaker),
    await connectVoice(service, listener),
  ] as const;
  await speaker.request('MIC_REQUEST');
  const startedAt = Date.now();
  // These are 100 frames of 60 ms, or six seconds of speech, sent as fast as the service handles
  // them.
  for (let frame = 1; frame <= 100; frame += 1) {
    voices[0].speak(frame);
    await voices[0].settled();
  }
  await voices[1].settled();
  const heard = await voices[1].heard(30);
  // Two seconds hold 33 frames, so 30 must get through even if sending took almost no time.
  expect(heard.length).toBeGreaterThanOrEqual(30);
  // At most as many 60 ms frames as fit into the elapsed time, plus two seconds of
  // speech that a bad network may have delayed.
  expect(heard.length).toBeLessThan((Date.now() - startedAt + 2000) / 60 + 1);
  await Promise.all([speaker.disconnect(), listener.disconnect()]);
  for (const voice of voices) voice.close();
});
