import { navigation } from '../../ui/navigation';
import { homePages } from '../home/home_pages';
import type { ProductKind } from './products';
import { store } from './store';

/** Shows what is sold of one kind: on the home screen, or over a page that lies on top of it. */
export function openStore(kind: ProductKind): void {
  store.choose(kind);
  if (navigation.places.length > 1) navigation.open('/StoreScr');
  else homePages.choose('store');
}
