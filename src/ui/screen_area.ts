/**
 * The element that contains all screens and dialogs. Notices are displayed below it, so they never
 * cover anything.
 */
export const screenArea = () => document.getElementById('screens');

/** The height that notices currently take up at the bottom of the page, in pixels. */
export const noticeHeight = () => document.body.offsetHeight - screenArea()!.offsetHeight;
