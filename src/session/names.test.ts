/*
 * Checks that a nickname counts as the same person whether it arrives as plain text, with
 * character references or inside HTML tags. A connected TestRoom receives presence and chat
 * messages, which fill the shared model. The functions under test work on those entries, and the
 * requests they send must carry the server's own spelling.
 */
import { beforeEach, expect, test } from 'vitest';
import type { PublicMessage } from '../model/lines';
import { model } from '../model/model';
// biome-ignore lint/plugin: names pass through all of these folders
import { deleteChatMessage } from './chat/chat_control';
// biome-ignore lint/plugin: the same
import { isOwnMessage } from './chat/delivery';
// biome-ignore lint/plugin: the same
import { isIgnored, toggleIgnored } from './members/ignoring';
// biome-ignore lint/plugin: the same
import { moderate } from './members/moderation';
import { TestRoom } from './testing';

const FORMS = ["L'ange", 'L&#039;ange', "<font color='#CA0404'>L&#39;ange</font>"];

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

const list = (own: string, other: string) =>
  room.receive('PRESENCE_STATE', {
    members: [
      { nameId: 5, nickname: own },
      { nameId: 8, nickname: other },
    ],
  });

test('recognizes a person however the server writes their name, and sends the name back in the same form', async () => {
  room.server.answers.ROOM_MOD = () => ['ROOM_MOD_OK', {}];
  room.server.answers.CHAT_CONTROL = () => ['CHAT_CONTROL_OK', {}];
  for (const [index, nickname] of FORMS.entries()) {
    await list('Nour', nickname);
    const member = model.room.members.find(8)!;
    toggleIgnored(member.nickname);
    // Each round toggles the same person: ignored after the first, not after the second, ignored
    // again after the third. If a spelling counted as somebody new, the second round would give
    // true.
    expect(isIgnored(member.nickname)).toBe(index % 2 === 0);
    await moderate(member, { action: 'kick' });
    await room.receive('CHAT_MSG', { from: { nameId: 8, nickname }, text: `${index}` });
    const line = model.room.publicLines.rows.at(-1) as PublicMessage;
    expect(line.sender).toBe("L'ange");
    await deleteChatMessage(line);
  }
  // Reads one field from the requests in sending order, so each round must have sent its own
  // spelling, although the chat line shows the decoded name.
  const sent = (op: string, key: string) => room.server.dataOf(op).map((data) => data?.[key]);
  expect(sent('ROOM_MOD', 'targetNickname')).toEqual(FORMS);
  expect(sent('CHAT_CONTROL', 'senderNick')).toEqual(FORMS);
});

test('recognizes the user if the server sends their name as HTML', async () => {
  await list('<b>Nour</b>', 'Ali');
  expect(model.ownNickname).toBe('Nour');
  // Without a nameId, only the nickname can show that the message is the user's own.
  await room.receive('CHAT_MSG', { from: { nickname: '<i>Nour</i>' }, text: 'Hi' });
  expect(isOwnMessage(model.room.publicLines.rows[0] as PublicMessage)).toBe(true);
});
