import { observable } from 'mobx';

/** Whether the drawer of the home screen is open, or should open as soon as that screen is shown. */
export const homeDrawer = observable({ isOpen: false });
