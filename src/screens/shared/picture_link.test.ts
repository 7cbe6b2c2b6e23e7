import { beforeEach, expect, test, vi } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { closeDialogs, isDialogOpen } from '../../ui/dialogs';
import { navigation } from '../../ui/navigation';
import { confirmPictureLink } from './picture_link';

/** Calls to each picture's failure. */
let pictures: (() => void)[];

beforeEach(() => {
  setPlatform(fakePlatform());
  pictures = [];
  vi.stubGlobal('document', {});
  vi.stubGlobal('history', { pushState: () => {}, go: () => {} });
  vi.stubGlobal(
    'Image',
    class {
      set onerror(fail: () => void) {
        pictures.push(fail);
      }
    },
  );
});

test('who has gone elsewhere is not asked about a link without a picture', async () => {
  const ask = async (meanwhile: () => void) => {
    const answer = confirmPictureLink('https://a.example/none.png');
    meanwhile();
    while (pictures.length > 0) {
      pictures.pop()!();
      await new Promise((resolve) => setTimeout(resolve));
    }
    const isAsked = isDialogOpen();
    closeDialogs();
    return [isAsked, await answer];
  };
  expect(await ask(() => {})).toEqual([true, false]);
  expect(await ask(() => navigation.open('/StoreScr'))).toEqual([false, false]);
});
