import { beforeEach, expect, test, vi } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { closeDialogs, isDialogOpen } from '../../ui/dialogs';
import { navigation } from '../../ui/navigation';
import { confirmPictureLink } from './picture_link';

/** Calls to each picture's failure. */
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

test('who has gone elsewhere is not asked about a link without a picture', async () => {
  const confirmLink = async (whileLoading: () => void) => {
    const isConfirmed = confirmPictureLink('https://a.example/none.png');
    whileLoading();
    while (errorHandlers.length > 0) {
      errorHandlers.pop()!();
      await new Promise((resolve) => setTimeout(resolve));
    }
    const hasAsked = isDialogOpen();
    closeDialogs();
    return [hasAsked, await isConfirmed];
  };
  expect(await confirmLink(() => {})).toEqual([true, false]);
  expect(await confirmLink(() => navigation.open('/StoreScr'))).toEqual([false, false]);
});
