import type { ProductKind } from '../../account/store/products';
import { store } from '../../account/store/store';
import { homePages } from '../../ui/home_pages';
import { navigation } from '../../ui/navigation';

/**
 * Shows what is sold of one kind: on the home screen, or over a page that lies on top of it. Who comes
 * to renew something buys nothing else there.
 */
export function openStore(kind: ProductKind, renewed?: { id: string; title: string }): void {
  store.choose(kind, renewed && { ...renewed, kind });
  if (navigation.screens.length > 1) navigation.open('/StoreScr');
  else homePages.choose('store');
}
