/*
 * Checks that the error a form gets for an unsent announcement follows the connection, instead of
 * staying as it was when the request failed.
 */
import { autorun } from 'mobx';
import { expect, test } from 'vitest';
import { sendAnnouncement } from '../../session/chat/chat_control';
import { currentSession } from '../../session/room_session';
import { TestRoom } from '../../session/testing';
import { showFormOutcome } from './request_feedback';

test('a form shows the connection error only while there is no connection', async () => {
  const room = new TestRoom();
  await room.connect();
  const session = currentSession()!;
  // Leads to the `notConnected` outcome, for which `showFormOutcome` returns a function that reads
  // the connection anew.
  session.isPossiblyLost = true;
  const outcome = await sendAnnouncement({ text: 'Hello', adminsOnly: false, popup: false });
  const errorText = showFormOutcome(outcome, 'Notice', 'Sent');
  if (typeof errorText !== 'function')
    throw new Error('Expected an error text that follows the connection');
  const isShown: boolean[] = [];
  const stop = autorun(() => isShown.push(errorText() !== ''));
  session.isPossiblyLost = false;
  room.disconnect();
  await room.connect();
  stop();
  // Shown at first, hidden once the flag is cleared, shown after disconnecting, hidden after
  // reconnecting.
  expect(isShown).toEqual([true, false, true, false]);
});
