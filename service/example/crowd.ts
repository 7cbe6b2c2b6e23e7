/*
 * Fills a room with simulated members who chat, leave and join at given rates. The initial members
 * enter at once, then a single timer compares the elapsed time with the number of messages and
 * moves made so far and catches up on the difference. The returned `stop` ends the timer and takes
 * the remaining members out of the room.
 */
import { ignoreRefusal } from '../protocol/refusal';
import { Member } from '../rooms/member';
import { roomAuthority } from '../rooms/rights';
import { FIRST_SIMULATED_ID } from '../state/names';
import type { ServiceState } from '../state/service_state';

interface CrowdOptions {
  roomNo: string;
  members: number;
  /**
   * Rates may be fractions: 0.5 means one message every two seconds.
   */
  chatPerSecond: number;
  joinLeavePerSecond: number;
  /** Changes the text of each message, for example to make it unique. */
  reword?: (text: string) => string;
}

const TICK_MS = 50;

const FIRST_NAMES = 'أحمد,Layla,محمد,Adam,فاطمة,Sara,خالد,Nour,مريم,Rami,يوسف,Hana,هدى,Zaid'.split(
  ',',
);
const LINES = [
  'السلام عليكم',
  'مساء الخير على الجميع',
  'Hello everyone',
  'من وين الشباب؟',
  'الصوت واضح 👍',
  'Nice song!',
  'هههههه صدقت',
  'رجعت، كان النت ضعيف',
  'What time is the match?',
  'تصبحون على خير',
];

/**
 * Wraps around at the end of the list, so any index from 0 up works as long as the list is not
 * empty.
 */
const pick = <T>(list: T[], index: number): T => list[index % list.length] as T;

/** Adds simulated members to a room, for benchmarks and demonstrations. They ignore all messages and speech. */
export function startCrowd(
  { state }: { state: ServiceState },
  options: CrowdOptions,
): { stop(): void } {
  const { reword = (text) => text } = options;
  const room = state.room(options.roomNo);
  const present: Member[] = [];
  let created = 0;
  let messageCount = 0;
  let moveCount = 0;

  const join = () => {
    // Counts up and is never reduced when somebody leaves, so name ids and nicknames are not
    // reused. The first member is "Layla 1", since index 0 is skipped.
    created += 1;
    const member = new Member({
      nameId: FIRST_SIMULATED_ID + created,
      nickname: `${pick(FIRST_NAMES, created)} ${created}`,
      avatarIcon: String(created % 20),
      authority: roomAuthority(0),
      receive: () => {},
    });
    room.join(member);
    present.push(member);
  };

  for (let count = 0; count < options.members; count += 1) join();

  const startedAt = Date.now();
  const timer = setInterval(() => {
    const seconds = (Date.now() - startedAt) / 1000;
    // Works from the total due since the start, so late ticks cause no drift. At 4 messages per
    // second, 5 are due after 1.3 seconds; if 3 were sent, this tick sends 2.
    for (; messageCount < Math.floor(seconds * options.chatPerSecond); messageCount += 1) {
      // Steps of 7 vary the speakers: with 10 members present, the indexes are 0, 7, 4, 1, 8. In
      // an empty room the index is NaN, and the message is skipped but still counted.
      const member = present[(messageCount * 7) % present.length];
      const text = reword(pick(LINES, messageCount));
      if (member) ignoreRefusal(() => room.chat.say(member, { text }));
    }
    // Members leave and enter alternately, so that the size of the room stays the same.
    for (; moveCount < Math.floor(seconds * options.joinLeavePerSecond); moveCount += 1) {
      // Even moves take out the member who has been present longest, odd moves add a new one. If
      // nobody is left to leave, somebody joins instead.
      const leaving = moveCount % 2 === 0 ? present.shift() : undefined;
      if (leaving) room.leave(leaving);
      else join();
    }
  }, TICK_MS);

  return {
    stop() {
      clearInterval(timer);
      for (const member of present) room.leave(member);
    },
  };
}
