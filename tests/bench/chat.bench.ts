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

const MESSAGES = 10_000;
const MEMBERS = 200;
const ROUNDS = 60;
const PARTS = 10;

/** Compares the time for adding messages to the public chat with that of JSON.parse for the same messages. */
export async function run(): Promise<void> {
  setPlatform(fakePlatform());
  const texts = Array.from({ length: MESSAGES }, (_, i) => JSON.stringify(message(i)));
  // Uses the best time for each part, since other load on the machine only slows parts
  // down, and affects some in nearly every round.
  const parsing = Array<number>(PARTS).fill(Number.POSITIVE_INFINITY);
  const dispatching = [...parsing];
  for (let round = 0; round < ROUNDS; round++) {
    const session = enterRoom();
    measureParts(texts, parsing, (text) => JSON.parse(text));
    const parsed = texts.map((text) => Envelope.fromJson(JSON.parse(text)));
    measureParts(parsed, dispatching, (envelope) => dispatch(envelope, session));
    if (model.room.publicLines.rows.length !== MESSAGES) throw new Error('Lines are missing');
    await Promise.resolve();
  }
  const ratio = sum(dispatching) / sum(parsing);
  console.log(
    `${MESSAGES} chat messages to the timeline: ${ratio.toFixed(2)} x ` +
      `JSON.parse (${atMost(3, ratio)}); the last tenth costs ${(dispatching.at(-1)! / dispatching[0]!).toFixed(2)} x the first`,
  );
}

function enterRoom(): RoomSession {
  model.resetRoom();
  model.room.number = '1001';
  model.ownNickname = 'نور الدين';
  const session = new RoomSession(new Transport());
  replaceSession(session);
  for (let i = 1; i <= MEMBERS; i++) {
    const { nickname, nameId } = member(i);
    updateMember(member(i), decodeNamed(nickname, nameId));
  }
  return session;
}

const member = (nameId: number) => ({ nameId, nickname: `محمد ${nameId}`, type: 1, fileType: '2' });

/** A typical message: Arabic text of varying length, mostly with a style, sometimes with a reply or a photo. */
function message(i: number): object {
  const text = 'السلام عليكم '.repeat(1 + (i % 8));
  const style = { color: '#1C2434', size: 15, bold: i % 3 === 0, italic: false };
  const replyTo = i % 10 === 0 ? { name: 'سارة', text: 'كيف الحال؟' } : undefined;
  const photo = { mediaKind: 'image', mediaUrl: `https://media.example/${i}.jpg` };
  const data = {
    roomNo: '1001',
    id: crypto.randomUUID(),
    from: member(1 + (i % MEMBERS)),
    text,
    extra: { style, replyTo },
    ...(i % 20 === 0 && photo),
  };
  return { v: 2, op: 'CHAT_MSG', data, ts: 1_766_000_000_000 + i };
}

/** Processes the items in parts, and updates the best time of each part. */
function measureParts<Item>(
  items: readonly Item[],
  best: number[],
  work: (item: Item) => void,
): void {
  const size = items.length / PARTS;
  for (let part = 0; part < PARTS; part++) {
    const partItems = items.slice(part * size, (part + 1) * size);
    const start = performance.now();
    for (const item of partItems) work(item);
    best[part] = Math.min(best[part]!, performance.now() - start);
  }
}

const sum = (times: readonly number[]) => times.reduce((all, time) => all + time);
