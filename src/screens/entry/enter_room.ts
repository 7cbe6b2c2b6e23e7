import { showError } from '../../ui/show_error';

/** Asks who enters the room, and enters it. What this takes isn't part of the first start. */
export async function enterRoom(roomNumber: string): Promise<void> {
  const dialog = await import('./entry_dialog').catch((error) => {
    console.debug('[Entry]', error);
    showError('screen_failed');
  });
  await dialog?.showEntryDialog(roomNumber);
}
