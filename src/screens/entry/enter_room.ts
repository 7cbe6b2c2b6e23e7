import { loadForTap } from '../../ui/load_for_tap';

/**
 * Opens the login dialog for a room. To keep the start short, its code is loaded after the first list of
 * rooms, or now if it isn't there yet.
 */
export async function enterRoom(roomNumber: string): Promise<void> {
  const dialog = await loadForTap(() => import('./entry_dialog'));
  await dialog?.showEntryDialog(roomNumber);
}
