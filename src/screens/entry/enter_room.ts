import { loadForTap } from '../../ui/load_for_tap';

/** Opens the login dialog for a room. The dialog's code is loaded on demand, so that the app starts faster. */
export async function enterRoom(roomNumber: string): Promise<void> {
  const dialog = await loadForTap(() => import('./entry_dialog'));
  await dialog?.showEntryDialog(roomNumber);
}
