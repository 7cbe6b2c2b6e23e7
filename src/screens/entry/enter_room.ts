import { loadForTap } from '../../ui/load_for_tap';

/** Asks who enters the room, and enters it. What this takes isn't part of the first start. */
export async function enterRoom(roomNumber: string): Promise<void> {
  const dialog = await loadForTap(() => import('./entry_dialog'));
  await dialog?.showEntryDialog(roomNumber);
}
