import { expect } from '@playwright/test';
import type { Browser } from './browsers';
import { makeHome } from './processes';
import { openSoundDevice } from './sound_device';

const SCREEN = { width: 390, height: 844 };

/** The app in a browser, as its user sees and touches it. */
export async function openPhone(openBrowser: Browser) {
  const home = makeHome();
  const sound = await openSoundDevice(home);
  const driver = await openBrowser({ ...home, ...sound.env });
  await driver.resize(SCREEN);

  /** Runs in the page, with nothing around it: only what it is given. */
  const look = <Args extends unknown[], Result>(see: (...args: Args) => Result, ...args: Args) =>
    driver.evaluate(`(${see})(...${JSON.stringify(args)})`) as Promise<Awaited<Result>>;

  return {
    open: driver.open,
    reload: driver.reload,
    photograph: driver.photograph,
    pitch: sound.pitch,
    look,
    /** All that is on the screen. */
    // biome-ignore lint/performance/useDomNodeTextContent: that has what is hidden, too.
    text: () => look(() => document.body.innerText),

    /** Touches the control with this in its name. */
    async tap(name: string) {
      let place: Place | null = null;
      const find = async () => {
        place = await look(placeOf, name);
        return place;
      };
      await expect.poll(find, `"${name}" can be tapped`).toBeTruthy();
      const [x, y] = place!;
      const finger = { type: 'pointer', id: 'finger', parameters: { pointerType: 'touch' } };
      const down = { type: 'pointerDown', button: 0 };
      const up = { type: 'pointerUp', button: 0 };
      await driver.act([{ ...finger, actions: [{ type: 'pointerMove', x, y }, down, up] }]);
    },

    /** Into what was tapped last. "\uE007" is Enter. */
    async type(text: string) {
      const strokes = [...text].flatMap((value) => [
        { type: 'keyDown', value },
        { type: 'keyUp', value },
      ]);
      await driver.act([{ type: 'key', id: 'keyboard', actions: strokes }]);
    },
  };
}

export type Phone = Awaited<ReturnType<typeof openPhone>>;

type Place = [x: number, y: number];

/** The middle of the first control with this in its name that can be touched, once it stands still. */
async function placeOf(name: string): Promise<Place | null> {
  const controls = document.querySelectorAll<HTMLInputElement>(
    'button, a, input, textarea, [role=status]',
  );
  for (const control of controls) {
    const { ariaLabel, title, labels, placeholder, textContent } = control;
    const label = Array.from(labels ?? [], (each) => each.textContent);
    if (![ariaLabel, title, ...label, placeholder, textContent].join().includes(name)) continue;
    const place = () => {
      const { left, top, width, height } = control.getBoundingClientRect();
      return [Math.round(left + width / 2), Math.round(top + height / 2)] as Place;
    };
    const before = place();
    // The second one begins when the first has been drawn.
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
    const [x, y] = place();
    if (x !== before[0] || y !== before[1]) continue;
    if (control.contains(document.elementFromPoint(x, y))) return [x, y];
  }
  return null;
}
