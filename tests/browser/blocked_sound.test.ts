import { enterRoom, expect, memberOf, openHome, reload, test } from './app';

// The browser counts scripts evaluated by Playwright as user interaction. To avoid that, the test
// turns off traces and reads the page over CDP.
test.use({ trace: 'off' });

test('after a reload, the room tells the user to tap the screen to hear the others', async ({
  page,
  context,
  service,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Finch');
  const soundButton = page.getByRole('button', { name: 'Sound' });
  await expect(soundButton).toHaveAttribute('aria-pressed', 'true');
  const position = (await soundButton.boundingBox())!;
  const devtools = await context.newCDPSession(page);
  const getState = async () => {
    const expression = `[document.querySelector('[title="Mute / Unmute"]')?.ariaPressed,
      document.body.innerText.includes('Tap the screen to hear the others')]`;
    const options = { expression, returnByValue: true };
    return (await devtools.send('Runtime.evaluate', options)).result.value;
  };
  expect(await getState()).toEqual(['true', false]);

  await reload(page);
  await expect.poll(getState).toEqual(['false', true]);
  // A tap on the sound button is enough, and doesn't mute the room.
  await page.touchscreen.tap(position.x + position.width / 2, position.y + position.height / 2);
  await expect.poll(getState).toEqual(['true', false]);
  expect(memberOf(service, '1003', 'Finch')?.outputMuted).toBeFalsy();
});
