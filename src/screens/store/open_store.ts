import type { ProductKind } from '../../account/store/products';
import { store } from '../../account/store/store';
import { homePages } from '../../ui/home_pages';
import { navigation } from '../../ui/navigation';

/** Shows what is sold of one kind: on the home screen, or over a page that lies on top of it. */
export function openStore(kind: ProductKind): void {
  store.choose(kind);
  if (navigation.places.length > 1) navigation.open('/StoreScr');
  else homePages.choose('store');
}
