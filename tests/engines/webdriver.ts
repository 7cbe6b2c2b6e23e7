import { once } from 'node:events';
import { WebSocket } from 'ws';

/** What any engine can be asked for. Nothing of it but `act` counts as a touch. */
export interface Driver {
  /** Browsers on a desk may stay a little wider than asked. */
  resize(screen: { width: number; height: number }): Promise<void>;
  open(url: string): Promise<void>;
  reload(): Promise<void>;
  /** The value of an expression in the page, or what it promises. */
  evaluate(expression: string): Promise<unknown>;
  /** Moves fingers and keys, as the protocol describes them. */
  act(actions: object[]): Promise<void>;
  /** A PNG file of what is on the screen, in base64. */
  photograph(): Promise<string>;
}

/** The protocol by HTTP. */
export async function openClassic(address: string, wanted: object = {}): Promise<Driver> {
  const ask = async (path: string, body?: object) => {
    const request = body ? { method: 'POST', body: JSON.stringify(body) } : {};
    const reply = await fetch(address + path, request);
    const { value } = (await reply.json()) as { value: never };
    if (!reply.ok) throw new Error(`${path}: ${JSON.stringify(value)}`);
    return value;
  };
  const { sessionId } = await ask('/session', { capabilities: { alwaysMatch: wanted } });
  const session = `/session/${sessionId}`;
  return {
    resize: (screen) => ask(`${session}/window/rect`, screen),
    open: (url) => ask(`${session}/url`, { url }),
    reload: () => ask(`${session}/refresh`, {}),
    evaluate: (expression) =>
      ask(`${session}/execute/sync`, { script: `return (${expression})`, args: [] }),
    act: (actions) => ask(`${session}/actions`, { actions }),
    photograph: () => ask(`${session}/screenshot`),
  };
}

/** The protocol by web socket, for one page. */
export async function openBidi(address: string): Promise<Driver> {
  const socket = new WebSocket(`${address}/session`);
  await once(socket, 'open');
  const waiting = new Map<number, (reply: Reply) => void>();
  socket.on('message', (data) => {
    const reply: Reply = JSON.parse(String(data));
    waiting.get(reply.id)?.(reply);
    waiting.delete(reply.id);
  });
  let asked = 0;
  const ask = async (method: string, params: object = {}) => {
    const id = ++asked;
    socket.send(JSON.stringify({ id, method, params }));
    const reply = await new Promise<Reply>((resolve) => waiting.set(id, resolve));
    if (reply.type === 'error') throw new Error(`${method}: ${reply.message}`);
    return reply.result;
  };
  await ask('session.new', { capabilities: {} });
  const [{ context }] = (await ask('browsingContext.getTree')).contexts;
  return {
    resize: (viewport) => ask('browsingContext.setViewport', { context, viewport }),
    open: (url) => ask('browsingContext.navigate', { context, url, wait: 'complete' }),
    reload: () => ask('browsingContext.reload', { context, wait: 'complete' }),
    async evaluate(expression) {
      const { result, exceptionDetails } = await ask('script.evaluate', {
        expression: `Promise.resolve(${expression}).then((value) => JSON.stringify(value))`,
        target: { context },
        awaitPromise: true,
      });
      if (exceptionDetails) throw new Error(exceptionDetails.text);
      return result.value && JSON.parse(result.value);
    },
    act: (actions) => ask('input.performActions', { context, actions }),
    photograph: async () => (await ask('browsingContext.captureScreenshot', { context })).data,
  };
}

interface Reply {
  readonly id: number;
  readonly type: 'success' | 'error';
  readonly message: string;
  // biome-ignore lint/suspicious/noExplicitAny: each answer has its own fields.
  readonly result: any;
}
