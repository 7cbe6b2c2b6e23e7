import { useMediaQuery } from '../../../ui/use_media_query';

/** Whether there is space for the members beside the chat. The style sheets of this folder use the same width. */
export function useWideWindow(): boolean {
  return useMediaQuery('(min-width: 900px)');
}
