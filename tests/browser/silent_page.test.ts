/*
 * Checks that a reloaded page, which the browser keeps silent until the user touches it, says so
 * and recovers at the first tap. The state is therefore read through a devtools session, which
 * does not count as a touch.
 */
import { enterRoom, expect, memberOf, openHome, reload, test } from './app';

// What looks into a page by the usual ways has touched it, for the browser.
test.use({ trace: 'off' });

test('after a reload the room says that it is silent until the first touch', async ({
  page,
  context,
  service,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Finch');
  const sign = page.getByRole('button', { name: 'Sound' });
  await expect(sign).toHaveAttribute('aria-pressed', 'true');
  // Measured before the reload, since asking for the position afterwards could itself count as a
  // touch.
  const place = (await sign.boundingBox())!;
  const devtools = await context.newCDPSession(page);
  const shown = async () => {
    const expression = `[document.querySelector('[title="Mute / Unmute"]')?.ariaPressed,
      document.body.innerText.includes('Tap the screen to hear the others')]`;
    const look = { expression, returnByValue: true };
    return (await devtools.send('Runtime.evaluate', look)).result.value;
  };
  expect(await shown()).toEqual(['true', false]);

  await reload(page);
  await expect.poll(shown).toEqual(['false', true]);
  // The sign itself will do, and mutes nothing.
  await page.touchscreen.tap(place.x + place.width / 2, place.y + place.height / 2);
  await expect.poll(shown).toEqual(['true', false]);
  // The tap must not have worked as a mute button, so the service is asked as well.
  expect(memberOf(service, '1003', 'Finch')?.outputMuted).toBeFalsy();
});
