import { model } from '../../src/model/model';
import { fakePlatform } from '../../src/platform/fake/fake_platform';
import { setPlatform } from '../../src/platform/platform';
import { Envelope } from '../../src/remote/envelope';
import { Transport } from '../../src/remote/transport';
import { dispatch } from '../../src/session/connection/dispatcher';
import { updateMember } from '../../src/session/members/member_list';
import { RoomSession, replaceSession } from '../../src/session/room_session';
import { decodeNamed } from '../../src/text/decode_nickname';
import { atMost } from './limits';
import { median } from './median';

const MEMBERS = 2000;
const ROUNDS = 41;

/** A typical entry in the member list of a busy room. */
function member(i: number) {
  return {
    nameId: 1_900_000_000 + i,
    nickname: `محمد العراقي ${i}`,
    icon: String(i % 40),
    state: i % 3 ? '' : 'متصل الآن',
    fileType: String(i % 8),
    rank: i % 50 ? 0 : 2,
    colorTp: '0',
    onMic: false,
    cameraOn: i % 9 === 0,
    deviceType: 'web',
    ...(i % 20 === 0 && { muteText: true, muteUntilMs: 1_800_000_000_000 }),
  };
}

function enterRoom(): RoomSession {
  model.resetRoom();
  model.room.number = '7';
  const session = new RoomSession(new Transport());
  replaceSession(session);
  return session;
}

function measure(work: () => void): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}

/**
 * Compares the time for applying member lists with that of JSON.parse for the same data, and adding a member
 * to a large room with adding one to a small room.
 */
export async function run(): Promise<void> {
  setPlatform(fakePlatform());
  model.ownNickname = 'Nour';
  model.ownNameId = 1_900_000_005;
  const first: number[] = [];
  const next: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const session = enterRoom();
    for (const [seq, ratios] of [
      [1, first],
      [2, next],
    ] as const) {
      const members = Array.from({ length: MEMBERS }, (_, i) => member(i + seq));
      const text = JSON.stringify({ roomNo: '7', seq, members });
      let data = {};
      const parsing = measure(() => {
        data = JSON.parse(text);
      });
      const envelope = new Envelope('PRESENCE_STATE', { data });
      ratios.push(measure(() => dispatch(envelope, session)) / parsing);
      if (model.room.members.size !== MEMBERS) throw new Error('The list was not applied');
    }
  }
  const [entering, afterwards] = [median(first), median(next)];
  console.log(
    `A list of ${MEMBERS} members: ${entering.toFixed(2)} x JSON.parse on entering (${atMost(3, entering)}), ` +
      `${afterwards.toFixed(2)} x afterwards (${atMost(3, afterwards)})`,
  );

  // Only the best round counts, since other load on the machine can only slow rounds down.
  const best = { small: Number.POSITIVE_INFINITY, large: Number.POSITIVE_INFINITY };
  for (let round = 0; round < ROUNDS; round++) {
    best.small = Math.min(best.small, addingTo(20));
    best.large = Math.min(best.large, addingTo(MEMBERS));
  }
  console.log(
    `One more member: ${(best.large / best.small).toFixed(2)} x that of a room of 20 (about 1)`,
  );
}

/** The time to add new members to a room of this size. */
function addingTo(size: number): number {
  enterRoom();
  for (let i = 0; i < size; i++) addMember(JSON.parse(JSON.stringify(member(i))));
  const newcomers = Array.from({ length: 500 }, (_, i) => member(MEMBERS + i));
  return measure(() => {
    for (const newcomer of newcomers) addMember({ ...newcomer });
  });
}

function addMember(data: ReturnType<typeof member>): void {
  updateMember(data, decodeNamed(data.nickname, data.nameId));
}
