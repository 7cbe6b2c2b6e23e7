/*
 * Renders the shared ComingPage with the rooms icon and title.
 */
import { ComingPage } from '../coming_page';

export function RoomsScr() {
  return <ComingPage icon="/assets/images/kq_ui_rooms.svg" title="rooms" />;
}
