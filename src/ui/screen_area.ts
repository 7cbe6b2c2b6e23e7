/** The area for all screens and dialogs. Notices are below it, and therefore cover nothing. */
export const screenArea = () => document.getElementById('screens');

/** The height that notices currently take from the page. */
export const noticeHeight = () => document.body.offsetHeight - screenArea()!.offsetHeight;
