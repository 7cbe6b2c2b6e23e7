/*
 * Tests the demo bot from the outside: test clients enter its room on a running service, write,
 * speak or call, and wait for what the bot sends back. Every test gets a fresh service, which is
 * closed afterwards. The bot is recognized by its nickname, and its reactions are awaited as
 * pushes, since they arrive separately from the answers to requests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Refusal } from '../protocol/refusal';
import { type RunningService, startService } from '../service';
import { type Message, TestClient } from '../test_client';
import { connectVoice } from '../test_voice';

let service: RunningService;

// Each test needs a new bot, since a bot ignores speech for a moment after a playback.
beforeEach(async () => {
  service = await startService();
});
afterEach(() => service.close());

/**
 * The room in which the bot is present.
 */
const HOME = '1001';

test('the bot replies in the language of the message, and plays back speech', async () => {
  const guest = await TestClient.enter(service, 'Guest', HOME);
  // Tells the bot's messages from the guest's own, which could arrive as pushes too.
  const isAnswer = (data: Message['data']) => data.from.nickname === 'سلمى';

  // One message is public and in French, the other private and in Arabic, so the test covers both
  // channels and shows that the language is chosen per message. Name id 100 is the bot.
  await guest.request('CHAT_SEND', { text: 'bonjour' });
  await guest.request('DM_SEND', { toNameId: 100, text: 'مرحبا' });
  expect((await guest.nextPush('CHAT_MSG', isAnswer)).data.text).toMatch(/Bonjour|Salut/);
  expect((await guest.nextPush('DM_MSG', isAnswer)).data.text).toMatch(/أهلاً|هلا/);

  const voice = await connectVoice(service, guest);
  expect((await guest.request('MIC_REQUEST')).data).toMatchObject({ ok: true, status: 'ON_MIC' });
  // Sends six frames numbered 2001 to 2006. The playback must later return these numbers, complete
  // and in the same order.
  for (let frame = 1; frame <= 6; frame += 1) voice.speak(2000 + frame);
  await voice.settled();
  // The guest has to free the mic first; the bot then takes it for the playback, which the next
  // push confirms.
  expect((await guest.request('MIC_LEAVE')).data.changed).toBe(true);
  await guest.nextPush('MIC_STATE', ({ holders }) => holders[0]?.nickname === 'سلمى');
  expect(await voice.heard(6)).toEqual([2001, 2002, 2003, 2004, 2005, 2006]);

  voice.close();
  await guest.disconnect();
});

test('the bot gives up the mic when somebody requests it', async () => {
  const guest = await TestClient.enter(service, 'Guest', HOME);
  const voice = await connectVoice(service, guest);
  await guest.request('MIC_REQUEST');
  // Thirty frames instead of six make the playback longer, so that the guest's request can come
  // while the bot still holds the mic.
  for (let frame = 1; frame <= 30; frame += 1) voice.speak(2000 + frame);
  await voice.settled();
  await guest.request('MIC_LEAVE');
  await guest.nextPush('MIC_STATE', ({ holders }) => holders[0]?.nickname === 'سلمى');
  await guest.request('MIC_REQUEST');
  await guest.request('MIC_REQUEST');
  // Turns the mic states received so far into lists of nicknames. It is a function because the
  // list grows while `waitFor` retries; the last entry is the current state.
  const speakers = () =>
    guest.messages
      .filter(({ op }) => op === 'MIC_STATE')
      .map(({ data }) => data.holders.map(({ nickname }: { nickname: string }) => nickname));
  // On a busy machine, the bot may take a moment to react.
  await vi.waitFor(() => expect(speakers().at(-1)).toEqual(['Guest']), 5000);
  voice.close();
  await guest.disconnect();
});

test('the bot sends a sticker whose file can be loaded in parts', async () => {
  const guest = await TestClient.enter(service, 'Guest', HOME);
  await guest.request('CHAT_SEND', { text: 'Send me a sticker' });
  const { data } = await guest.nextPush('CHAT_MSG', ({ from }) => from.nickname === 'سلمى');
  // The sticker's `mediaUrl` is relative, and is resolved here below `/users/`.
  const url = `${service.url}/users/${data.mediaUrl}`;
  // Both ends of a byte range are included, so 0-3 asks for four bytes. Status 206 shows that the
  // range was honoured and not answered with the whole file.
  const part = await fetch(url, { headers: { range: 'bytes=0-3' } });
  expect(part.status).toBe(206);
  expect(part.headers.get('content-type')).toBe('video/webm');
  expect((await part.arrayBuffer()).byteLength).toBe(4);
  await guest.disconnect();
});

test('with several people in the room, the bot only replies if it is addressed', async () => {
  const one = await TestClient.enter(service, 'One', HOME);
  const two = await TestClient.enter(service, 'Two', HOME);
  // Addressed to the other guest, so the bot should stay silent. If it answered, its French reply
  // would come first and fail the match for "Hello" or "Hi" below.
  await one.request('CHAT_SEND', { text: 'bonjour Two' });
  await one.request('CHAT_SEND', { text: 'hello Salma' });
  const { data } = await one.nextPush('CHAT_MSG', ({ from }) => from.nickname === 'سلمى');
  expect(data.text).toMatch(/Hello|Hi/);
  await Promise.all([one.disconnect(), two.disconnect()]);
});

test('the bot still works after the room has rejected one of its messages', async () => {
  const guest = await TestClient.enter(service, 'Guest', HOME);
  const { chat } = service.state.room(HOME);
  // Makes the room reject whatever the bot tries to say, as if it were muted.
  const say = vi.spyOn(chat, 'say').mockImplementation(() => {
    throw new Refusal('MUTED');
  });
  // Pushed straight to the room, because the usual way of sending could run into the mocked `say`
  // itself.
  service.state.room(HOME).push('CHAT_MSG', { from: { nameId: guest.nameId }, text: 'hello' });
  await vi.waitFor(() => expect(say).toHaveBeenCalled(), 5000);
  // The real method must be back before the second greeting, or the bot's answer could not get
  // through.
  say.mockRestore();
  await guest.request('CHAT_SEND', { text: 'hello' });
  await guest.nextPush('CHAT_MSG', ({ from }) => from.nickname === 'سلمى');
  await guest.disconnect();
});

test('the bot declines calls, and explains only once to somebody who calls again and again', async () => {
  const guest = await TestClient.enter(service, 'Guest', HOME);
  // Three calls of both kinds, each awaited until its own rejection arrives; comparing the call id
  // keeps an earlier rejection from counting for a later call.
  for (const media of ['audio', 'video', 'audio']) {
    const { data } = await guest.request('CALL_INVITE', { toNameId: 100, media });
    const isRejection = ({ type, callId }: Message['data']) =>
      type === 'rejected' && callId === data.callId;
    await guest.nextPush('CALL_EVENT', isRejection);
  }
  // One more round trip, so that a surplus explanation has a chance to arrive before the messages
  // are counted.
  await guest.request('PING');
  const explanations = guest.messages.filter(({ op }) => op === 'DM_MSG');
  // The array has one element, so a second private message would fail the test. The pattern
  // expects Arabic, English and French on successive lines of that message.
  expect(explanations.map(({ data }) => data.text)).toEqual([
    expect.stringMatching(/المكالمات.*\n.*calls.*\n.*appels/),
  ]);
  await guest.disconnect();
});

test("nobody else can use the bot's nickname", async () => {
  // Entering a different room does not help: the nickname is refused there as well.
  await expect(TestClient.enter(service, 'سلمى', '2001')).rejects.toThrow('NAME_PASSWORD_REQUIRED');
});
