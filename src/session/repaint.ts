import { roomScreen } from './room_screen';

/** Redraws the members, the mic and the marks beside the names, once the handler has finished. */
export function updateUsers(): void {
  queueMicrotask(() => roomScreen()?.UpdateUser());
}

/** Redraws the public timeline once the handler has finished. */
export function updateChat(): void {
  queueMicrotask(() => roomScreen()?.UpdateChat());
}
