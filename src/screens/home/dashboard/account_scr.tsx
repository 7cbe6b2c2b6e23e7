/*
 * Fills the account page with the placeholder, titled as the dashboard.
 */
import { ComingPage } from '../coming_page';

export function AccountScr() {
  return <ComingPage icon="/assets/images/kq_ui_account.svg" title="dashboard" />;
}
