import { observable } from 'mobx';

/** Whether the home screen's drawer is open, or should open as soon as that screen is shown. */
export const homeDrawer = observable({ isOpen: false });
