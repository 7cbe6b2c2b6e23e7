import type { NetworkFailureKind } from '../network';

// Messages between a page and its gateway about a tunnel, in addition to the data that passes through
// it. After an update, the gateway may be newer than a page that is still open, so it must keep
// supporting the older messages.

/** Reports how a tunnel has ended. It is always the last message. */
export type EndEvent =
  | { readonly type: 'end' }
  | { readonly type: 'error'; readonly kind: NetworkFailureKind; readonly message: string };

/** Messages from the gateway, as JSON. */
export type TunnelEvent =
  /** Datagrams are packed in both directions if the page has requested this and the gateway agrees. */
  | { readonly type: 'open'; readonly localPort?: number; readonly packs?: boolean }
  /** The gateway has received everything that the page sent before its mark. */
  | { readonly type: 'marked'; readonly sent: number }
  | EndEvent;

/** Messages from a page that is connected to the voice relay, as words separated by spaces. */
export type SoundCommand =
  /** Whether the page wants all audio, or only a sign from time to time that the relay is still there. */
  | readonly ['all' | 'signs']
  /** Whether the audio should yield to all other traffic, or be sent completely. */
  | readonly ['yield' | 'whole']
  /** Requests a confirmation once all earlier data has arrived. `sent` identifies the mark. */
  | readonly ['mark', sent: number];
