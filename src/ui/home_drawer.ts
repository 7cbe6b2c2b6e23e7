import { observable } from 'mobx';

/** Whether the drawer of the home screen is open, or shall be as soon as it is there. */
export const homeDrawer = observable({ isOpen: false });
