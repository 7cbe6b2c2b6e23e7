import { useMediaQuery } from '../../../ui/use_media_query';

/** Whether there is space for the members beside the chat, as in the styles of this folder. */
export function useWideWindow(): boolean {
  return useMediaQuery('(min-width: 900px)');
}
