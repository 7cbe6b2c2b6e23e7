import { loadForTap } from '../../ui/load_for_tap';

/** Opens the login dialog of a room. Its code is loaded on demand, to keep the app's start short. */
export async function enterRoom(roomNumber: string): Promise<void> {
  const dialog = await loadForTap(() => import('./entry_dialog'));
  await dialog?.showEntryDialog(roomNumber);
}
