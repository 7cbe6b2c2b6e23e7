import account from '@material-symbols/svg-400/rounded/account_circle-fill.svg';
import rooms from '@material-symbols/svg-400/rounded/forum-fill.svg';
import store from '@material-symbols/svg-400/rounded/storefront-fill.svg';
import { makeAutoObservable } from 'mobx';
import type { TranslationKey } from '../i18n/translations';

/** The pages of the home screen in display order. */
export const homeTabs = [
  { name: 'rooms', icon: rooms },
  { name: 'store', icon: store },
  { name: 'dashboard', icon: account },
] as const satisfies readonly { name: TranslationKey; icon: string }[];

export type TabName = (typeof homeTabs)[number]['name'];

/** The current page of the home screen. */
class HomePages {
  current: TabName = 'rooms';
  /** Whether the current page comes after the previous one in display order; null at the start. */
  forwards: boolean | null = null;
  private previous: TabName = 'rooms';

  constructor() {
    makeAutoObservable(this);
  }

  choose(name: TabName): void {
    if (name === this.current) return;
    this.previous = this.current;
    this.forwards = indexOf(name) > indexOf(this.current);
    this.current = name;
  }

  /** Returns to the previous page. */
  goBack(): void {
    this.choose(this.previous);
  }
}

export const homePages = new HomePages();

function indexOf(name: TabName): number {
  return homeTabs.findIndex((tab) => tab.name === name);
}
