import { makeAutoObservable } from 'mobx';
import type { TranslationKey } from '../../i18n/translations';

/** The pages of the home screen, in their order. */
export const tabs = [
  { name: 'rooms', icon: '/assets/images/kq_ui_rooms.svg' },
  { name: 'store', icon: '/assets/images/kq_ui_store.svg' },
  { name: 'dashboard', icon: '/assets/images/kq_ui_account.svg' },
] as const satisfies readonly { name: TranslationKey; icon: string }[];

export type TabName = (typeof tabs)[number]['name'];

/** Which page the home screen shows. */
class HomePages {
  current: TabName = 'rooms';
  /** Whether the current page lies after the one before it. */
  forwards = true;

  constructor() {
    makeAutoObservable(this);
  }

  choose(name: TabName): void {
    this.forwards = indexOf(name) > indexOf(this.current);
    this.current = name;
  }
}

export const homePages = new HomePages();

function indexOf(name: TabName): number {
  return tabs.findIndex((tab) => tab.name === name);
}
