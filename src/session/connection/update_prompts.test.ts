/*
 * Runs the update prompts against a fake platform and a fake `showDialog` that records each
 * dialog's text and lets a test press its buttons. Each test starts with freshly loaded modules,
 * so state kept in them, such as the open prompt flag, doesn't leak. Tests therefore import the
 * model and the persisted state dynamically, to get the same instances as the prompts.
 */
import { Dialog } from '@base-ui/react/dialog';
import { createElement, type ReactElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { beforeEach, expect, test, vi } from 'vitest';
import { type FakePlatform, fakePlatform } from '../../platform/fake/fake_platform';
import { plainText } from '../../text/plain_text';
import type { showDialog } from '../../ui/dialogs';

type Shown = Parameters<typeof showDialog<boolean>>[0];

/**
 * Hoisted because `vi.mock` factories run before the rest of this module, where ordinary constants
 * wouldn't be initialized yet.
 */
const { restartApp, mayCloseAll } = vi.hoisted(() => ({
  restartApp: vi.fn(),
  mayCloseAll: vi.fn(),
}));
vi.mock('../../ui/back', () => ({ restartApp }));
vi.mock('../../ui/unsaved_input', () => ({ confirmCloseAll: mayCloseAll }));

const shown: { text: string; press: (button: number) => void }[] = [];

vi.mock('../../ui/dialogs', () => ({
  // The promise stays pending until a pressed button calls `resolve`, just as a dialog stays open
  // until it is answered.
  showDialog: ({ content }: Shown) =>
    new Promise((resolve) => {
      const card = content(resolve) as ReactElement<{ actions: { run: () => void }[] }>;
      const text = plainText(renderToStaticMarkup(createElement(Dialog.Root, null, card)));
      shown.push({ text, press: (button) => card.props.actions[button]!.run() });
    }),
}));

let device: FakePlatform;
let prompts: typeof import('./update_prompts');

beforeEach(async () => {
  restartApp.mockClear();
  // A reset also drops the answers that earlier tests have set, so that closing is allowed by
  // default.
  mayCloseAll.mockReset().mockResolvedValue(true);
  shown.length = 0;
  device = fakePlatform();
  await startPage();
});

/**
 * Simulates a page load: module state is lost, while `device` and what it stores survive. The
 * platform must be set before the prompts are imported.
 */
async function startPage() {
  vi.resetModules();
  await import('../../i18n/testing');
  const { setPlatform } = await import('../../platform/platform');
  setPlatform(device);
  prompts = await import('./update_prompts');
}

const OFFER = { currentBuild: 1, stableBuild: 2, stableVersion: '2.0', devVersion: '2.0' };

test('offers an update once, and again when there is a newer one', async () => {
  // Not awaited, since it resolves only after an answer. The dialog is recorded synchronously, so
  // `shown[0]` exists on the next line.
  void prompts.showAvailableUpdate(OFFER);
  expect(shown[0]?.text).toContain('Stable version: 2.0');
  expect(shown[0]?.text).not.toContain('Development version');
  // While a prompt is open, another offer is neither shown nor counted as shown.
  await prompts.showAvailableUpdate({ ...OFFER, stableBuild: 3 });
  shown[0]?.press(0);
  // Lets the pending promise steps run, so that the answer is recorded before the next offer.
  await device.clock.advance(0);
  await prompts.showAvailableUpdate(OFFER);
  expect(shown).toHaveLength(1);
  void prompts.showAvailableUpdate({ ...OFFER, stableBuild: 3 });
  expect(shown).toHaveLength(2);
});

test('does not offer the same update again after a reload if the user has already responded', async () => {
  void prompts.showAvailableUpdate(OFFER);
  shown[0]?.press(0);
  await device.clock.advance(0);
  await (await import('./persisted_tab')).persistedTab.save();
  await startPage();
  await (await import('./persisted_tab')).persistedTab.restore();
  await prompts.showAvailableUpdate(OFFER);
  // `startPage` doesn't empty `shown`, so one entry means that nothing was offered after the
  // reload.
  expect(shown).toHaveLength(1);
});

// The second case skips the "market:" link although its field comes first. In the third,
// "javascript:" parses but isn't an allowed protocol, and the other text doesn't parse at all, so
// no link is left and the app restarts.
test.each([
  [{ downloadPageUrl: ' https://kestro.example/get ' }, 'https://kestro.example/get'],
  [
    { googlePlayUrl: 'market://details?id=k', directNewUrl: 'https://kestro.example/a.apk' },
    'https://kestro.example/a.apk',
  ],
  [{ downloadPageUrl: 'javascript:alert(1)', directNewUrl: 'not a link' }, undefined],
])(
  'accepting an update with the links %j opens %j, or restarts the app if no link is usable',
  async (links, opened) => {
    const { room } = (await import('../../model/model')).model;
    await (await import('../persistence/persisted_stay')).persistedStay.begin();
    void prompts.showAvailableUpdate({ ...OFFER, ...links });
    shown[0]?.press(1);
    await device.clock.advance(0);
    expect(device.phone.links).toEqual(opened ? [opened] : []);
    // Without a link, the restart is still waiting here for the user to get into the room.
    expect(restartApp).not.toHaveBeenCalled();
    room.joinState = { kind: 'inside' };
    await device.clock.advance(0);
    expect(restartApp).toHaveBeenCalledTimes(opened ? 0 : 1);
  },
);

test('does not restart for an update if the user wants to keep unsaved input', async () => {
  const { room } = (await import('../../model/model')).model;
  await (await import('../persistence/persisted_stay')).persistedStay.begin();
  // Already inside when accepting, so this isn't a first entry and the confirmation is asked.
  room.joinState = { kind: 'inside' };
  mayCloseAll.mockResolvedValue(false);
  void prompts.showAvailableUpdate(OFFER);
  shown[0]?.press(1);
  await device.clock.advance(0);
  expect(mayCloseAll).toHaveBeenCalledOnce();
  expect(restartApp).not.toHaveBeenCalled();
});

test('does not restart for an update if the user was removed from the room while the confirmation was open', async () => {
  const { room } = (await import('../../model/model')).model;
  const { persistedTab } = await import('./persisted_tab');
  await (await import('../persistence/persisted_stay')).persistedStay.begin();
  room.joinState = { kind: 'inside' };
  // Changes the state while the confirmation is pending, so that only the second check of the room
  // can stop the restart.
  mayCloseAll.mockImplementation(async () => {
    room.joinState = { kind: 'out', reason: { why: 'kicked' } };
    return true;
  });
  void prompts.showAvailableUpdate(OFFER);
  shown[0]?.press(1);
  await device.clock.advance(0);
  expect(restartApp).not.toHaveBeenCalled();
  // Nothing to restore, because the prompt returned before saving the tab.
  expect(await persistedTab.restore()).toBe(false);
});

test('restarting for an update after entering a room does not ask whether to discard the login form', async () => {
  const { room } = (await import('../../model/model')).model;
  await (await import('../persistence/persisted_stay')).persistedStay.begin();
  // Would block the restart if it were asked, so the restart at the end proves that the question
  // was skipped.
  mayCloseAll.mockResolvedValue(false);
  room.joinState = { kind: 'entering' };
  void prompts.showAvailableUpdate(OFFER);
  shown[0]?.press(1);
  await device.clock.advance(0);
  room.joinState = { kind: 'inside' };
  await device.clock.advance(0);
  expect(restartApp).toHaveBeenCalledOnce();
});

test('the dialog for a required update stays open after the user has opened its link', async () => {
  let over = false;
  void prompts
    .showRequiredUpdate({ storeUrl: 'market://details?id=k', downloadUrl: 'https://a.example' })
    .then(() => {
      over = true;
    });
  shown[0]?.press(0);
  await device.clock.advance(0);
  expect(device.phone.links).toEqual(['https://a.example']);
  // Opening the link doesn't close the dialog, so the promise is still pending and the restart
  // button remains usable.
  expect(over).toBe(false);
  shown[0]?.press(1);
  expect(restartApp).toHaveBeenCalledOnce();
});
