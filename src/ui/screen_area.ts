/**
 * Where the screens are, and all that opens over them. A notice takes its own room below, so that it lies
 * over nothing.
 */
export const screenArea = () => document.getElementById('screens');

/** How much of the page a notice takes now. */
export const noticeHeight = () => document.body.offsetHeight - screenArea()!.offsetHeight;
