/*
 * Checks that a dead picture link leads to a confirmation dialog, and that moving to another
 * screen during loading prevents it. The stub `Image` collects error handlers, so the test decides
 * when each load fails.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { closeDialogs, isDialogOpen } from '../../ui/dialogs';
import { navigation } from '../../ui/navigation';
import { confirmPictureLink } from './picture_link';

/** The `onerror` handlers of the pictures that are loading. */
let errorHandlers: (() => void)[];

beforeEach(() => {
  setPlatform(fakePlatform());
  errorHandlers = [];
  vi.stubGlobal('document', {});
  vi.stubGlobal('history', { pushState: () => {}, go: () => {} });
  vi.stubGlobal(
    'Image',
    class {
      set onerror(fail: () => void) {
        errorHandlers.push(fail);
      }
    },
  );
});

test('asks whether to save a broken picture link only if the user is still on the same screen', async () => {
  const confirmLink = async (whileLoading: () => void) => {
    const isConfirmed = confirmPictureLink('https://a.example/none.png');
    whileLoading();
    // After a failure, the next source is tried only once the awaiting code has resumed. The zero
    // timeout lets it register its handler before the loop checks the list again.
    while (errorHandlers.length > 0) {
      errorHandlers.pop()!();
      await new Promise((resolve) => setTimeout(resolve));
    }
    // Must be read before `closeDialogs`, which ends the question and lets `isConfirmed` resolve.
    const hasAsked = isDialogOpen();
    closeDialogs();
    return [hasAsked, await isConfirmed];
  };
  expect(await confirmLink(() => {})).toEqual([true, false]);
  expect(await confirmLink(() => navigation.open('/StoreScr'))).toEqual([false, false]);
});
