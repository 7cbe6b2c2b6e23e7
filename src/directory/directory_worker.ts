/*
 * Worker side of `BackgroundParser`: answers each pair of response texts with the parsed
 * directory.
 */
import { type DirectoryResponses, parseDirectory } from './parse_directory';

// `parseDirectory` throws if there is no list of rooms. The exception is left uncaught on purpose
// of the protocol: it reaches the page as an error event, which rejects the promise of `read`.
self.onmessage = ({ data }: MessageEvent<DirectoryResponses>) =>
  self.postMessage(parseDirectory(data));
