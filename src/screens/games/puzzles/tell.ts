/*
 * Shows a message without a title at the bottom for 2.5 seconds.
 */
import { showSnackBar } from '../../../ui/snack_bars';

export const tell = (message: string) =>
  showSnackBar({ title: '', message, position: 'bottom', durationMs: 2500 });
