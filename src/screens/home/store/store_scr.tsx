/*
 * Renders the shared ComingPage with the store icon and title.
 */
import { ComingPage } from '../coming_page';

export function StoreScr() {
  return <ComingPage icon="/assets/images/kq_ui_store.svg" title="store" />;
}
