import { model } from '../../src/model/model';
import { fakePlatform } from '../../src/platform/fake/fake_platform';
import { usePlatform } from '../../src/platform/platform';
import { Envelope } from '../../src/remote/envelope';
import { Transport } from '../../src/remote/transport';
import { dispatch } from '../../src/session/connection/dispatcher';
import { updateMember } from '../../src/session/members/member_list';
import { RoomSession, replaceSession } from '../../src/session/room_session';

const MESSAGES = 10_000;
const MEMBERS = 200;
const ROUNDS = 25;

/** From envelopes to lines of the public chat, against JSON.parse of the same messages. */
export async function run(): Promise<void> {
  usePlatform(fakePlatform());
  const texts = Array.from({ length: MESSAGES }, (_, i) => JSON.stringify(message(i)));
  // The best of all rounds: what else the machine does can only add to a time.
  const best = {
    parsing: Number.POSITIVE_INFINITY,
    first: Infinity,
    last: Infinity,
    all: Infinity,
  };
  for (let round = 0; round < ROUNDS; round++) {
    const session = enterRoom();
    const parsed: Envelope[] = [];
    const parsing = measure(() => {
      for (const text of texts) JSON.parse(text);
    });
    for (const text of texts) parsed.push(Envelope.fromJson(JSON.parse(text)));
    const tenth = MESSAGES / 10;
    const parts = Array.from({ length: 10 }, (_, i) => parsed.slice(i * tenth, (i + 1) * tenth));
    const times = parts.map((part) =>
      measure(() => {
        for (const envelope of part) dispatch(envelope, session);
      }),
    );
    if (model.room.publicLines.rows.length !== MESSAGES) throw new Error('Lines are missing');
    best.parsing = Math.min(best.parsing, parsing);
    best.first = Math.min(best.first, times[0]!);
    best.last = Math.min(best.last, times.at(-1)!);
    best.all = Math.min(
      best.all,
      times.reduce((sum, time) => sum + time),
    );
    await Promise.resolve();
  }
  console.log(
    `${MESSAGES} chat messages to the timeline: ${(best.all / best.parsing).toFixed(2)} x ` +
      `JSON.parse (at most 3.5); the last tenth costs ${(best.last / best.first).toFixed(2)} x the first`,
  );
}

function enterRoom(): RoomSession {
  model.resetRoom();
  model.room.number = '1001';
  model.ownNickname = 'نور الدين';
  const session = new RoomSession(new Transport());
  replaceSession(session);
  for (let i = 1; i <= MEMBERS; i++) updateMember(member(i));
  return session;
}

const member = (nameId: number) => ({ nameId, nickname: `محمد ${nameId}`, type: 1, fileType: '2' });

/** As phones write: Arabic of any length, mostly with a style, now and then an answer or a photo. */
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

function measure(work: () => void): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}
