import { once } from 'node:events';
import { WebSocket } from 'ws';

/** The commands that all engines support. Only `act` counts as user interaction. */
export interface Driver {
  /** Desktop browsers may stay slightly wider than requested. */
  resize(screen: { width: number; height: number }): Promise<void>;
  open(url: string): Promise<void>;
  reload(): Promise<void>;
  /** The value of an expression in the page. Promises are awaited. */
  evaluate(expression: string): Promise<unknown>;
  /** Simulates touches and key presses, in the format of the WebDriver protocol. */
  act(actions: object[]): Promise<void>;
  /** A screenshot as a PNG file, in base64. */
  takeScreenshot(): Promise<string>;
}

/** Connects to the classic WebDriver protocol, over HTTP. */
export async function openClassic(address: string, capabilities: object = {}): Promise<Driver> {
  const send = async (path: string, body?: object) => {
    const request = body ? { method: 'POST', body: JSON.stringify(body) } : {};
    const reply = await fetch(address + path, request);
    const { value } = (await reply.json()) as { value: never };
    if (!reply.ok) throw new Error(`${path}: ${JSON.stringify(value)}`);
    return value;
  };
  const { sessionId } = await send('/session', { capabilities: { alwaysMatch: capabilities } });
  const session = `/session/${sessionId}`;
  return {
    resize: (screen) => send(`${session}/window/rect`, screen),
    open: (url) => send(`${session}/url`, { url }),
    reload: () => send(`${session}/refresh`, {}),
    evaluate: (expression) =>
      send(`${session}/execute/sync`, { script: `return (${expression})`, args: [] }),
    act: (actions) => send(`${session}/actions`, { actions }),
    takeScreenshot: () => send(`${session}/screenshot`),
  };
}

/** Connects to the WebDriver BiDi protocol, over a web socket, for one page. */
export async function openBidi(address: string): Promise<Driver> {
  const socket = new WebSocket(`${address}/session`);
  await once(socket, 'open');
  const pending = new Map<number, (reply: Reply) => void>();
  socket.on('message', (data) => {
    const reply: Reply = JSON.parse(String(data));
    pending.get(reply.id)?.(reply);
    pending.delete(reply.id);
  });
  let lastId = 0;
  const send = async (method: string, params: object = {}) => {
    const id = ++lastId;
    socket.send(JSON.stringify({ id, method, params }));
    const reply = await new Promise<Reply>((resolve) => pending.set(id, resolve));
    if (reply.type === 'error') throw new Error(`${method}: ${reply.message}`);
    return reply.result;
  };
  await send('session.new', { capabilities: {} });
  const [{ context }] = (await send('browsingContext.getTree')).contexts;
  return {
    resize: (viewport) => send('browsingContext.setViewport', { context, viewport }),
    open: (url) => send('browsingContext.navigate', { context, url, wait: 'complete' }),
    reload: () => send('browsingContext.reload', { context, wait: 'complete' }),
    async evaluate(expression) {
      const { result, exceptionDetails } = await send('script.evaluate', {
        expression: `Promise.resolve(${expression}).then((value) => JSON.stringify(value))`,
        target: { context },
        awaitPromise: true,
      });
      if (exceptionDetails) throw new Error(exceptionDetails.text);
      return result.value && JSON.parse(result.value);
    },
    act: (actions) => send('input.performActions', { context, actions }),
    takeScreenshot: async () => (await send('browsingContext.captureScreenshot', { context })).data,
  };
}

interface Reply {
  readonly id: number;
  readonly type: 'success' | 'error';
  readonly message: string;
  // biome-ignore lint/suspicious/noExplicitAny: the fields depend on the command
  readonly result: any;
}
