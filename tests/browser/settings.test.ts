/*
 * Drives the settings screen as a user would, and checks what the changes do to the stored
 * settings, to the language and to an open chat. The tests start on the English home screen and go
 * through openSettings, which finds its buttons by their English labels and so works only while
 * the interface is in English. The last two tests look at how switches are presented, to screen
 * readers and on devices that lack a feature.
 */
import type { Page } from '@playwright/test';
import { enterRoom, expect, openHome, reload, test, tr } from './app';

async function openSettings(page: Page) {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Personal settings' }).click();
  await expect(page.getByRole('main', { name: 'Personal settings' })).toBeVisible();
}

test('only saved settings are restored at the next start', async ({ page }) => {
  await openHome(page, 'English');
  await openSettings(page);
  await page.getByRole('button', { name: 'Custom color' }).click();
  // Typed in lower case and without `#`. The button further down shows the same color as
  // `#C0392B`.
  await page.getByRole('textbox', { name: 'Custom color' }).fill('c0392b');
  await page.getByRole('button', { name: 'Apply color' }).click();
  await page.getByRole('tab', { name: 'Privacy' }).click();
  await page.getByRole('radio', { name: 'Reject all private messages' }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('navigation')).toBeVisible();

  await openSettings(page);
  await page.getByRole('switch', { name: 'Bold' }).click();
  // Cancelling has to drop the change to Bold. The reload then makes sure that the values come
  // from storage and not from the memory of the page.
  await page.getByRole('button', { name: 'Cancel' }).click();
  await reload(page);
  await openSettings(page);

  await expect(page.getByRole('button', { name: 'Custom color #C0392B' })).toBeVisible();
  await expect(page.getByRole('switch', { name: 'Bold' })).not.toBeChecked();
  await page.getByRole('tab', { name: 'Privacy' }).click();
  await expect(page.getByRole('radio', { name: 'Reject all private messages' })).toBeChecked();
});

test('resetting and saving the settings restores the Arabic interface', async ({ page }) => {
  await openHome(page, 'English');
  await openSettings(page);
  await page.getByRole('button', { name: 'Reset' }).click();
  // The button that confirms has the same name as the one that opened the dialog, so the search is
  // limited to the dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'Reset' }).click();
  await expect(page.getByText('Settings reset')).toBeVisible();
  // The reset has changed only the form so far. The interface stays English until the settings are
  // saved.
  await expect(page.locator('html')).toHaveAttribute('lang', 'en');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.locator('html[lang=ar][dir=rtl]')).toBeVisible();
});

test('changed settings apply to the lines that are already in the chat', async ({ page }) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Falcon');
  await page.getByRole('textbox').fill('Good evening');
  await page.getByRole('button', { name: 'Send' }).click();
  // A locator searches again at each use, so this one also serves for the count at the end. Seeing
  // a time now proves that the count of zero is not true from the start.
  const time = page.getByRole('log').getByRole('time');
  await expect(time.first()).toBeVisible();

  await openSettings(page);
  await page.getByRole('tab', { name: 'Privacy' }).click();
  await page.getByRole('switch', { name: 'Show message time' }).click();
  await page.getByRole('tab', { name: 'Behavior' }).click();
  await page.getByRole('button', { name: 'English' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'العربية' }).click();
  await page.getByRole('button', { name: 'إلغاء' }).click();
  await expect(page.getByRole('button', { name: 'القائمة' })).toBeVisible();
  await expect(time).toHaveCount(0);
});

test('a switch is a single element for screen readers, and can be tapped anywhere in its row', async ({
  page,
}) => {
  await openHome(page, 'English');
  await openSettings(page);
  await page.getByRole('tab', { name: 'Behavior' }).click();
  // With `/children: equal` the region may hold nothing but the heading and the switch. An
  // explanation that was exposed as a text of its own would fail here, as it belongs in the
  // switch's description.
  await expect(page.getByRole('region', { name: 'Auto welcome' })).toMatchAriaSnapshot(`
    - region "Auto welcome":
      - /children: equal
      - heading "Auto welcome"
      - switch "Enable auto welcome"
  `);
  const explanation = tr('settings_auto_welcome_enable_subtitle');
  const welcome = page.getByRole('switch', { name: 'Enable auto welcome', exact: true });
  await expect(welcome).toHaveAccessibleDescription(explanation);
  await page.getByText(explanation).tap();
  await expect(welcome).toBeChecked();
});

test('settings that the phone does not support are hidden or explained', async ({ page }) => {
  await page.addInitScript(() => {
    // Simulates a browser that supports notifications only for installed apps.
    Reflect.deleteProperty(Navigator.prototype, 'vibrate');
    Reflect.deleteProperty(window, 'Notification');
    Object.assign(navigator, { standalone: false });
  });
  await openHome(page, 'English');
  await openSettings(page);
  await page.getByRole('tab', { name: 'Privacy' }).click();
  const notifications = page.getByRole('switch', { name: 'Private message notifications' });
  await expect(notifications).toBeDisabled();
  await expect(notifications).toHaveAccessibleDescription(/home screen/);
  await expect(page.getByRole('switch', { name: 'Vibration' })).toHaveCount(0);
});
