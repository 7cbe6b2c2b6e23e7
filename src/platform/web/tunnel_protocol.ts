import type { NetworkFailureKind } from '../network';

// What a page and its gateway tell each other about a tunnel, beside the bytes that go through it. A page may be older
// than the gateway, which was started anew meanwhile: it goes on with the words that it knows.

/** How a tunnel has ended: nothing follows. */
export type LastEvent =
  | { readonly type: 'end' }
  | { readonly type: 'error'; readonly kind: NetworkFailureKind; readonly message: string };

/** From the gateway, as JSON. */
export type TunnelEvent =
  /** Datagrams go packed both ways if the page has asked for it, and the gateway agrees. */
  | { readonly type: 'open'; readonly localPort?: number; readonly packs?: boolean }
  /** All that the page had sent when it asked has come. */
  | { readonly type: 'marked'; readonly sent: number }
  | LastEvent;

/** From a page that hears the relay, as words with a blank between them. */
export type SoundCommand =
  /** Whether it wants all sound, or only signs that the relay is there. */
  | readonly ['all' | 'signs']
  /** Whether the sound yields to all else on the line, or comes whole. */
  | readonly ['yield' | 'whole']
  /** The gateway shall answer once it has all that was sent before, by this count of bytes. */
  | readonly ['mark', sent: number];
