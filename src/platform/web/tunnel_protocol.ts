import type { NetworkFailureKind } from '../network';

// What a page and its gateway send each other about a tunnel, in addition to the data that passes
// through it. After a restart, the gateway may be newer than the page, which still uses the messages
// that it knows.

/** How a tunnel has ended. Nothing follows. */
export type EndEvent =
  | { readonly type: 'end' }
  | { readonly type: 'error'; readonly kind: NetworkFailureKind; readonly message: string };

/** From the gateway, as JSON. */
export type TunnelEvent =
  /** Datagrams are packed in both directions if the page has requested this and the gateway agrees. */
  | { readonly type: 'open'; readonly localPort?: number; readonly packs?: boolean }
  /** The gateway has received everything that the page sent before its mark. */
  | { readonly type: 'marked'; readonly sent: number }
  | EndEvent;

/** From a page that receives audio, as words separated by spaces. */
export type SoundCommand =
  /** Whether the page wants all audio, or only signs that the relay is there. */
  | readonly ['all' | 'signs']
  /** Whether the audio yields to all other traffic, or is sent completely. */
  | readonly ['yield' | 'whole']
  /** Requests a confirmation once everything sent before has arrived: `sent` bytes in all. */
  | readonly ['mark', sent: number];
