import { setTimeout as sleep } from 'node:timers/promises';
import { browsers } from './browsers';

const PATIENCE_MS = 30_000;

/** The app in a browser, as its user sees and touches it. */
export async function openPhone(browser: string) {
  const driver = await browsers[browser]!();

  /** Runs in the page, with nothing around it: only what it is given. */
  const look = <Args extends unknown[], Result>(see: (...args: Args) => Result, ...args: Args) =>
    // tsx leaves calls of `__name` in what it compiles.
    driver.evaluate(
      `((__name) => (${see})(...${JSON.stringify(args)}))((named) => named)`,
    ) as Promise<Awaited<Result>>;

  const until = async <Seen>(
    what: string,
    see: () => Promise<Seen>,
  ): Promise<NonNullable<Seen>> => {
    const deadline = Date.now() + PATIENCE_MS;
    for (;;) {
      const seen = await see();
      if (seen) return seen;
      if (Date.now() > deadline) throw new Error(`${browser}: not seen within time: ${what}`);
      await sleep(100);
    }
  };

  const tap = async (name: string) => {
    const [x, y] = await until(name, () => look(placeOf, name));
    const finger = { type: 'pointer', id: 'finger', parameters: { pointerType: 'touch' } };
    const down = { type: 'pointerDown', button: 0 };
    const up = { type: 'pointerUp', button: 0 };
    await driver.act([{ ...finger, actions: [{ type: 'pointerMove', x, y }, down, up] }]);
  };

  return {
    open: driver.open,
    reload: driver.reload,
    look,
    until,
    tap,
    /** Into what was tapped last. "\uE007" is Enter. */
    type: (text: string) =>
      driver.act([
        {
          type: 'key',
          id: 'keys',
          actions: [...text].flatMap((value) => [
            { type: 'keyDown', value },
            { type: 'keyUp', value },
          ]),
        },
      ]),
    /** Waits for a text that is on the screen. */
    sees: (text: string) =>
      // biome-ignore lint/performance/useDomNodeTextContent: only what is shown counts.
      until(text, () => look((wanted) => document.body.innerText.includes(wanted), text)),
  };
}

/** The middle of the first control with this in its name that can be touched, once it stands still. */
async function placeOf(name: string): Promise<[number, number] | null> {
  const controls = document.querySelectorAll<HTMLInputElement>('button, a, input, textarea');
  for (const control of controls) {
    const { ariaLabel, title, labels, placeholder, textContent } = control;
    const label = Array.from(labels ?? [], (each) => each.textContent);
    if (![ariaLabel, title, ...label, placeholder, textContent].join().includes(name)) continue;
    const place = () => {
      const { left, top, width, height } = control.getBoundingClientRect();
      return [Math.round(left + width / 2), Math.round(top + height / 2)] as [number, number];
    };
    const before = place();
    await new Promise((resolve) => setTimeout(resolve, 50));
    const [x, y] = place();
    if (x !== before[0] || y !== before[1]) continue;
    if (control.contains(document.elementFromPoint(x, y))) return [x, y];
  }
  return null;
}
