import { model } from '../../model/model';
import { reply } from '../../platform/fake/network';
import type { HttpRequest } from '../../platform/network';
import { addMember, TestRoom } from '../../session/testing';
import type { JsonObject } from '../../text/lenient_json';

type Answer = JsonObject | number | '' | null | Promise<JsonObject>;
type Answers = Record<string, Answer | (() => Answer)>;

/**
 * Puts the user in a room, and simulates a profile server with the replies that the test defines for each action
 * or script.
 */
export class TestProfiles {
  readonly room = new TestRoom();
  /** The requests that the server has received, with their fields and in order. */
  readonly requests: {
    readonly action: string;
    readonly fields: Readonly<Record<string, string>>;
  }[] = [];
  /** Null or a missing reply means a failure; "" is an empty body. */
  answers: Answers = {};

  constructor() {
    model.namePassword = 'secret';
    addMember(5, 'Nour', { tier: 5 });
    addMember(6, 'Sara', { tier: 1, statusText: 'Here' });
    this.room.device.network.onHttp = async (request) => {
      if (!request.url.includes('/users/')) return reply({ data: {} });
      const { action, fields } = await read(request);
      this.requests.push({ action, fields });
      const answers = this.answers[action] ?? null;
      const answer = await (typeof answers === 'function' ? answers() : answers);
      return answer === null ? reply('', 500) : reply(answer);
    };
  }

  /** Lets a minute pass, after which local changes no longer replace the server's data. */
  async end(): Promise<void> {
    await this.room.device.clock.advance(60_000);
    this.room.disconnect();
  }

  /**
   * Makes the server carry out the action when it is requested. From then on, the server sends the replies in
   * `after`.
   */
  carryOut(action: string, after: Answers, answer: Answer = { status: 'ok' }): void {
    this.answers[action] = () => {
      Object.assign(this.answers, after);
      return answer;
    };
  }

  /** Like `carryOut`, but the reply to the action is lost. */
  loseReply(action: string, after: Answers): void {
    this.carryOut(action, after, null);
  }

  requestsFor(action: string): readonly Readonly<Record<string, string>>[] {
    return this.requests.filter((one) => one.action === action).map(({ fields }) => fields);
  }
}

async function read({ method, url, headers, body }: HttpRequest) {
  if (method === 'GET') {
    const { pathname, searchParams } = new URL(url);
    const action = pathname.slice(pathname.lastIndexOf('/') + 1);
    return { action, fields: Object.fromEntries(searchParams) };
  }
  const form = await new Response(body as BodyInit, { headers }).formData();
  const texts = [...form].filter(
    (entry): entry is [string, string] => typeof entry[1] === 'string',
  );
  const { action = '', ...fields } = Object.fromEntries(texts);
  return { action, fields };
}
