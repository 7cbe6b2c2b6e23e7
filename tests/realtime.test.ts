/*
 * Connects two of the app's transports to a service over real sockets and follows one guest from
 * entering to the loss of the connection. The second guest, the witness, asks the service who is
 * present, so the checks don't rest on what the first one believes.
 */
import { expect, test } from 'vitest';
import { startService } from '../service/service';
import { setPlatform } from '../src/platform/platform';
import { isRefusal } from '../src/remote/failures';
import { Transport } from '../src/remote/transport';
import { nodePlatform } from './node_platform';

test('a guest enters a room, is listed there, leaves, and notices when the server stops', async () => {
  const service = await startService();
  setPlatform(nodePlatform(service));
  const transport = await enter('Sami');
  const witness = await enter('Mona');
  const seenByWitness = async () => JSON.stringify((await witness.presenceGet('1001')).data);
  await witness.roomJoin({ roomNo: '1001' });

  const joined = await transport.roomJoin({ roomNo: '1001' });
  expect(joined.op).toBe('ROOM_STATE');
  expect(await seenByWitness()).toContain('"Sami"');

  const left = await transport.roomLeave('1001');
  expect(isRefusal(left)).toBe(false);
  expect(await seenByWitness()).not.toContain('"Sami"');

  await witness.close();
  // Shows that the connection is still alive after leaving the room, so the loss below is due to
  // the service stopping.
  expect(await transport.probeConnection(1000)).toBe(true);
  // Listens before the service closes; otherwise the loss could happen unnoticed and the test
  // would wait forever.
  const lost = new Promise((resolve) => {
    transport.messages.listen({ onMessage() {}, onLost: resolve });
  });
  await service.close();
  await lost;
  expect(transport.socket).toBeNull();
});

async function enter(nickname: string): Promise<Transport> {
  // The nickname doubles as installId, which makes the two guests different installations.
  const client = { meta: { installId: nickname }, cpu: '', deviceKey: '', hardDisk: '', icon: '' };
  return Transport.connectAs(client, { nameId: 0, nickname, roomNumber: '1001' });
}
