import type { ProductKind } from '../../account/store/products';
import { store } from '../../account/store/store';
import { homePages } from '../../ui/home_pages';
import { navigation } from '../../ui/navigation';

/**
 * Opens the store and shows one kind of product. If another screen covers the home screen, the store opens as a
 * separate screen. With `renewed`, the user can renew that item instead of buying a new one.
 */
export function openStore(kind: ProductKind, renewed?: { id: string; title: string }): void {
  store.selectSection(kind, renewed && { ...renewed, kind });
  if (navigation.screens.length > 1) navigation.open('/StoreScr');
  else homePages.choose('store');
}
