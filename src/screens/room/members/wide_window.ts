import { useMediaQuery } from '../../../ui/use_media_query';

/**
 * Whether there is enough space to show the members beside the chat. The stylesheets in this folder
 * use the same width.
 */
export function useWideWindow(): boolean {
  return useMediaQuery('(min-width: 900px)');
}
