import { expect } from '@playwright/test';
import type { Browser } from './browsers';
import { makeHome } from './processes';
import { openSoundDevice } from './sound_device';

const SCREEN = { width: 390, height: 844 };

/** Controls the app in a browser the way a user does. */
export async function openPhone(openBrowser: Browser) {
  const home = makeHome();
  const sound = await openSoundDevice(home);
  const driver = await openBrowser({ ...home, ...sound.env });
  await driver.resize(SCREEN);

  /** Runs a function in the page. The function can only use its arguments, nothing from the surrounding scope. */
  const evaluate = <Args extends unknown[], Result>(
    script: (...args: Args) => Result,
    ...args: Args
  ) => driver.evaluate(`(${script})(...${JSON.stringify(args)})`) as Promise<Awaited<Result>>;

  return {
    open: driver.open,
    reload: driver.reload,
    takeScreenshot: driver.takeScreenshot,
    pitch: sound.pitch,
    evaluate,
    /** The visible text of the page. */
    // biome-ignore lint/performance/useDomNodeTextContent: includes hidden text
    text: () => evaluate(() => document.body.innerText),

    /** Taps the first control whose name contains the text. */
    async tap(name: string) {
      let position: Position | null = null;
      const find = async () => {
        position = await evaluate(findPosition, name);
        return position;
      };
      await expect.poll(find, `"${name}" can be tapped`).toBeTruthy();
      const [x, y] = position!;
      const finger = { type: 'pointer', id: 'finger', parameters: { pointerType: 'touch' } };
      const down = { type: 'pointerDown', button: 0 };
      const up = { type: 'pointerUp', button: 0 };
      await driver.act([{ ...finger, actions: [{ type: 'pointerMove', x, y }, down, up] }]);
    },

    /** Types into the control that was tapped last. "\uE007" is the Enter key. */
    async type(text: string) {
      const keyEvents = [...text].flatMap((value) => [
        { type: 'keyDown', value },
        { type: 'keyUp', value },
      ]);
      await driver.act([{ type: 'key', id: 'keyboard', actions: keyEvents }]);
    },
  };
}

export type Phone = Awaited<ReturnType<typeof openPhone>>;

type Position = [x: number, y: number];

/** The center of the first control whose name contains the text, if it can be tapped and isn't moving. */
async function findPosition(name: string): Promise<Position | null> {
  const controls = document.querySelectorAll<HTMLInputElement>(
    'button, a, input, textarea, [role=status]',
  );
  for (const control of controls) {
    const { ariaLabel, title, labels, placeholder, textContent } = control;
    const label = Array.from(labels ?? [], (each) => each.textContent);
    if (![ariaLabel, title, ...label, placeholder, textContent].join().includes(name)) continue;
    const position = () => {
      const { left, top, width, height } = control.getBoundingClientRect();
      return [Math.round(left + width / 2), Math.round(top + height / 2)] as Position;
    };
    const before = position();
    // The second frame starts after the first one was drawn.
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
    const [x, y] = position();
    if (x !== before[0] || y !== before[1]) continue;
    if (control.contains(document.elementFromPoint(x, y))) return [x, y];
  }
  return null;
}
