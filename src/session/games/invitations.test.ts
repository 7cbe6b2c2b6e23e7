/*
 * Exercises the queue of game invitations through simulated server messages: what is shown, what
 * is dropped and what ends up in a private conversation instead. Each test starts with a new
 * connected room whose user is inside. The helpers `invite` and `asked` send an invitation and
 * read the table of the one currently on show.
 */
import { beforeEach, expect, test } from 'vitest';
import { INSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import { conversations } from '../chat/conversations';
import { toggleIgnored } from '../members/ignoring';
import { addMember, TestRoom } from '../testing';
import { invitations } from './invitations';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  model.room.joinState = INSIDE;
  await room.connect();
});

/**
 * The invite id defaults to the game id, so a test passes its own only to send a second invitation
 * to the same table.
 */
const invite = (gameId: string, nickname = 'Friend', inviteId = gameId) =>
  room.receive('INVITE_EVENT', {
    type: 'received',
    invite: { inviteId, kind: 'game', gameId },
    from: { nickname },
  });
const asked = () => invitations.current?.gameId;

test('shows one invitation at a time, and none from ignored people', async () => {
  toggleIgnored('Pest');
  await invite('1', 'Pest');
  await invite('2');
  await invite('3', 'Other');
  // Another invitation to the same table.
  await invite('2', 'Other', 'another');
  // Table 1 came from an ignored person. The second invitation to table 2 has a new id but is
  // dropped because that table is already waiting.
  expect(asked()).toBe('2');
  invitations.accept(invitations.current!);
  expect(room.server.dataOf('INVITE_ACCEPT')).toEqual([{ inviteId: '2' }]);
  expect(asked()).toBe('3');
  invitations.remove('3');
  // Some servers send the same invitation again over a new connection.
  await room.connect();
  // Removing the invitation doesn't forget its key, '3:3', so the same one stays hidden although
  // the list is empty.
  await invite('3', 'Other');
  expect(invitations.current).toBeNull();
});

test('limits how many invitations strangers can send, even under different names', async () => {
  await invite('0', 'Partner');
  // Accepting marks the sender as known, which the unlimited invitations further down rely on.
  invitations.accept(invitations.current!);
  const shown: unknown[] = [];
  for (const gameId of ['1', '2', '3', '4', '5']) {
    await invite(gameId, `Guest ${gameId}`);
    shown.push(asked());
    // Emptying the list each time ensures that an undefined entry means the limit was reached, not
    // that another invitation was in front.
    invitations.remove(gameId);
  }
  expect(shown).toEqual(['1', '2', '3', undefined, undefined]);
  // Further invitations appear as private conversations, where the user can answer them.
  expect(conversations.all).toMatchObject([
    { peerNickname: 'Guest 4', preview: expect.stringContaining('invited'), isUnread: true },
    { peerNickname: 'Guest 5', isUnread: true },
  ]);
  // There is no limit for people whose invitation the user has accepted.
  for (const gameId of ['6', '7', '8', '9']) {
    await invite(gameId, 'Partner');
    expect(asked()).toBe(gameId);
    invitations.accept(invitations.current!);
  }
  // After five minutes, a stranger's invitation is shown again.
  await room.device.clock.advance(5 * 60_000);
  await invite('10', 'Guest 10');
  expect(asked()).toBe('10');
});

test('finds the sender of an invitation in the member list if the server sends only their id', async () => {
  addMember(88, 'Nora');
  const inviteById = (gameId: string) =>
    room.receive('INVITE_EVENT', {
      type: 'received',
      invite: { inviteId: gameId, kind: 'game', gameId },
      from: { nameId: 88 },
    });
  await inviteById('1');
  expect(invitations.current?.from.nickname).toBe('Nora');
  invitations.clear();
  toggleIgnored('Nora');
  // A new table id is needed here, since a repeated invitation would be dropped even without the
  // ignoring.
  await inviteById('2');
  expect(invitations.current).toBeNull();
});

test('an invitation disappears when its table is closed or the user leaves the room', async () => {
  await invite('1');
  await invite('2');
  await invite('3');
  await room.receive('GAME_EVENT', { type: 'ended', gameId: '1', kind: 'ludo' });
  expect(asked()).toBe('2');
  // The game handler turns 'closed' into 'ended', so both spellings remove the invitation.
  await room.receive('GAME_EVENT', { type: 'closed', gameId: '2', kind: 'ludo' });
  expect(asked()).toBe('3');
  model.room.joinState = { kind: 'leaving' };
  expect(invitations.current).toBeNull();
});
